/*
 * Runs the real register check and the real queue against a small fake register that is stuck for
 * 100 seconds. The fake keeps one flag, whether a code is in check, and throws when calls come in
 * an order that it can't accept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MarkValidationStatus } from '#fiscal/operations.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { createRegisterCheck } from './register-check.ts';
import { createRegisterQueue } from './validation-queue.fixture.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a register that was out of paper for minutes checks the codes that come after', async () => {
  let inCheck = false;
  const paper = new Promise((resolve) => setTimeout(resolve, 100_000));
  const inTurn = oneByOne();
  const operations: Record<string, () => MarkValidationStatus | undefined> = {
    beginMarkingCodeValidation() {
      if (inCheck) throw new Error('busy');
      inCheck = true;
      return 'IN_PROGRESS';
    },
    checkMarkingCodeValidationStatus() {
      if (!inCheck) throw new Error('nothing in check');
      return 'SUCCESS';
    },
  };
  // Answers the operations missing from the table, here cancelling and accepting, which both free
  // the register.
  const stop = (): undefined => {
    inCheck = false;
  };
  const send = (name: string) =>
    inTurn(async () => {
      await paper;
      return (operations[name] ?? stop)();
    });
  const check = createRegisterCheck(send as never, () => ({ name: 'Мария' }));
  const queue = createRegisterQueue(check.collaborators);
  const seen = new Map<string, string>();
  const add = (mark: string) =>
    void queue.addMarks({
      marks: [{ mark, quantity: new Decimal(1), checkCHZ: false }],
      isRefund: false,
      sendResult: (code, status) => void seen.set(code, status),
    });

  // The queue gives up 'a' after 60 s, but its begin call still goes through at 100 s. The
  // cancellation waiting behind it frees the register, so 'b' at 120 s isn't met with 'busy'.
  add('a');
  await vi.advanceTimersByTimeAsync(120_000);
  add('b');
  await vi.advanceTimersByTimeAsync(5000);
  expect(Object.fromEntries(seen)).toEqual({ a: 'TIMEOUT_ERROR', b: 'SUCCESS' });
});
