import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import type { Page } from 'playwright';
import { afterEach, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { TEST_TIME_LIMIT } from '#payments/terminals/pbf/client.ts';
import * as certificate from '../stand-ins/device-certificate.ts';
import { startKaspi } from '../stand-ins/kaspi/terminal.ts';
import { startTerminal } from '../stand-ins/unitodi/terminal.ts';
import { chooseInMenu, openPage, readNotice, scan, signIn, walkTo } from './cashier.ts';
import { LOOK, shortenLimit } from './register.ts';
import { openShop, type Shop } from './shop.ts';

let shop: Shop;
let page: Page;
afterEach(() => shop.close());

async function open(country: 'ru' | 'kz') {
  shop = await openShop({ settings: { country } });
  page = await shop.start();
}

const butter = 17_900;
const at = (id: string) => shop.at(id);
const press = (...keys: string[]) => shop.press(...keys);
const type = (text: string) => shop.type(text);

/** Opens the terminal's section by the keyboard, and goes in. */
async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Терминал для карт' });
  while ((await section.getAttribute('aria-selected')) !== 'true') await press('ArrowDown');
  await press('Enter');
}

const isFocused = (id: string) =>
  vi.waitFor(async () => {
    expect(await at(id).evaluate((element) => element === document.activeElement)).toBe(true);
  });

/** Puts butter on the receipt and opens its payment. */
async function serve() {
  await page.getByText('На связи').waitFor();
  const { barcodes } = shop.good('Масло сливочное');
  await scan(page, barcodes[0]!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
}

async function payByCard() {
  await serve();
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
}

it('connects a terminal by the keyboard alone, pays also after a restart, and lets it go', async () => {
  const terminal = await startTerminal();
  await open('ru');
  await signIn(page);
  await openSection();

  async function connectAt(port: string) {
    await isFocused('vendor-unitodi');
    await press('Enter');
    await isFocused('ip-unitodi');
    await press('Tab', 'Control+a');
    await type(port);
    await press('Enter');
  }
  // It takes the call and never answers.
  const hanging = createServer().listen(0, '127.0.0.1');
  await once(hanging, 'listening');
  await shortenLimit(page, TEST_TIME_LIMIT);
  await connectAt(String((hanging.address() as AddressInfo).port));
  await page.getByRole('alert').getByText('Терминал не отвечает').waitFor();
  await connectAt(terminal.connection.port);
  await at('pinpad-connected').getByText('Unitodi').waitFor();
  await isFocused('button');

  await openPage(page, 'Продажа');
  await payByCard();
  await shop.register.stop();
  page = await shop.start();
  await payByCard();
  expect(terminal.charged()).toBe(2 * butter);

  await openSection();
  await page.getByRole('button', { name: 'Последний чек' }).click();
  await page.getByRole('dialog').getByText('**** 4242').waitFor();
  await press('Escape');
  await page.getByRole('button', { name: 'Краткий отчёт' }).click();
  await page.getByRole('button', { name: 'Напечатать' }).click();
  await vi.waitFor(() => expect(shop.paper()).toMatch(/КРАТКИЙ ОТЧЁТ\s+Операций: +2/));
  await openPage(page, 'Продажа');

  // Nobody has to say whether a terminal that is off has charged the card.
  await terminal.stop();
  await serve();
  await at('pay-card').click();
  await at('payment-advice').getByText('деньги не списаны').waitFor();
  await press('Escape');

  await openSection();
  await walkTo(page.getByRole('button', { name: 'Отключить терминал' }));
  await press('Enter');
  const question = page.getByRole('dialog', { name: 'Отключить терминал?' });
  await question.waitFor();
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await isFocused('vendor-unitodi');
  hanging.close();
});

it('finds out at a Kaspi terminal what became of a payment that a power cut has interrupted', async () => {
  const terminal = await startKaspi(certificate);
  await open('kz');
  await signIn(page);
  await openSection();
  await isFocused('vendor-kaspi');
  await press('Enter');
  await isFocused('kassa-name');
  await type('Касса 1');
  await press('Tab');
  await type(terminal.ipAddress);
  await press('Enter');
  await at('serial-number').getByText('KSP-0042').waitFor();

  await openPage(page, 'Продажа');
  terminal.control({ wait: 15_000 });
  await serve();
  await at('pay-card').click();
  await vi.waitFor(() => expect(terminal.calls).toContain('status'));
  await shop.register.kill();
  page = await shop.start();
  // The customer still stands there, and the cashier begins anew.
  await shop.see('прошла ли оплата на 179,00');
  await serve();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await readNotice(page, 'Продажа на 179,00');
  await at('pay-button').click({ trial: true });
  await vi.waitFor(() => expect(shop.documents(ServicePath.sale)).toHaveLength(1));
  expect(terminal.calls.filter((call) => call === 'payment')).toHaveLength(1);
  expect(terminal.charged()).toBe(butter);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await shop.holds();

  terminal.control({ wait: 0 });
  await at('points-menu').click();
  await page.getByText('Вернуть товар').click();
  await serve();
  await at('pay-card').click();
  await page.getByRole('button', { name: 'Да, вернуть' }).click();
  await at('payment-thanks').getByText('Возвращено').waitFor();
  expect(terminal.charged()).toBe(0);
  await terminal.stop();
});
