import { createEffect, createEvent, createStore, sample } from 'effector';

export const SendStatus = { CLOSED: 0, PENDING: 1, SUCCESS: 2, ERROR: 3, UNAUTHORIZED: 4 } as const;
export type SendStatus = (typeof SendStatus)[keyof typeof SendStatus];

/** Why logs were not sent; "unauthorized": after a new sign-in they can be. */
export type SendFailure = { type?: string; message: string };

/** The sales core gives both their handlers. */
export const sendLogs = createEffect<void, void, SendFailure>();
export const sendFRLogs = createEffect<void, void, SendFailure>();
export const abortSend = createEvent();
/** Sends once more what was refused. */
export const repeatSend = createEvent();

const starts = [sendLogs, sendFRLogs];
const successes = [sendLogs.done, sendFRLogs.done];
const failures = [sendLogs.failData, sendFRLogs.failData];

/** What the cashier has closed stays closed, however its sending ends. */
const unlessClosed = (current: SendStatus, next: SendStatus) => (current === SendStatus.CLOSED ? current : next);

export const $sendStatus = createStore<SendStatus>(SendStatus.CLOSED)
  .on(starts, () => SendStatus.PENDING)
  .on(successes, (status) => unlessClosed(status, SendStatus.SUCCESS))
  .on(failures, (status, { type }) =>
    unlessClosed(status, type === 'unauthorized' ? SendStatus.UNAUTHORIZED : SendStatus.ERROR),
  )
  .reset(abortSend);
export const $errorMessage = createStore<string | null>(null)
  .on(failures, (_, { message }) => message)
  .on([...starts, abortSend], () => null);
export const $logsProgressVisible = $sendStatus.map((status) => status !== SendStatus.CLOSED);

const $isLastFiscal = createStore(false)
  .on(sendLogs, () => false)
  .on(sendFRLogs, () => true);
for (const [send, isFiscal] of [
  [sendLogs, false],
  [sendFRLogs, true],
] as const) {
  sample({
    clock: repeatSend,
    source: $isLastFiscal,
    filter: (isLastFiscal) => isLastFiscal === isFiscal,
    fn: () => {},
    target: send,
  });
}
