/*
 * Drives the real store and its middleware against a simulated payment service, to check that no
 * order, delay or loss of answers sells a code twice or sells an unpaid one. The first test plays
 * seeded random steps, holding each request in a queue until advance releases it, and collects the
 * sales that reach endCodeFx. The second covers a code that arrives after its request was aborted.
 */
import { expect, test, vi } from 'vitest';
import { qrClient } from '#api/page/clients.ts';
import { endCodeFx } from '#payments/model/qr-code.ts';
import { appStore } from '#shared/page/store/store.ts';
import { createRandom, type Random } from '../../../../../../e2e/days/random.ts';
import { followCodes } from './follow-codes.ts';
import { qrPaymentActions, qrPaymentSlice } from './qr-payment.ts';

// Needed before any dispatch: payments reach endCodeFx through this middleware, and without it the
// list of sales would stay empty.
followCodes();

type Payment = { amount: number; status: 'IN_PROGRESS' | 'SUCCESS' | 'CANCELLED' };

/** A service whose answers come in any order, late, or never. */
function openService(random: Random) {
  const payments = new Map<string, Payment>();
  const waiting: (() => void)[] = [];
  const turn = () => new Promise<void>((resolve) => waiting.push(resolve));
  /** The work is done at one moment and its answer comes at another. */
  async function answer<T>(work: () => T): Promise<T> {
    await turn();
    if (random.chance(0.2)) throw new Error('нет связи');
    const result = work();
    await turn();
    // The work is already done here, so the caller sees a failure although the payment has
    // changed: a cancelQr lost at this point leaves it CANCELLED.
    if (random.chance(0.2)) throw new Error('ответ потерян');
    return result;
  }
  const find = (id: string) => payments.get(id)!;
  vi.spyOn(qrClient, 'requestQr').mockImplementation(({ amount }) =>
    answer(() => {
      const paymentId = String(payments.size + 1);
      payments.set(paymentId, { amount, status: 'IN_PROGRESS' });
      return { paymentId, data: `pay/${paymentId}`, acquiringType: 'SBP' };
    }),
  );
  vi.spyOn(qrClient, 'requestQrStatus').mockImplementation(({ paymentId }) =>
    answer(() => ({ status: find(paymentId).status, externalOperationId: paymentId })),
  );
  vi.spyOn(qrClient, 'cancelQr').mockImplementation(({ paymentId }) =>
    answer(() => {
      if (find(paymentId).status === 'SUCCESS') throw new Error('уже оплачен');
      find(paymentId).status = 'CANCELLED';
    }),
  );
  return {
    payments,
    /** Lets one of the requests under way go a step further. */
    async advance() {
      // With nothing waiting, the upper bound stays at 0, splice gives an empty array and no call
      // is made.
      waiting.splice(random.int(0, Math.max(0, waiting.length - 1)), 1)[0]?.();
      // Lets the released promise chain run on to its next stop, so that the length returned below
      // counts a request queued meanwhile.
      for (let microtask = 0; microtask < 20; microtask += 1) await undefined;
      return waiting.length;
    },
  };
}

const stateNow = () => qrPaymentSlice.selectors.all(appStore.getState());

test('answers in any order sell a code once, only when it is paid, and never revive a closed attempt', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] });
  const { showQr, pollStatus, cancel, reset } = qrPaymentActions;
  const outcomes = new Set<string>();
  for (let seed = 1; seed <= 400; seed += 1) {
    const random = createRandom(seed);
    const { payments, advance } = openService(random);
    const sold: string[] = [];
    endCodeFx.use(({ payment }) => void (payment && sold.push(payment.transactionId)));
    let isClosed = true;

    for (let step = 0; step < 60; step += 1) {
      // A repeated name is a greater share: 'answer' holds three of the ten places and 'poll' two.
      const action = random.pick([
        'show',
        'close',
        'pay',
        'poll',
        'poll',
        'cancel',
        'answer',
        'answer',
        'answer',
        'wait',
      ]);
      const { status, qrData } = stateNow();
      if (action === 'show' && (isClosed || (status === 'ERROR' && !qrData))) {
        void appStore.dispatch(showQr(random.int(1, 1000)));
        isClosed = false;
      }
      if (action === 'close') {
        // cancel goes first because it reads the code from the state, which reset wipes.
        void appStore.dispatch(cancel());
        appStore.dispatch(reset());
        isClosed = true;
      }
      if (action === 'poll') void appStore.dispatch(pollStatus());
      if (action === 'cancel') void appStore.dispatch(cancel());
      if (action === 'pay' && qrData && payments.get(qrData.paymentId)?.status === 'IN_PROGRESS') {
        payments.get(qrData.paymentId)!.status = 'SUCCESS';
      }
      if (action === 'wait') vi.advanceTimersByTime(20_000);
      if (action === 'answer') await advance();
      outcomes.add(stateNow().status);
      if (isClosed) expect(stateNow(), `seed ${seed}`).toMatchObject({ operationId: '', status: 'WAITING_FOR_QR' });
    }
    appStore.dispatch(reset());
    // Requests still under way may bring a sale after the last step, so they are played out before
    // the sales are checked.
    while ((await advance()) > 0) vi.advanceTimersByTime(40_000);

    expect(new Set(sold).size, `seed ${seed}: ${sold}`).toBe(sold.length);
    for (const id of sold) expect(payments.get(id)?.status, `seed ${seed}`).toBe('SUCCESS');
  }
  // Proves that the random runs did reach these states, without which the checks above could pass
  // on nothing. REJECTED is absent because the simulated service never answers it.
  expect([...outcomes].sort()).toEqual(['ERROR', 'SUCCESS', 'WAITING_FOR_PAYMENT', 'WAITING_FOR_QR']);
  vi.useRealTimers();
});

test('a code whose window has closed before it came is cancelled', async () => {
  const qrData = { paymentId: 'late', data: 'pay', acquiringType: 'SBP' };
  const requestQr = vi.spyOn(qrClient, 'requestQr').mockResolvedValue(qrData);
  const cancelQr = vi.spyOn(qrClient, 'cancelQr').mockResolvedValue(undefined);
  const request = appStore.dispatch(qrPaymentActions.showQr(500));
  // Aborting after the request has gone out makes the code arrive for an attempt that is already
  // over; the thunk itself then has to cancel it.
  await vi.waitFor(() => expect(requestQr).toHaveBeenCalled());
  request.abort();
  await vi.waitFor(() => expect(cancelQr).toHaveBeenCalledWith(expect.objectContaining({ paymentId: 'late' })));
  appStore.dispatch(qrPaymentActions.reset());
});
