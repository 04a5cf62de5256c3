import { expect, test, vi } from 'vitest';
import { cashBrought, openPayment, payWithEchequeFx, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import { untilCounted } from './show-again.ts';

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
    await payWithEchequeFx({ cash: 0, noncash: 5000, debtSum: 0 });
    const counted = vi.fn();
    void untilCounted().then(counted);
    await vi.advanceTimersByTimeAsync(5000);
    expect(counted).toHaveBeenCalledTimes(change + taken > 0 ? 0 : 1);
    await vi.advanceTimersByTimeAsync(5000);
    expect(counted).toHaveBeenCalledOnce();
    vi.useRealTimers();
    resetPayment();
  },
);
