/*
 * Checks that the marking codes of a receipt reach a final status, however badly the register or
 * the marking system behaves. A shop from the fixtures works with a validation queue whose
 * collaborators each test replaces with its own. Time is faked, so work that waits on timers goes
 * on only when a test advances the clock; that is why actions are started first, the clock is
 * moved, and only then is their promise awaited. Two tests follow fixed scenarios, and the last
 * one plays random series of deeds.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { MARKS_CHECKER_META } from './marks-check/marks-checker.ts';
import type { FiscalMarkStatus } from './validation-queue/mark-in-queue.ts';
import { createRegisterQueue } from './validation-queue/validation-queue.fixture.ts';
import type { ValidationQueueCollaborators } from './validation-queue/validation-queue.ts';

// Has to come before a shop or queue is made, so that their timers are the faked ones.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const first = { reqId: 'first', reqTimestamp: 1 };
/**
 * Never settles, so a code can leave its pending state only if the waiting itself is limited in
 * time.
 */
const silent = () => new Promise<never>(() => {});
const fails = () => Promise.reject(new Error('Нет связи с ККТ'));
const inProgress = async () => 'IN_PROGRESS';

/**
 * The given collaborators are spread last and may override the default.
 */
const createQueue = (register: Partial<ValidationQueueCollaborators>) =>
  createRegisterQueue({ checkSendMarksToChestnyZnak: () => true, ...register });

// The cases break different steps: the start and the cancelling together, or only the later asking
// for the outcome.
test.each<[string, Partial<ValidationQueueCollaborators>]>([
  ['keeps silent', { startValidation: silent, cancelMarkingCodeValidation: silent }],
  ['fails', { startValidation: fails, cancelMarkingCodeValidation: fails }],
  ['never comes to an end', { checkValidation: inProgress }],
  ['goes silent midway', { checkValidation: silent }],
])('a register that %s leaves no code of the receipt pending for good', async (_name, register) => {
  const shop = openShop({ queue: createQueue(register) });
  const shoes = product({ markType: MarkType.SHOES });
  for (const code of ['a', 'b']) {
    // Not awaited at once: the adding may wait for a timer, and nobody would move the clock.
    const adding = shop.addPosition(shoes, new Marks([Mark.from(code)]));
    await vi.advanceTimersByTimeAsync(4000);
    await adding;
  }
  // Proves that something is still pending at this point; without it the check after five minutes
  // could pass for nothing.
  expect(shop.receipt().hasInProgressMarks).toBe(true);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(shop.receipt().hasInProgressMarks).toBe(false);
  // Both codes stay on the receipt; they are not dropped to get rid of the pending state.
  expect(shop.receipt().allMarks()).toHaveLength(2);
});

test('a good answer of the marking system comes back with a receipt that was put aside, until there is a newer one', async () => {
  // Read anew at each check, so the test can change what the marking system says while the queue
  // stays the same.
  let answer: () => Promise<Partial<ChzValidationData>> = async () => ({ status: 'OK', data: first });
  const queue = createQueue({
    getMarksChecker: () => ({
      meta: MARKS_CHECKER_META.CHZ,
      // The answer is spread last and replaces UNKNOWN; an answer without data leaves the field
      // absent.
      checkMarks: async ([mark]) => [{ mark: mark!, status: 'UNKNOWN', mode: 'ONLINE', ...(await answer()) }],
    }),
  });
  const shop = openShop({ queue, remote: { sendMarksToChestnyZnakOnCloud: true } });
  // Gives the check five seconds of faked time, then reads what the first code on the receipt
  // holds.
  const known = async () => {
    await vi.advanceTimersByTimeAsync(5000);
    const { status, data } = shop.receipt().allMarks()[0]!.chzCheckResult!;
    return [status, data];
  };
  void shop.addPosition(product({ markType: MarkType.SHOES }), new Marks([Mark.from('a')]));
  expect(await known()).toEqual(['OK', first]);
  // Written out before the reset, so the answer has to travel within the stored receipt.
  const aside = writeReceipt(shop.receipt() as OfflineReceipt);
  await shop.reset();
  // Set before loading: from here on a check can only fail, so the OK seen below must come from
  // the stored receipt.
  answer = fails;
  await shop.loadDeferredReceipt(readReceipt(aside));
  expect(await known()).toEqual(['OK', first]);
  // A failed new check must not wipe out the earlier good answer.
  void queue.checkAgain();
  expect(await known()).toEqual(['OK', first]);
  // A real new answer replaces the old one as a whole: the status changes and the former data are
  // gone.
  answer = async () => ({ status: 'INVALID' });
  void queue.checkAgain();
  expect(await known()).toEqual(['INVALID', undefined]);
});

/**
 * Scan and part are listed twice to be drawn twice as often, 2 of 8 each. With only three codes
 * repeats are frequent. The amount serves as the quantity and also picks the position.
 */
const anyDeed = fc.record({
  what: fc.constantFrom('scan', 'scan', 'part', 'part', 'change', 'delete', 'turn', 'put aside'),
  code: fc.constantFrom('a', 'b', 'c'),
  amount: fc.integer({ min: 1, max: 5 }),
  pause: fc.constantFrom(0, 20, 400, 3000),
});
type Deed = typeof anyDeed extends fc.Arbitrary<infer T> ? T : never;
/**
 * The words in capitals are returned as the status; fail rejects, and slow answers SUCCESS after
 * 2.5 seconds.
 */
const anyMood = fc.constantFrom('SUCCESS', 'IN_PROGRESS', 'FAILED', 'fail', 'slow');

test('whatever the cashier does, each code comes to an end, checked as it will be printed', async () => {
  const shoes = product({ markType: MarkType.SHOES });
  const cigarettes = product({ markType: MarkType.OTP, partialDisposal: true, packs: [pack(20)] });
  const pausing = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

  const sell = async (deeds: Deed[], moods: fc.Stream<string>, isFFD_V1_20: boolean) => {
    // Once true, the register answers SUCCESS at once, so whatever is still open can finish.
    let isOver = false;
    // The last quantity and refund sign sent for each code; a later start overwrites the earlier
    // one.
    const told = new Map<string, string>();
    const register = async () => {
      const mood = isOver ? 'SUCCESS' : moods.next().value;
      if (mood === 'slow') await pausing(2500);
      return mood === 'fail' ? fails() : mood === 'slow' ? 'SUCCESS' : mood;
    };
    const queue = createQueue({
      startValidation: async (code, quantity, _pack, isRefund) => {
        // Noted before the register answers, so a start that then fails counts as told as well.
        told.set(code, `${quantity} ${isRefund}`);
        return { status: (await register()) as FiscalMarkStatus };
      },
      checkValidation: register,
      cancelMarkingCodeValidation: register,
    });
    const shop = openShop({ queue, remote: { sendMarksForCheck: true } });
    // Replaces one setting and keeps the others, so the series run under both values.
    Object.assign(shop.host.ac, { localSettings: { ...shop.host.ac.localSettings, isFFD_V1_20 } });

    const act = async ({ what, code, amount, pause }: Deed) => {
      const receipt = shop.receipt() as OfflineReceipt;
      // Keeps the index within the receipt: amount 5 with 3 positions gives 2. On an empty receipt
      // it is 0 and row is undefined, so delete and change do nothing.
      const idx = amount % Math.max(1, receipt.positions.length);
      const row = receipt.positions[idx];
      const part = (marks: readonly Mark[]) => new QuantityWithMark(decimal(amount), marks);
      // A code already on the receipt is not scanned again; the deed then matches no branch and
      // does nothing.
      if (what === 'scan' && !receipt.allMarks().some(({ value }) => value === code)) {
        await shop.addPosition(shoes, new Marks([Mark.from(code)]));
      } else if (what === 'part') await shop.addPosition(cigarettes, part([Mark.from(`part of ${code}`)]));
      else if (what === 'turn') await shop.changeMode(!receipt.isDemand);
      else if (what === 'delete' && row) await shop.deletePosition(idx);
      else if (what === 'change' && row?.counter.kind === 'QuantityWithMark') {
        // Changes the amount but keeps the codes, so they must be checked again with the new
        // quantity.
        await shop.updatePosition(idx, withFields(row, { counter: part(row.counter.marks) }));
      } else if (what === 'put aside') {
        await shop.reset();
        await pausing(pause);
        await shop.loadDeferredReceipt(readReceipt(writeReceipt(receipt)));
      }
    };
    let last = Promise.resolve();
    for (const deed of deeds) {
      // Deeds run one after another, but the clock moves on by the pause alone. A slow deed thus
      // makes later ones queue up behind it.
      last = last.then(() => act(deed));
      await vi.advanceTimersByTimeAsync(deed.pause);
    }
    // The order counts: the register turns good, ten minutes pass, and only then is the chain
    // awaited, which would otherwise hang on stopped timers.
    isOver = true;
    await vi.advanceTimersByTimeAsync(10 * 60_000);
    await last;
    const { positions, isDemand } = shop.receipt();
    for (const { counter, quantity } of positions) {
      for (const { value, status } of counter.marks) {
        expect(['INITIAL', 'IN_PROGRESS']).not.toContain(status);
        // What the register heard last must match the final receipt. A code in Marks stands for 1,
        // any other counter for the quantity of its position: a part of 3 on a demand receipt
        // expects 3 false.
        expect(told.get(value)).toBe(`${counter.kind === 'Marks' ? 1 : quantity} ${!isDemand}`);
      }
    }
  };
  const deeds = fc.array(anyDeed, { maxLength: 20 });
  // Every run opens its own shop and queue, so series do not share receipts.
  await fc.assert(fc.asyncProperty(deeds, fc.infiniteStream(anyMood), fc.boolean(), sell), { numRuns: 500 });
});
