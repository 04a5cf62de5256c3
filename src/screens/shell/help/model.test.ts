/*
 * Tests the status of a sending in forked scopes, where the handlers are replaced and each test
 * has its own stores.
 */
import { allSettled, fork } from 'effector';
import { expect, it, vi } from 'vitest';
import { $errorMessage, $sendStatus, abortSend, repeatSend, SendStatus, sendFRLogs, sendLogs } from './model.ts';

it('asks for a new sign-in after a refusal, and then sends the same again', async () => {
  // Only the first call is refused; the second returns undefined, which counts as success.
  const send = vi.fn().mockRejectedValueOnce({ type: 'unauthorized', message: 'Войдите' });
  const other = vi.fn();
  const scope = fork({
    handlers: [
      [sendFRLogs, send],
      [sendLogs, other],
    ],
  });
  await allSettled(sendFRLogs, { scope });
  expect([scope.getState($sendStatus), scope.getState($errorMessage)]).toEqual([SendStatus.UNAUTHORIZED, 'Войдите']);
  await allSettled(repeatSend, { scope });
  expect([scope.getState($sendStatus), scope.getState($errorMessage)]).toEqual([SendStatus.SUCCESS, null]);
  // Two fiscal sendings and none of the other: the repeat goes to the effect that was started
  // last.
  expect([send.mock.calls.length, other.mock.calls.length]).toEqual([2, 0]);
});

it('shows nothing more of a sending that was closed', async () => {
  let fail = (_: unknown) => {};
  const scope = fork({ handlers: [[sendLogs, () => new Promise((_, reject) => (fail = reject))]] });
  const sent = allSettled(sendLogs, { scope });
  expect(scope.getState($sendStatus)).toBe(SendStatus.PENDING);
  // allSettled would also wait for the sending that still hangs in this scope, and that one fails
  // only below; the race lets the test go on.
  await Promise.race([allSettled(abortSend, { scope }), Promise.resolve()]);
  fail({ message: 'нет связи' });
  await sent;
  expect(scope.getState($sendStatus)).toBe(SendStatus.CLOSED);
});
