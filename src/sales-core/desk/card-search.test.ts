/*
 * Checks when `askAgain` starts a lookup: each row changes one field of a sale to a local buyer,
 * and the names passed to `ask` show whether it ran.
 */
import { expect, it } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createCardSearch } from './card-search.ts';
import type { ReceiptStore } from './receipt-store.ts';

const anna = { id: 'M_1', name: 'Анна' };

it.each([
  ['one who may have points by now', {}, true],
  ['one whom the service has told of', { counterparty: new OnlineCounterparty(anna, null) }, false],
  ['whoever brings goods back', { isDemand: false }, false],
  ['the buyer of an order', { customerOrderId: 'M_order' }, false],
])('asks the service again about a buyer: %s', async (_, fields, isAsked) => {
  const shop = openShop();
  await shop.addPosition(product(), new Quantity(decimal(1)));
  const open = shop.receipt() as OfflineReceipt;
  // `fields` is spread last, so a row can replace the local buyer with an online one.
  const current = withFields(open, { counterparty: new LocalCounterparty(anna), ...fields });
  // A constant `customer` keeps the search current until it ends; `inTurn` never runs its
  // callback, so only the asking is tested.
  const receipt = { getState: () => current, customer: () => 1, inTurn: async () => {} } as unknown as ReceiptStore;
  const asked: string[] = [];
  const search = createCardSearch(
    receipt,
    async (owner) => {
      asked.push(owner.name);
      return owner;
    },
    async () => {},
  );
  search.askAgain();
  // Lets a started search finish; with none, it returns at once.
  await search.settled();
  expect(asked).toEqual(isAsked ? ['Анна'] : []);
});
