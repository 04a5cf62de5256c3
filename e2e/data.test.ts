/*
 * Keeps one shop with 3000 goods and 150 cashiers running through three tests, and checks what
 * survives when its register is killed: the half-loaded goods, the cashier and a request not yet
 * sent. Between the restarts it follows whose id the sales and cash documents carry. Each test
 * goes on from the page, the cashier and the recorded requests that the one before has left, so
 * they can't run alone or in another order.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import type { Globals } from '../src/page/globals.ts';
import { BY_HAND, chooseInMenu, openPage, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

/**
 * It exists in the register's page, where the function given to evaluate runs; here it is declared
 * for its type alone.
 */
declare const storage: Globals['storage'];

const shop = await openShop({ service: { goodsCount: 3000, cashierCount: 150 } });
afterAll(shop.close);
const { service, at, good } = shop;
let page = await shop.start();

/**
 * Counts requests of the full load: one that starts its query with offsetId counts, while one that
 * starts with updatedFrom asks for changes and is left out.
 */
const loads = () => service.requests.filter(({ name }) => /entity\/assortment\?(?!updatedFrom)/.test(name));

it('loads the shop once, through a power cut', async () => {
  // The next page of goods gets no answer, so the load is stuck part of the way when the kill
  // comes.
  service.control({ faults: [{ path: 'entity/assortment?offsetId', fault: 'silence' }] });
  await signIn(page, {}, 'Товары: 1');
  await shop.register.kill();
  service.control({ faults: [] });
  // Emptied while the register is down, so that what is counted from here on was asked for after
  // the restart.
  service.requests.length = 0;
  page = await shop.start();
  await page.getByText('На связи').waitFor();
  expect(loads()).toHaveLength(2);
});

it('finds one of 150 cashiers in the wrong keyboard layout; he signs the receipt', async () => {
  const { keyboard } = page;
  const wanted = service.shop.cashiers.rows().at(-1)!;

  await at('cashier-modal-open').click();
  await at('cashier-search-row').nth(99).waitFor();
  await keyboard.type(cyrillicToLatin(wanted.lastName.toLowerCase()), BY_HAND);
  // What stands there until the answer comes belongs to no text yet.
  await keyboard.down('Enter');
  await keyboard.up('Enter');
  await vi.waitFor(async () => expect(await at('cashier-search-row').count()).toBe(1));
  await keyboard.press('Enter');
  await at('cashier-search-row').waitFor({ state: 'detached' });
  await at('cashier').getByText(wanted.lastName).waitFor();

  const { barcodes } = good('Масло сливочное');
  await scan(page, barcodes[0]!);
  await at('receipt-item').waitFor();
  await keyboard.press('Control+Enter');
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  await vi.waitFor(() =>
    expect(service.documents.all(ServicePath.sale)).toMatchObject([{ body: { cashierId: wanted.id } }]),
  );

  // Whoever is at the till signs what another one has put aside, and hears what becomes of his own receipt.
  const putAside = async () => {
    await keyboard.press('F6');
    await page.getByRole('menuitem', { name: 'Отложить чек' }).click();
    await at('receipt-item').waitFor({ state: 'detached' });
  };
  await scan(page, barcodes[0]!);
  await at('receipt-item').waitFor();
  await chooseInMenu(page, 'Комментарий к чеку');
  await at('receipt-comment').fill('Стол 2');
  await keyboard.press('Enter');
  await at('receipt-note').getByText('Стол 2').waitFor();
  await putAside();
  const [other] = service.shop.cashiers.rows();
  await at('cashier-modal-open').click();
  await at('cashier-search-row').getByText(other!.lastName).first().click();
  await at('cashier').getByText(other!.lastName, { exact: false }).waitFor();
  // The wait for the same notice further down would otherwise be met by this one.
  await page.getByText('Чек отложен').waitFor({ state: 'detached' });
  await scan(page, [barcodes[0]!, barcodes[0]!]);
  await at('receipt-item').waitFor();
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').getByText('Стол 2 · Масло').waitFor();
  await keyboard.press('Enter');
  await page.getByText('Чек отложен').waitFor();
  expect(await at('cashier').textContent()).toContain(other!.lastName);

  await openPage(page, 'Смена');
  await page.getByRole('button', { name: 'Внести' }).click();
  await keyboard.type('100', BY_HAND);
  await keyboard.press('Tab');
  await keyboard.type('Размен', BY_HAND);
  await keyboard.press('Control+Enter');
  await vi.waitFor(() =>
    expect(service.documents.all(ServicePath.cashIn)).toMatchObject([{ body: { cashierId: other!.id } }]),
  );
});

it('has its cashier back after a power cut, and brings to the service what that could not take before', async () => {
  await openPage(page, 'Продажа');
  const third = service.shop.cashiers.rows()[2]!;
  await at('cashier-modal-open').click();
  await at('cashier-search-row').getByText(third.lastName).first().click();
  await at('cashier').getByText(third.lastName).waitFor();

  const path = 'entity/advancepayment';
  const body = JSON.stringify({ meta: { id: 'advance-1' }, cashSum: 100 });
  // The row is written straight into the register's database, as if the service had been out of
  // reach. The values go in as an argument, because the function runs in the page and can't see
  // this test's variables.
  await page.evaluate(
    (kept) => storage.dbBusClient.run('INSERT INTO offline_requests (id, url, body) VALUES (?, ?, ?)', kept),
    ['request-1', path, body],
  );
  await shop.register.kill();

  page = await shop.start();
  await at('cashier').getByText(third.lastName).waitFor();
  await page.getByText('На связи').waitFor();
  const arrived = () => expect(service.documents.all(path)).toMatchObject([{ syncId: 'advance-1', arrivals: 1 }]);
  await vi.waitFor(arrived);
  // Still the two from the first test: this restart has loaded nothing anew.
  expect(loads()).toHaveLength(2);
});
