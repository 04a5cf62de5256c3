/*
 * Runs markRules against a cashier context whose partialDisposalEnabled setting is forced off, so
 * the answer depends on the receipt's mode and on how its row was counted. Only a return counted
 * in pieces may yield true.
 */
import { expect, it } from 'vitest';
import { Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { markRules } from './mark-rules.ts';
import type { SaleContext } from './receipt-store.ts';

const marks = [Mark.from('code')];
it.each([
  ['lets a customer bring back some of his pieces', false, new QuantityWithMark(decimal(7), marks), true],
  ['takes a whole pack back whole', false, new Marks(marks), false],
  ['sells no pieces', true, new QuantityWithMark(decimal(7), marks), false],
])('on a register that sells whole packs only, %s', async (_, isDemand, counter, expected) => {
  const shop = openShop();
  await shop.changeMode(isDemand);
  const cigarillos = product({ markType: 'OTP', partialDisposal: true, packs: [pack(20)] });
  await shop.addPosition(cigarillos, counter);
  const { ac } = shop.host;
  // Copied rather than changed, so the shop's own context keeps its setting. With it false, true
  // can come only from the row, which is why the row's id is passed below.
  const own = {
    ...ac,
    localSettings: { ...ac.localSettings, partialDisposalEnabled: false },
  } as unknown as SaleContext;
  const [row] = shop.receipt().positions;
  expect(markRules(own, shop.receipt(), cigarillos, row!.id).partialDisposalEnabled).toBe(expected);
});
