import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Mark, Marks } from '#receipt/counters.ts';
import { openShop, product } from '#receipt/test-shop.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { ValidationQueue, type ValidationQueueCollaborators } from './validation-queue/validation-queue.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const silent = () => new Promise<never>(() => {});
const fails = () => Promise.reject(new Error('Нет связи с ККТ'));
const inProgress = async () => 'IN_PROGRESS';

test.each<[string, Partial<ValidationQueueCollaborators>]>([
  ['keeps silent', { startValidation: silent, cancelMarkingCodeValidation: silent }],
  ['fails', { startValidation: fails, cancelMarkingCodeValidation: fails }],
  ['never comes to an end', { checkValidation: inProgress }],
  ['goes silent midway', { checkValidation: silent }],
])('a register that %s leaves no code of the receipt pending for good', async (_name, register) => {
  const queue = new ValidationQueue({
    startValidation: async () => ({ status: 'IN_PROGRESS' }),
    checkValidation: async () => 'SUCCESS',
    cancelMarkingCodeValidation: async () => {},
    ensureShift: async () => {},
    getMarksChecker: () => undefined,
    checkSendMarksToChestnyZnak: () => true,
    config: { getCheckMinPriceTypes: () => [] },
    settings: { customValidationStatus: null },
    getProductByMark: () => null,
    analytics: { send: async () => {} },
    ...register,
  });
  const shop = openShop({ queue });
  const shoes = product({ markType: MarkType.SHOES });
  for (const code of ['a', 'b']) {
    const adding = shop.addPosition(shoes, new Marks([Mark.from(code)]));
    await vi.advanceTimersByTimeAsync(4000);
    await adding;
  }
  expect(shop.receipt().hasInProgressMarks).toBe(true);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(shop.receipt().hasInProgressMarks).toBe(false);
  expect(shop.receipt().allMarks()).toHaveLength(2);
});
