import { expect, test, vi } from 'vitest';
import { openPayment, payWithEchequeFx } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { questionStore } from '../../ask-cashier.ts';
import { closeShift } from './close-shift.ts';

test('a shift does not end before the cashier has read what an unpaid receipt has brought, also when its payment is still open', async () => {
  openPayment(paymentOrder({ sell: async () => ({ kind: 'refused', advice: 'Нет бумаги' }) }));
  await payWithEchequeFx({ cash: 6000, noncash: 0, debtSum: 0 });
  const receipt = { getState: () => ({ positions: [{}] }), isHeld: () => false };
  const edges = { getDesk: () => ({ receipt }), showReceipt: vi.fn() } as unknown as Parameters<typeof closeShift>[0];
  const closed = closeShift(edges, 0 as never);
  const [asked] = questionStore.state.asked;
  expect(asked?.question.text).toContain('60,00');
  asked?.answer(true as never);
  await closed;
  expect(edges.showReceipt).toHaveBeenCalled();
});
