/*
 * Checks how long a kept receipt or another view has to wait, and how goods are worded in a
 * question. The first test sends a payment through the real payment store, whose stage
 * `untilCounted` reads; the second drives `untilFree` by hand with a stub receipt store. Both
 * functions look at that one shared stage, so the first test resets it when done.
 */
import { expect, test, vi } from 'vitest';
import { cashBrought, openPayment, payWithEchequeFx, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { Quantity } from '#receipt/counters.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { kopecks } from '#shared/domain/money.ts';
import { goodsText } from './kept-receipt.ts';
import { untilCounted, untilFree } from './show-again.ts';

test.each([
  ['change', 1000, 0],
  ['cash that his card has paid after all', 0, 1000],
  ['nothing', 0, 0],
])(
  'what covers the screen waits until the cashier has counted what the customer gets: %s',
  async (_, change, taken) => {
    vi.useFakeTimers();
    openPayment(
      paymentOrder({
        sell: async () => ({ kind: 'done', isDemand: true, sum: kopecks(5000), change: kopecks(change) }),
      }),
    );
    cashBrought(taken);
    await payWithEchequeFx({ cash: 0, noncash: 5000, way: 'card', debtSum: 0 });
    const counted = vi.fn();
    void untilCounted().then(counted);
    await vi.advanceTimersByTimeAsync(5000);
    // The delay is 10,000 ms: after 5,000 a sum of 1000 to hand over still holds the promise back,
    // while 0 + 0 settles without any delay.
    expect(counted).toHaveBeenCalledTimes(change + taken > 0 ? 0 : 1);
    await vi.advanceTimersByTimeAsync(5000);
    expect(counted).toHaveBeenCalledOnce();
    vi.useRealTimers();
    resetPayment();
  },
);

test('a kept receipt waits while another customer is served, and no longer once the cashier goes on with it himself', async () => {
  let positions = [{ id: 'other' }];
  let tell = () => {};
  // Keeps the listener, so that `tell` runs the check of `untilFree` as a change of the receipt
  // would.
  function subscribe(listener: () => void) {
    tell = listener;
    return () => {};
  }
  const shown = vi.fn();
  const draft = JSON.stringify({ positions: [{ id: 'row-1' }, { id: 'row-2' }] });
  void untilFree({ getState: () => ({ positions }), subscribe } as never, draft).then(shown);
  tell();
  await Promise.resolve();
  expect(shown).not.toHaveBeenCalled();
  // One of the draft's two rows is enough to be recognised as the same receipt, though it isn't
  // empty.
  positions = [{ id: 'row-2' }];
  tell();
  await vi.waitFor(() => expect(shown).toHaveBeenCalled());
});

test('a question names the goods as the receipt does: beer in glasses', async () => {
  const shop = openShop();
  const glass = pack(0.5);
  const beer = { markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap, packs: [glass] };
  await shop.addPosition(product({ name: 'Сыр' }), new Quantity(decimal(0.35)));
  // A quantity of 1 in packs of 0.5 is written as 1 / 0.5 = 2 glasses.
  await shop.addPosition(product({ name: 'Пиво', ...beer }), new Quantity(decimal(1)), undefined, glass.id);
  expect(
    goodsText(writeReceipt(shop.receipt() as OpenReceipt))
      .split('\n')
      .toSorted(),
  ).toEqual(['0,35 × Сыр', '2 × Пиво (Упаковка 0.5)']);
});
