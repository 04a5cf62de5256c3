import { expect, it } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import { withFields } from '#receipt/produce.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { createAgreedDiscounts } from './agreed-discounts.ts';
import type { ReceiptStore } from './receipt-store.ts';

it('brings back what was typed on rows that are still the same when the buyer with points has gone', async () => {
  const shop = openShop({ recalcOnlineReceipt: () => Promise.reject(new NetworkException()) });
  const store = {
    getState: shop.receipt,
    subscribe() {},
    inTurn: (change: (on: typeof shop) => unknown) => change(shop),
  };
  const { discountManager } = shop.host.ac;
  const { nameBuyer } = createAgreedDiscounts(store as unknown as ReceiptStore, discountManager);
  const buyer = { kind: 'online', id: '1', hasBonus: true, counterparty: {} } as unknown as DemandCounterparty;
  for (const value of [40, 10]) {
    await shop.addPosition(product(), new Quantity(decimal(2)));
    const receipt = shop.receipt();
    const [row] = receipt.kind === 'OfflineReceipt' ? receipt.positions.slice(-1) : [];
    const discount = { type: 'ABSOLUTE', value: decimal(value) } as const;
    await shop.updatePosition(receipt.positions.length - 1, withFields(row!, { discount }));
  }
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
  expect([shop.receipt().kind, sum()]).toEqual(['OfflineReceipt', 400]);
  await nameBuyer();
  expect(sum()).toBe(300);
  await nameBuyer(buyer);
  await shop.prepareForPayment();
  await nameBuyer(buyer);
  await nameBuyer();
  expect(sum()).toBe(300);
});
