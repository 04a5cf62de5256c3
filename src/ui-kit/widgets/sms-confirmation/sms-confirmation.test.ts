/*
 * Runs the SMS confirmation store against made-up requests, with fake timers in place of real
 * seconds: first sending, repeating and comparing, then the reasons shown when a request is
 * rejected.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sha512 } from '#shared/utils/hash.ts';
import { SMSConfirmationStore } from './store.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The second request comes while the first countdown still runs. `startTimer` then keeps the old
// interval, and only the number of seconds is replaced.
test('counts down with one timer to 0, also after a second request, and compares the code', async () => {
  const verificationCode = await sha512('1234');
  // The 0 in the first answer counts as not given, so the store waits its default 60 seconds.
  const answers = [
    { verificationCode, timeForRepeat: 0 },
    { verificationCode, timeForRepeat: 3, messageForCashier: 'Код' },
  ];
  const request = vi.fn(async () => answers.shift()!);
  const store = new SMSConfirmationStore(request, 'Введите код');
  await store.onSend({ id: 1 });
  expect(store.state).toMatchObject({ timeForRepeat: 60, messageForCashier: 'Введите код', isSending: false });
  store.setCode('1');
  expect([await store.verifyCode(), store.state.error]).toEqual([false, true]);

  store.onRepeatSend();
  // The answer sets 3 and two ticks leave 1; a second interval would have taken it lower.
  await vi.advanceTimersByTimeAsync(2000);
  expect(request).toHaveBeenLastCalledWith({ id: 1 });
  expect(store.state).toMatchObject({ error: false, timeForRepeat: 1, messageForCashier: 'Код' });
  await vi.advanceTimersByTimeAsync(5000);
  // One tick brings 1 to 0, and the next clears the interval, so no timer is left.
  expect([store.state.timeForRepeat, vi.getTimerCount()]).toEqual([0, 0]);
  store.setCode('1234');
  expect(await store.verifyCode()).toBe(true);
});

// `error_message` goes before `error`; a failure without `errors` gets the general text.
test.each([
  [{ errors: [{ error_message: 'Нет номера', error: 'Отказ' }] }, 'Нет номера'],
  [{ errors: [{ code: 1, error: 'Отказ', moreInfo: '' }] }, 'Отказ'],
  [new Error('x'), expect.stringContaining('Не удалось отправить код')],
])('says why no code was sent: %o', async (failure, message) => {
  const store = new SMSConfirmationStore(() => Promise.reject(failure));
  await store.onSend({});
  expect(store.state).toMatchObject({ errorMessage: message, verificationCode: '' });
  // Without a code there is none that could match.
  expect(await store.verifyCode()).toBe(false);
});
