import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/contract.ts';
import { formatPrice } from '#shared/format/price.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { chooseInMenu, giveDiscount, leave, openPage, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const printer = mkdtempSync(join(tmpdir(), 'printer-'));
const shop = await openShop({ hasCardTerminal: true, settings: { testPrinterFolder: printer } });
afterAll(async () => {
  await shop.close();
  rmSync(printer, { recursive: true });
});
const { service, terminal, at, paper, press, see, shows } = shop;
const price = ({ salePrices }: ServiceGood) => salePrices[PRICE_TYPE]!;
const shirts = service.shop.goods
  .rows()
  .filter(
    ({ barcodes, markType, kind, stock }) => barcodes.length > 0 && !markType && kind === 'product' && stock !== 0,
  )
  .slice(0, 2) as [ServiceGood, ServiceGood];
const page = await shop.start();
await signIn(page);

/** Types into the history's search and waits for what it finds. */
async function find(text: string) {
  await openPage(page, 'История');
  // At one go: a part of it would be found before the rest, and Enter opens only what the whole text finds.
  await page.keyboard.insertText(text);
  await page.getByText('Найдено за всё время').waitFor();
}

async function openSale() {
  await press('Enter');
  await at('operation-view').waitFor();
}

async function openNewest() {
  await openPage(page, 'История');
  await at('history-operation-row').first().click();
  await at('operation-view').waitFor();
}

/** From the open card, with the last products marked already or the first one by the blank. */
async function takeBack(choice?: string, ...marking: string[]) {
  const before = service.documents.all(ServicePath.salesReturn).length;
  await press('Tab', 'Tab', 'Enter');
  await at('sales-return').waitFor();
  await press(...marking);
  const notice = await at('return-notice').allTextContents();
  await press('Control+Enter');
  if (choice) await at(choice).click();
  // Of it so much in cash.
  if (choice === 'pay-mixed') await press('9', '0', 'Enter');
  await at('payment-thanks').waitFor();
  await vi.waitFor(() => expect(service.documents.all(ServicePath.salesReturn)).toHaveLength(before + 1));
  return { notice: notice.join(), document: service.documents.all(ServicePath.salesReturn).at(-1)!.body };
}

async function sell(goods: readonly ServiceGood[]) {
  await openPage(page, 'Продажа');
  await scan(
    page,
    goods.map(({ barcodes }) => barcodes[0]!),
  );
  await at('receipt-item')
    .nth(goods.length - 1)
    .waitFor();
  await press('Control+Enter');
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
}

it('finds the sale of this morning, takes back one product after the other, and prints its receipt again', async () => {
  const [first, second] = shirts;
  await openPage(page, 'История');
  await at('history-empty').waitFor();
  await sell(shirts);
  // A part of it comes back in cash.
  await openPage(page, 'Смена');
  await at('cash-in-button').click();
  await at('amount-input').fill('5000');
  await at('description-input').fill('Размен');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await at('drawer-sum').getByText('5 000,00').waitFor();
  await find('1-1');
  await openSale();
  const saleSyncId = service.documents.all(ServicePath.sale)[0]!.body.syncId;
  // This terminal gives back whole payments only.
  const one = await takeBack('pay-cash', ' ');
  expect(one.notice).toContain(`верните там ${formatPrice(price(first))}`);
  expect(one.document).toMatchObject({ saleSyncId, cash: price(first), noCash: 0 });

  await find(second.name.slice(0, 9));
  await press('ArrowDown', 'ArrowDown');
  await openSale();
  // Recorded: the cashier gives it back by the terminal's own menu, and is asked until he says so.
  const other = await takeBack('pay-mixed');
  const noCash = price(second) - 90_00;
  await page.getByRole('dialog', { name: `Верните на карту ${formatPrice(noCash)}` }).waitFor();
  await page.getByRole('button', { name: 'Деньги возвращены' }).click();
  expect(other.document).toMatchObject({ saleSyncId, cash: 90_00, noCash, positions: [{ quantity: 1 }] });
  expect(terminal.charged()).toBe(price(first) + price(second));

  await openNewest();
  await at('operation-view').getByText('№ 1-1, ').waitFor();
  await press('Escape');
  await find('1-1');
  await openSale();
  await page.getByText('Все товары этой продажи уже вернули').waitFor();
  expect(await page.getByRole('button', { name: 'Оформить возврат' }).count()).toBe(0);

  await page.getByRole('button', { name: 'Напечатать товарный чек' }).click();
  await page.getByRole('combobox', { name: 'Принтер' }).click();
  await press('ArrowDown', 'Enter');
  await page.getByRole('button', { name: 'Сохранить и напечатать' }).click();
  await vi.waitFor(() => expect(readdirSync(printer)).toHaveLength(1));
  await page.getByRole('combobox', { name: 'Принтер' }).waitFor({ state: 'detached' });
  await press('Escape');
});

it('gives a whole payment back to its card', async () => {
  const charged = terminal.charged();
  await sell([shirts[0]]);
  const { name } = await shop.newest(ServicePath.sale, { noCash: price(shirts[0]) });
  await find(name);
  await openSale();
  const { document } = await takeBack();
  expect(document).toMatchObject({ cash: 0, noCash: price(shirts[0]) });
  expect(terminal.charged()).toBe(charged);
});

it('begins a return from the menu; the receipt that is open is put aside first', async () => {
  // One that was begun by mistake goes on as a sale.
  await openPage(page, 'Возврат');
  await page.getByRole('region', { name: 'Чек' }).getByText('Возврат', { exact: true }).waitFor();
  await openPage(page, 'Продажа');
  await scan(page, shirts[1].barcodes[0]!);
  await at('receipt-item').waitFor();
  await openPage(page, 'Возврат');
  await page.getByRole('dialog', { name: 'Что возвращает покупатель?' }).waitFor();
  // He may have pressed on without reading: nothing is paid out for what nobody has bought.
  await press('Enter');
  await page.getByText('К возврату').waitFor();
  expect(await at('receipt-item').count()).toBe(0);
  await scan(page, shirts[0].barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('pay-cash').click();
  await page.getByText(`Возвращено ${(price(shirts[0]) / 100).toFixed(2).replace('.', ',')}`).waitFor();

  // Nobody but the cashier has said what it had cost.
  await openNewest();
  await at('operation-view').getByText('без чека').waitFor();
});

it('sells again at today’s price what nearly came back, and names what its sale has no more of', async () => {
  const [first] = shirts;
  const beginReturn = async () => {
    await press('Tab', 'Tab', 'Enter');
    await at('sales-return').waitFor();
    await press(' ', 'Control+Enter');
    // A part of a card payment: the cashier chooses.
    await at('payment-due').waitFor();
  };
  const leavePayment = async () => {
    // Escape would first close what is told of a receipt that was put aside.
    await at('payment-back').click();
    await at('payment-due').waitFor({ state: 'detached' });
  };
  await leave(at('operation-view'));
  await openPage(page, 'Продажа');
  await leave(at('payment-thanks'));
  await scan(
    page,
    shirts.map(({ barcodes }) => barcodes[0]!),
  );
  await at('receipt-item').nth(1).waitFor();
  await giveDiscount(page, '30');
  await press('Control+Enter');
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
  // The receipt that the customer has brought tells the sale.
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  const sign = [...paper().matchAll(/ФП (\d+)/g)].at(-1)![1];
  await scan(page, `t=20270101T1200&s=1.00&fn=1&i=1&fp=${sign}&n=1`);
  await at('operation-view').waitFor();
  await beginReturn();
  await leavePayment();
  await shows('receipt-total', formatPrice(price(first) * 0.7));
  // What has come back is nothing that the next customer buys.
  await chooseInMenu(page, 'Снова продавать');
  await see('Чек пуст');
  await scan(page, first.barcodes[0]!);
  await shows('receipt-total', formatPrice(price(first)));
  await press('ArrowRight', 'Delete');
  await see('Чек пуст');

  await openNewest();
  await beginReturn();
  await leavePayment();
  await chooseInMenu(page, 'Отложить чек');
  await see('Чек пуст');
  await openNewest();
  await beginReturn();
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  await leave(at('payment-thanks'));
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').filter({ hasText: 'Возврат' }).click();
  await press('Enter');
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('payment-advice').getByText(`${first.name}: столько из этой продажи уже не вернуть`).waitFor();
  expect(await at('pay-cash').count()).toBe(0);
  await leave(at('payment-to-receipt'));
  await press('Delete');
  await see('Чек пуст');
});
