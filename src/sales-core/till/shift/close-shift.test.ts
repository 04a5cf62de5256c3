import { expect, test, vi } from 'vitest';
import { openPayment, payWithEchequeFx } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { questionStore } from '../../ask-cashier.ts';
import { closeShift } from './close-shift.ts';

const OPEN = { getState: () => ({ positions: [{}] }), isHeld: () => false };
const nextQuestion = () => vi.waitFor(() => questionStore.state.asked[0] ?? Promise.reject(new Error()));

test('a shift does not end before the cashier has read what an unpaid receipt has brought, also when its payment is still open', async () => {
  openPayment(paymentOrder({ sell: async () => ({ kind: 'refused', advice: 'Нет бумаги' }) }));
  await payWithEchequeFx({ cash: 6000, noncash: 0, debtSum: 0 });
  const edges = {
    getDesk: () => ({ receipt: OPEN, checkout: { prepareLeaving: async () => undefined } }),
    shiftManager: { store: { state: {} } },
    showReceipt: vi.fn(),
  } as unknown as Parameters<typeof closeShift>[0];
  const closed = closeShift(edges, 0 as never);
  const asked = await nextQuestion();
  expect(asked?.question.text).toContain('60,00');
  asked?.answer(true as never);
  await closed;
  expect(edges.showReceipt).toHaveBeenCalled();
});

test('whoever has taken the cash for a close that fails hears that it is taken', async () => {
  const close = (paidOut: number) =>
    closeShift(
      {
        getDesk: () => ({
          receipt: { getState: () => ({ positions: [] }) },
          checkout: { finishBeforeClose: async () => true },
        }),
        recover: async () => {},
        shiftManager: { close: () => Promise.reject(new Error('нет связи')), store: { state: { paidOut } } },
      } as unknown as Parameters<typeof closeShift>[0],
      0 as never,
    );
  await expect(close(0)).rejects.toThrow(/^нет связи$/);
  await expect(close(122_600)).rejects.toThrow(/нет связи.*1.226,00 вы уже забрали/);
});

test.each([
  ['goes with the shift, as its question says', {}, true],
  ['stays while the shift is open', { close: () => Promise.reject(new Error('нет связи')) }, false],
  ['stays where the shift was too old to sell in', { store: { state: { isOld: true } } }, false],
])('an unpaid receipt %s', async (_, shift, isGone) => {
  const leave = vi.fn(async () => {});
  const closed = closeShift(
    {
      getDesk: () => ({
        receipt: OPEN,
        checkout: { prepareLeaving: async () => leave, finishBeforeClose: async () => true },
      }),
      recover: async () => {},
      shiftManager: { close: async () => {}, store: { state: { paidOut: 0 } }, ...shift },
    } as unknown as Parameters<typeof closeShift>[0],
    0 as never,
  ).catch(() => {});
  const { question, answer } = await nextQuestion();
  expect(question.text.includes('чек очистится')).toBe(!('store' in shift));
  answer(false as never);
  await closed;
  expect(leave).toHaveBeenCalledTimes(Number(isGone));
});
