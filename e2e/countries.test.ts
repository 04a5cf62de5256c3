/*
 * Runs the register as a cashier would in shops of Kazakhstan and Kyrgyzstan, and checks phone
 * formats, VAT, card payments and receipts there. The helpers work on one shared shop and page,
 * which open and the restarts replace. The tests depend on their order: the first opens the Kazakh
 * shop and its shift, the second goes on in it with a Kaspi terminal, and the third closes it and
 * opens a Kyrgyz one. Sales and returns are followed on the screen and in the documents that reach
 * the service.
 */
import { readdirSync } from 'node:fs';
import type { Page } from 'playwright';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath, type ServiceSale } from '#api/contract.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import * as certificate from '../stand-ins/device-certificate.ts';
import { startKaspi } from '../stand-ins/kaspi/terminal.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, openPage, returnAll, scan, signIn, walkTo } from './cashier.ts';
import { FOREVER, newFolder } from './register.ts';
import { openShop, type Shop } from './shop.ts';

// The shops of Uzbekistan have a scenario of their own.

let shop: Shop;
let page: Page;
afterAll(() => shop.close());

async function open(country: string, settings: Partial<RetailSettings>) {
  shop = await openShop({ service: { country }, settings });
  page = await shop.start();
}

/**
 * These look the shop up at each call, since open puts another one in its place; a method taken
 * from the first shop would go on working with a closed one.
 */
const at = (id: string) => shop.at(id);
const press = (...keys: string[]) => shop.press(...keys);
const type = (text: string) => shop.type(text);

async function openShift() {
  await openPage(page, 'Смена');
  await press('Control+Enter');
  await page.getByRole('dialog').waitFor();
  await type('1000');
  await press('Enter');
  await page.getByText('Смена № 1 открыта').waitFor();
  await openPage(page, 'Продажа');
}

/** Sells butter to somebody new, whose phone number is shown as he would say it. */
async function sellTo(phone: string, shownAs: string) {
  const [barcode] = shop.good('Масло сливочное').barcodes;
  await scan(page, barcode!);
  await at('receipt-item').waitFor();
  await press('F3');
  await type(phone);
  // Enter opens the form for a new buyer here because the search has found nobody, so it waits for
  // that message.
  await page.getByText('Никого не нашли').waitFor();
  await press('Enter');
  const form = page.getByRole('dialog', { name: 'Новый покупатель' });
  await form.waitFor();
  expect(await form.getByLabel('Телефон').inputValue()).toBe(shownAs);
  await type('Айгуль');
  await press('Enter');
  await at('buyer').getByText('Айгуль').waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await type('200');
  await press('Enter');
  // Butter costs 179,00, so 200 in cash leaves 21,00 as change.
  await at('payment-thanks').getByText('21,00').waitFor();
}

/** Puts butter on the receipt and opens its payment. */
async function serve() {
  await page.getByText('На связи').waitFor();
  await scan(page, shop.good('Масло сливочное').barcodes[0]!);
  // The total has to stand there first, so that the payment opens for the whole 179,00.
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
}

async function takeBack() {
  await openPage(page, 'История');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await returnAll(page);
  await at('payment-thanks').getByText('Возвращено 179,00').waitFor();
  await vi.waitFor(() => expect(shop.documents(ServicePath.salesReturn)).toHaveLength(1));
}

it('sells and takes back in Kazakhstan, with the rate of the country on the receipt', async () => {
  await open('kz', {});
  await signIn(page);
  await openShift();
  await sellTo('701 123 45 67', '+7 701 123 45 67');
  await takeBack();
  // One line comes from the sale and one from the return.
  expect(shop.paper().match(/НДС .+/g)).toEqual(['НДС 12%', 'НДС 12%']);

  // The shop's other register asks for the code of marked goods.
  await openPage(page, 'Продажа');
  await scan(page, shop.good('Молоко').barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Escape');
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await shop.holds();
});

it('finds out at a Kaspi terminal what became of a payment that a power cut has interrupted', async () => {
  const terminal = await startKaspi(certificate);
  await openPage(page, 'Настройки');
  await walkTo(page.getByRole('tab', { name: 'Терминал для карт' }), 'ArrowDown');
  await press('Enter');
  await walkTo(at('vendor-kaspi'));
  await press('Enter');
  await walkTo(at('kassa-name'));
  await type('Касса 1');
  await press('Tab');
  await type(terminal.ipAddress);
  await press('Enter');
  await at('serial-number').getByText('KSP-0042').waitFor();
  await shop.register.killAll();
  // The old page belongs to the process that was killed, so the new one replaces it for the
  // helpers too.
  page = await shop.start();

  await openPage(page, 'Продажа');
  terminal.control({ wait: FOREVER });
  await serve();
  await at('pay-card').click();
  await page.getByText('карта или код Kaspi QR').waitFor();
  // The kill must come when the payment has been sent and its outcome is being asked for; earlier
  // there would be nothing to find out.
  await vi.waitFor(() => expect(terminal.calls).toContain('status'));
  await shop.register.kill();
  page = await shop.start();
  // The customer still stands there, and the cashier begins anew.
  await page.getByText('Товар не отдавайте').first().waitFor();
  await serve();
  await at('pay-card').click();
  await at('payment-progress').getByText('ещё ждёт карту на 179,00').waitFor();
  terminal.control({ wait: 0 });
  await page.getByRole('button', { name: 'Да, этот' }).click();
  await at('payment-thanks').waitFor();
  // The sale of the first test is counted too, so this payment adds the second.
  await vi.waitFor(() => expect(shop.documents(ServicePath.sale)).toHaveLength(2));
  // The terminal was asked to pay once, though the cashier opened the payment twice: the restarted
  // register took up the first request. The sum is in hundredths, 179,00 as 17 900.
  expect(terminal.calls.filter((call) => call === 'payment')).toHaveLength(1);
  expect(terminal.charged()).toBe(17_900);
  await shop.holds();

  await at('points-menu').click();
  await page.getByText('Вернуть товар').click();
  await serve();
  await page.getByRole('button', { name: 'Да, вернуть' }).click();
  await at('pay-back').click();
  await at('payment-thanks').getByText('Возвращено').waitFor();
  expect(terminal.charged()).toBe(0);
  await terminal.stop();
});

it('sells and takes back in Kyrgyzstan, where nothing is printed', async () => {
  // afterAll closes just the shop that the variable holds last, so the Kazakh one is closed before
  // open replaces it.
  await shop.close();
  const testPrinterFolder = newFolder();
  await open('kg', { testRegisterPaper: undefined, testPrinterFolder });
  shop.service.control({ features: { isAdvancePaymentEnabled: { active: true } } });
  const { settings } = shop.service.shop.stores[0]!;
  // Changed before signing in, so that the register gets the shop's data with it.
  settings.organization.payerVat = false;
  await signIn(page);
  // The service asks for a register all the same.
  await at('receipts-elsewhere').waitFor();
  await openShift();
  await sellTo('+996555123456', '+996 555 12 34 56');
  await takeBack();
  const [sale] = shop.documents(ServicePath.sale) as ServiceSale[];
  expect(sale!.positions[0], 'the shop pays no VAT').not.toHaveProperty('vat');
  await openPage(page, 'Смена');
  // The drawer had 1000 at the start, took 179 for the sale and gave 179 back. The space in the
  // expected text is a non-breaking one.
  await vi.waitFor(async () => expect(await at('drawer-sum').textContent()).toBe('1\u00a0000,00'));

  await openPage(page, 'Продажа');
  await page.getByText('Чек пуст').waitFor();
  await chooseInMenu(page, 'Внести аванс');
  await at('input-sum-advance').waitFor();
  await type('500');
  await press('Enter');
  await at('advance-cash').waitFor();
  await press('Enter');
  await at('advance-receipt').click();
  await page.getByRole('combobox', { name: 'Принтер' }).click();
  await press('ArrowDown', 'Enter');
  await page.getByRole('button', { name: 'Сохранить и напечатать' }).click();
  // The folder was new, so the one file is this advance receipt, and the sale and the return
  // before it have left none.
  await vi.waitFor(() => expect(readdirSync(testPrinterFolder)).toHaveLength(1));
  await page.getByRole('combobox', { name: 'Принтер' }).waitFor({ state: 'detached' });
  await press('Escape');
  await at('advance-deposit-success').waitFor({ state: 'detached' });

  // The service has told where the shop is.
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
  await page.getByText('Касса не подключает ККТ этой страны').waitFor();

  // There is no register to wait for with the code of a marked product.
  await openPage(page, 'Продажа');
  await scan(page, codeOf(MARKED_SAMPLES[2]!, 'GOOD1'));
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await at('payment-thanks').getByText('Оплачено 45,00').waitFor({ timeout: 10_000 });
});
