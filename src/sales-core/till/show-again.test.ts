import { expect, test, vi } from 'vitest';
import { cashBrought, openPayment, payWithEchequeFx, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { openShop } from '#receipt/test-shop.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { showWhenFree } from './show-again.ts';

test.each([
  ['change', 1000, 0],
  ['cash that his card has paid after all', 0, 1000],
  ['nothing', 0, 0],
])(
  'a receipt that waited comes back when the cashier has counted what the customer gets: %s',
  async (_, change, taken) => {
    vi.useFakeTimers();
    const shop = openShop();
    openPayment(
      paymentOrder({
        sell: async () => ({ kind: 'done', isDemand: true, sum: kopecks(5000), change: kopecks(change) }),
      }),
    );
    cashBrought(taken);
    await payWithEchequeFx({ cash: 0, noncash: 5000, debtSum: 0 });
    const inTurn = vi.fn(async () => true);
    const receipt = { getState: shop.receipt, subscribe: () => () => {}, inTurn } as unknown as ReceiptStore;
    const shown = showWhenFree(receipt, writeReceipt(shop.receipt() as OpenReceipt));
    await vi.advanceTimersByTimeAsync(5000);
    expect(inTurn).toHaveBeenCalledTimes(change + taken > 0 ? 0 : 1);
    await vi.advanceTimersByTimeAsync(5000);
    await shown;
    vi.useRealTimers();
    resetPayment();
  },
);
