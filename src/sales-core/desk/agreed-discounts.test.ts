/*
 * Runs createAgreedDiscounts on a receipt from openShop, to see that discounts give way to a buyer
 * with points and hold again once he has gone. Sums show what the receipt bears, and the mocked
 * tellOfReceipt and takeBack show what the cashier is told.
 */
import { expect, it, vi } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { decimal, openShop, product, type ShopOptions } from '#receipt/test-shop.fixture.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { takeBack, tellOfReceipt } from '../tell-cashier.ts';
import { createAgreedDiscounts } from './agreed-discounts.ts';
import type { ReceiptStore } from './receipt-store.ts';

// The rest of the module stays real: explain has to yield the text that the last test compares.
vi.mock('../tell-cashier.ts', async (load) => ({
  ...(await load<object>()),
  tellOfReceipt: vi.fn(),
  takeBack: vi.fn(),
}));

const buyer = { kind: 'online', id: '1', hasBonus: true, counterparty: {} } as unknown as DemandCounterparty;

function open(options?: ShopOptions) {
  const shop = openShop(options);
  const store = {
    getState: shop.receipt,
    // An emptied receipt therefore doesn't clear what was agreed here. inTurn keeps no queue
    // either, so each change has to be awaited before the next.
    subscribe() {},
    inTurn: (change: (on: typeof shop) => unknown) => change(shop),
  };
  return { shop, ...createAgreedDiscounts(store as unknown as ReceiptStore, shop.host.ac.discountManager) };
}

it('brings back what was typed on rows that are still the same when the buyer with points has gone', async () => {
  const { shop, nameBuyer } = open({ recalcOnlineReceipt: () => Promise.reject(new NetworkException()) });
  for (const value of [40, 10]) {
    await shop.addPosition(product(), new Quantity(decimal(2)));
    const receipt = shop.receipt();
    const [row] = receipt.kind === 'OfflineReceipt' ? receipt.positions.slice(-1) : [];
    const discount = { type: 'ABSOLUTE', value: decimal(value) } as const;
    await shop.updatePosition(receipt.positions.length - 1, withFields(row!, { discount }));
  }
  // Given past select, so nameInTurn has to pick it up from the receipt itself. The goods cost
  // 400; less 40 and 10 on the rows and 50 on the whole, 300 is left.
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(50) });
  const sum = () => Number(shop.receipt().amount());
  expect(sum()).toBe(300);
  await nameBuyer(buyer);
  expect([shop.receipt().kind, sum()]).toEqual(['OnlineReceipt', 400]);
  await nameBuyer();
  expect(sum()).toBe(300);
  // Without the service the register reckons itself when he is to pay.
  await nameBuyer(buyer);
  await shop.prepareForPayment();
  // The receipt is an OfflineReceipt again while the buyer is still named. Its kind no longer
  // tells that the discounts were handed over; only isHandedOver does, and without it the next
  // call would bring nothing back.
  expect([shop.receipt().kind, sum()]).toEqual(['OfflineReceipt', 400]);
  await nameBuyer();
  expect(sum()).toBe(300);
  await nameBuyer(buyer);
  await shop.prepareForPayment();
  // The rows bear no discount by now, so a second handover finds nothing typed on them. Those kept
  // in ofRows from the first must outlast it.
  await nameBuyer(buyer);
  await nameBuyer();
  expect(sum()).toBe(300);
});

it('says that a discount holds again only where one does', async () => {
  const { shop, nameBuyer } = open();
  const isTold = async (change = async () => {}) => {
    await nameBuyer(buyer);
    await change();
    // Naming the buyer may itself tell that discounts are gone; only what is told when he leaves
    // counts.
    vi.mocked(tellOfReceipt).mockClear();
    await nameBuyer();
    return vi.mocked(tellOfReceipt).mock.calls.length > 0;
  };
  for (const _ of [1, 2]) await shop.addPosition(product(), new Quantity(decimal(1)));
  expect(await isTold()).toBe(false);
  const [row] = shop.receipt().positions as readonly OfflinePosition[];
  await shop.updatePosition(0, withFields(row!, { discount: { type: 'PERCENT', value: decimal(10) } }));
  expect(await isTold()).toBe(true);
  // It has gone with its row.
  expect(await isTold(async () => void (await shop.deletePosition(0)))).toBe(false);
});

it('no longer says that a discount was taken off when another one is given', async () => {
  const { shop, select } = open();
  await shop.addPosition(product(), new Quantity(decimal(1)));
  select(10, 'PERCENT');
  const old = { content: 'Скидка стала больше суммы чека, поэтому она снята.' };
  // select returns no promise, so the test has to wait. giveWanted takes back both refusals,
  // whether or not they were shown.
  await vi.waitFor(() => expect(takeBack).toHaveBeenCalledWith(old));
});
