/*
 * Drives the validation queue through whole sales on a fake clock, with the register, the marking
 * system and the receipt replaced by small functions. Each test builds its queue with `setUp`,
 * overrides the neighbours that should misbehave, moves the clock and compares what the receipt
 * was told last. The last test does the same with random orders of actions and random register
 * answers.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { MARKS_CHECKER_META } from '../marks-check/marks-checker.ts';
import type { CheckedPosition } from '../marks-check/min-price.ts';
import type { FiscalMarkStatus } from './mark-in-queue.ts';
import { ValidationQueue, type ValidationQueueCollaborators } from './validation-queue.ts';

// The queue sleeps with `setTimeout` and measures a payment's patience with `performance.now()`,
// so the fake clock has to move both together.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Never settles, so nothing but a time limit of the queue can end a wait for it.
 */
const silent = new Promise<never>(() => {});
const ok = (mark: string): ChzValidationData => ({ mark, status: 'OK', source: 'CHZ', mode: 'ONLINE' });

/** A queue whose neighbours all do well, but for the given ones; `seen` is what the receipt knows of each code. */
function setUp(changes: Partial<ValidationQueueCollaborators> = {}) {
  const calls: string[] = [];
  const events: Record<string, unknown>[] = [];
  const seen = new Map<string, { status: string; check: ChzValidationData }>();
  const queue = new ValidationQueue({
    inTurn: oneByOne(),
    // Answers with a final status at once, so `checkValidation` is reached only in tests that
    // override this.
    startValidation: async (code) => {
      calls.push(`start ${code}`);
      return { status: 'SUCCESS' };
    },
    checkValidation: async () => 'SUCCESS',
    cancelMarkingCodeValidation: async () => void calls.push('cancel'),
    ensureShift: async () => void calls.push('shift'),
    getMarksChecker: () => ({ meta: MARKS_CHECKER_META.CHZ, checkMarks: async (marks) => marks.map(ok) }),
    checkSendMarksToChestnyZnak: () => true,
    config: { getCheckMinPriceTypes: () => ['NCP', 'OTP'] },
    settings: { customValidationStatus: null },
    getProductByMark: () => null,
    analytics: { send: async (_type, properties) => void events.push(properties) },
    ...changes,
  });
  // Not awaited: `addMarks` settles after the marking system has answered, and for that a test may
  // first have to move the clock.
  const add = (...codes: string[]) =>
    void queue.addMarks({
      marks: codes.map((mark) => ({ mark, quantity: new Decimal(1), checkCHZ: true })),
      isRefund: false,
      sendResult: (mark, status, check) => void seen.set(mark, { status, check }),
    });
  // A Map keeps a key's place when its value is set again, so the rows stay in the order in which
  // the codes were first seen, removed codes included.
  const statuses = () => [...seen.values()].map(({ status, check }) => `${status} ${check.status}`);
  return { queue, add, calls, events, seen, statuses };
}

const fails = (message: string) => async () => {
  throw new Error(message);
};

test('a code is checked with the marking system, then in the register, and the receipt follows', async () => {
  const answers = ['IN_PROGRESS', 'something else', 'SUCCESS'];
  const { add, calls, statuses, events } = setUp({
    startValidation: async () => ({ status: 'IN_PROGRESS', validationId: 7 }),
    checkValidation: async (id) => answers.shift() ?? `no answer for ${id}`,
  });
  add('a', '0', 'a');
  // The second 'a' is merged with the first. '0' stands for a product without a code and starts
  // with a good record, so the marking system isn't asked about it.
  expect(statuses()).toEqual(['INITIAL INITIAL', 'INITIAL OK']);
  // The register is polled about 50, 150 and 350 ms after it began. The first two answers aren't
  // final and double the rest; the third, SUCCESS, ends the check before 500 ms.
  await vi.advanceTimersByTimeAsync(100);
  expect(statuses()).toEqual(['IN_PROGRESS OK', 'SUCCESS OK']);
  await vi.advanceTimersByTimeAsync(400);
  expect(statuses()).toEqual(['SUCCESS OK', 'SUCCESS OK']);
  expect(calls).toEqual(['shift']);
  expect(events).toMatchObject([{ state: 'OK', validation_type: 'chestny_znak', can_sale: true, piot_type: 'vr_lib' }]);
  expect(vi.getTimerCount()).toBe(0);
});

// The number is the time in seconds by which all three codes must be finished. A silent register
// costs 60 s for the first code and 10 s for each one behind, so silence in the middle takes 80 s
// of the 85; the first row adds 15 s for the shift. A register that never decides is polled 31
// times per code, about 27.5 s, or 83 s for three. One that fails at the start has all three tried
// in the same pass, so they share some 30 s.
test.each<[string, Partial<ValidationQueueCollaborators>, string, number]>([
  ['silent register', { startValidation: () => silent, ensureShift: () => silent }, 'TIMEOUT_ERROR OK', 140],
  [
    'silent register in the middle',
    { startValidation: inProgress, checkValidation: () => silent },
    'TIMEOUT_ERROR OK',
    85,
  ],
  [
    'register that never decides',
    { startValidation: inProgress, checkValidation: async () => 'IN_PROGRESS' },
    'TIMEOUT_ERROR OK',
    100,
  ],
  ['failing register', { startValidation: fails('busy') }, 'UNKNOWN OK', 35],
  ['register without such a check', { startValidation: fails('Method not implemented.') }, 'UNKNOWN OK', 1],
  [
    'silent marking system',
    { getMarksChecker: () => ({ meta: MARKS_CHECKER_META.CHZ, checkMarks: () => silent }) },
    'SUCCESS UNKNOWN',
    125,
  ],
  [
    'answer without the codes',
    { getMarksChecker: () => ({ meta: MARKS_CHECKER_META.CHZ, checkMarks: async () => [] }) },
    'SUCCESS UNKNOWN',
    1,
  ],
  ['marking system switched off', { getMarksChecker: () => undefined }, 'SUCCESS NOT_CHECKING', 1],
])('%s: three codes come to an end', async (_name, changes, end, seconds) => {
  const { add, queue, statuses } = setUp(changes);
  add('a', 'b', 'c');
  // A listener that throws must not break the queue's cycle, or the codes behind would stay
  // unfinished.
  queue.addSendResultCallback('view', () => {
    throw new Error('a view that is gone');
  });
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect(statuses()).toEqual([end, end, end]);
});

test.each<[string, Partial<ValidationQueueCollaborators>]>([
  ['takes too long over codes', { startValidation: inProgress, checkValidation: async () => 'IN_PROGRESS' }],
  ['refuses to check codes', { startValidation: fails('busy') }],
])(
  'a register that %s holds up the first payment for seconds, and the next ones for a moment, whatever the marking system says',
  async (_, changes) => {
    const { add, queue, seen } = setUp({
      ...changes,
      getMarksChecker: () => ({ meta: MARKS_CHECKER_META.CHZ, checkMarks: fails('no internet') }),
    });
    const isOver = () => [...seen.values()].every(({ status }) => /UNKNOWN|TIMEOUT_ERROR/.test(status));
    // The first payment has 3 s of patience. Running out of it marks the register as slow, and
    // `clean` doesn't reset that, so later payments get 1 s. Polls fall at growing intervals, so a
    // code may be given up a little after its patience has ended.
    for (const [customer, seconds] of [
      ['first', 5],
      ['second', 2],
      ['third', 2],
    ] as const) {
      const codes = ['a', 'b', 'c'].map((code) => customer + code);
      add(...codes);
      // Starts the payment's patience. Adding the same codes again afterwards extends it by a
      // moment; if it were lifted instead, the third payment would wait for all 30 attempts.
      void queue.checkAgain();
      // The payment of a return finds the sale, and loads its goods.
      if (customer === 'third') add(...codes);
      await vi.advanceTimersByTimeAsync(seconds * 1000);
      expect([customer, isOver()]).toEqual([customer, true]);
      await queue.clean();
    }
  },
);

test('a payment waits for all checks of a register that was out of paper, or is connected anew', async () => {
  let paper = new Promise((resolve) => setTimeout(resolve, 30_000));
  let asked = 0;
  const { add, queue, statuses } = setUp({
    startValidation: inProgress,
    // Time spent inside a register call is added to the patience, so the 30 s without paper don't
    // use it up.
    checkValidation: async () => {
      await paper;
      // Each fourth question gets SUCCESS, after three fruitless attempts. That still counts as
      // quick, so each finished code renews the patience for the next.
      return ++asked % 4 ? 'IN_PROGRESS' : 'SUCCESS';
    },
  });
  const checked = Array(3).fill('SUCCESS OK');
  add('a', 'b', 'c');
  void queue.checkAgain();
  await vi.advanceTimersByTimeAsync(34_000);
  expect(statuses()).toEqual(checked);
  await vi.advanceTimersByTimeAsync(60_000);
  paper = Promise.resolve(0);
  // The patience of the first payment is long over by now. Without a new one here, each code would
  // be given up at its first undecided answer.
  queue.checkInRegisterAgain();
  await vi.advanceTimersByTimeAsync(4000);
  expect(statuses()).toEqual(checked);
});

async function inProgress() {
  return { status: 'IN_PROGRESS' as const };
}

// Of the four codes, 'good' has a full online answer and isn't asked about again. The other three
// are asked about in each of the three later rounds, with a different outcome each time.
test('the payment asks once more about what was refused and what nobody but the local module could check, and waits no longer than a moment', async () => {
  const answers: Record<string, Partial<ChzValidationData>> = {
    refused: { status: 'UNKNOWN', error: { isCritical: true } },
    missed: { status: 'UNKNOWN', error: { isCritical: false } },
    half: { mode: 'OFFLINE' },
  };
  const asked: string[][] = [];
  let isSilent = false;
  const { queue, add, statuses, seen } = setUp({
    getMarksChecker: () => ({
      meta: MARKS_CHECKER_META.CHZ,
      async checkMarks(marks) {
        asked.push(marks);
        return isSilent ? silent : marks.map((mark) => ({ ...ok(mark), ...answers[mark] }));
      },
    }),
  });
  add('good', 'refused', 'missed', 'half');
  await vi.advanceTimersByTimeAsync(1000);
  isSilent = true;
  void queue.checkAgain();
  // A refused code keeps its refusal while the new check runs, whereas the other two go back to
  // INITIAL.
  expect(statuses()).toEqual(['SUCCESS OK', 'SUCCESS UNKNOWN', 'SUCCESS INITIAL', 'SUCCESS INITIAL']);
  await vi.advanceTimersByTimeAsync(4000);
  // The silent service is given up after 4 s. That takes nothing back: 'half' gets its earlier OK
  // again, and 'refused' below is still critical.
  expect(statuses().slice(2)).toEqual(['SUCCESS UNKNOWN', 'SUCCESS OK']);
  expect(seen.get('refused')?.check.error?.isCritical).toBe(true);
  isSilent = false;
  answers.missed = answers.half = { status: 'INVALID' };
  // The online service had refused it.
  answers.refused = { mode: 'OFFLINE' };
  // The local module's OK for 'refused' doesn't outweigh the online refusal, but INVALID replaces
  // the weaker answers of the other two.
  await queue.checkAgain();
  expect(statuses().slice(1)).toEqual(['SUCCESS UNKNOWN', 'SUCCESS INVALID', 'SUCCESS INVALID']);
  // Taken back meanwhile.
  answers.refused = answers.half = {};
  // An online OK does lift a refusal, also the INVALID that the queue remembers for 'half'.
  // 'missed' is still answered with INVALID.
  await queue.checkAgain();
  expect(statuses()).toEqual(['SUCCESS OK', 'SUCCESS OK', 'SUCCESS INVALID', 'SUCCESS OK']);
  expect(asked.slice(1)).toEqual(Array(3).fill(['refused', 'missed', 'half']));
});

// `checkCHZ` is true here, and the refund overrides it.
test('a returned code counts as sold: the register alone checks it', async () => {
  const { queue, statuses, seen } = setUp();
  void queue.addMarks({
    marks: [{ mark: 'a', quantity: new Decimal(1), checkCHZ: true }],
    isRefund: true,
    sendResult: (mark, status, check) => void seen.set(mark, { status, check }),
  });
  await vi.advanceTimersByTimeAsync(100);
  expect(statuses()).toEqual(['SUCCESS NOT_CHECKING']);
});

test('whoever adds a code says how often the register may hesitate over it', async () => {
  const onAddMark = vi.fn();
  const { queue, calls, statuses, seen } = setUp({
    onAddMark,
    startValidation: inProgress,
    checkValidation: async () => 'IN_PROGRESS',
  });
  void queue.addMarks({
    marks: [{ mark: 'a', quantity: new Decimal(1), checkCHZ: false }],
    isRefund: false,
    maxAttempts: 1,
    sendResult: (mark, status, check) => void seen.set(mark, { status, check }),
  });
  // No shift is opened, since nothing goes to the marking system. The poll at about 50 ms uses up
  // the one attempt, and the next at about 150 ms gives the code up and cancels it.
  await vi.advanceTimersByTimeAsync(100);
  expect([statuses(), calls]).toEqual([['IN_PROGRESS NOT_CHECKING'], []]);
  await vi.advanceTimersByTimeAsync(100);
  expect([statuses(), calls]).toEqual([['TIMEOUT_ERROR NOT_CHECKING'], ['cancel']]);
  expect(onAddMark).toHaveBeenCalledOnce();
});

// Two answers are outstanding when the receipt is cleared: the marking system's for 'late' and the
// register's for 'hanging'.
test('after the receipt is cleared nothing of it comes back, and the next sale does not wait', async () => {
  let answerLate = (_records: ChzValidationData[]) => {};
  const late = new Promise<ChzValidationData[]>((resolve) => {
    answerLate = resolve;
  });
  let isHanging = true;
  const { queue, add, seen } = setUp({
    startValidation: () => (isHanging ? silent : Promise.resolve({ status: 'SUCCESS' })),
    getMarksChecker: () => ({
      meta: MARKS_CHECKER_META.CHZ,
      checkMarks: (marks) => (marks[0] === 'late' ? late : Promise.resolve(marks.map(ok))),
    }),
  });
  add('late');
  add('hanging');
  await vi.advanceTimersByTimeAsync(500);
  // A copy, to be compared with the entries after the late answers have come in.
  const before = structuredClone([...seen]);
  const cleaned = queue.clean();
  answerLate([ok('late')]);
  // The cancellation has to queue behind the hanging call, so `clean` stops waiting for it after 3
  // s.
  await vi.advanceTimersByTimeAsync(3000);
  await cleaned;
  isHanging = false;
  add('next');
  // The hanging call holds the register's turn until its limit of 60 s, and 'next' is started
  // after that.
  await vi.advanceTimersByTimeAsync(70_000);
  expect([...seen].slice(0, 2)).toEqual(before);
  expect(seen.get('next')?.status).toBe('SUCCESS');
});

test('a pause holds for its view, also while the register drops another code', async () => {
  const { queue, add, calls, statuses } = setUp({
    startValidation: inProgress,
    checkValidation: async () => 'IN_PROGRESS',
  });
  add('a');
  await vi.advanceTimersByTimeAsync(100);
  // Pausing stops the steps in the register, not the marking system's check: 'b' gets its OK below
  // while its register status stays INITIAL.
  queue.pause();
  await queue.removeMark('a');
  add('b');
  await vi.advanceTimersByTimeAsync(5000);
  expect(calls).toEqual(['shift', 'cancel', 'shift']);
  // Index 1 is 'b', as the removed 'a' keeps its row in `seen`.
  expect(statuses()[1]).toBe('INITIAL OK');
  queue.resume();
  await vi.advanceTimersByTimeAsync(100);
  expect(statuses()[1]).toBe('IN_PROGRESS OK');
});

test('a price below the marking system’s minimum refuses the code, found by the code as scanned', async () => {
  // One less than the minimum of 10000, which the description shows as 100,00.
  const position: CheckedPosition = { assortment: { markType: 'NCP' }, price: 9999 };
  const { add, seen, events } = setUp({
    getProductByMark: (mark) => (mark === '\u001Dcode-tail' ? position : null),
    getMarksChecker: () => ({
      meta: MARKS_CHECKER_META.CHZ,
      checkMarks: async () => [{ ...ok('code'), productInfo: { minPrice: 10000n, quantity: null } }, ok('co')],
    }),
  });
  // The receipt is searched with the scanned code, the answer with a looser match: the record
  // 'code' has to win over the shorter 'co'. The receipt still hears of it under the scanned code.
  add('\u001Dcode-tail');
  await vi.advanceTimersByTimeAsync(100);
  expect(seen.get('\u001Dcode-tail')).toMatchObject({ status: 'SUCCESS', check: { status: 'INVALID', mark: 'code' } });
  expect(seen.get('\u001Dcode-tail')?.check.description).toContain('100,00');
  expect(events).toMatchObject([{ state: 'INVALID', can_sale: false, tracking_type: 'NCP' }]);
});

test('whatever order things happen in: codes that stay come to an end, and the register gets one call at a time', async () => {
  const code = fc.constantFrom('a', 'b', 'c', 'd', '0');
  // 'add' is listed three times to make it likelier than the other actions.
  const deed = fc.constantFrom('add', 'add', 'add', 'remove', 'clean', 'pause', 'resume');
  const turns = fc.array(fc.tuple(deed, code, fc.constantFrom(0, 10, 300, 4000)), { maxLength: 25 });
  const mood = fc.constantFrom('SUCCESS', 'IN_PROGRESS', 'FAILED', 'fail', 'silent', 'slow');
  const run = async (deeds: [string, string, number][], moods: fc.Stream<string>, lastMood: string) => {
    let isOver = false;
    let inRegister = 0;
    let most = 0;
    // Counts the calls that run at the same time. Starting, polling and cancelling all go through
    // here, so an overlap between different operations shows as well.
    const register = async () => {
      // While actions go on, each call draws its own mood. Afterwards the register keeps to one,
      // which may be a bad one such as 'silent'.
      const now = isOver ? lastMood : moods.next().value;
      most = Math.max(most, ++inRegister);
      // A silent call is given up at the earliest after ten seconds, and only then comes another.
      if (now === 'slow' || now === 'silent') await new Promise((resolve) => setTimeout(resolve, 9900));
      inRegister--;
      if (now === 'silent') return silent;
      if (now === 'fail') throw new Error('busy');
      return now === 'slow' ? 'SUCCESS' : now;
    };
    const { queue, add, seen } = setUp({
      startValidation: async () => ({ status: (await register()) as FiscalMarkStatus }),
      checkValidation: register,
      cancelMarkingCodeValidation: register,
    });
    // The codes that should still be on the receipt. `seen` also keeps removed ones, whose last
    // status may rightly be unfinished.
    const receipt = new Set<string>();
    const doings: Record<string, (mark: string) => unknown> = {
      add: (mark) => [receipt.add(mark), add(mark)],
      remove: (mark) => [receipt.delete(mark), queue.removeMark(mark)],
      clean: () => [receipt.clear(), queue.clean()],
      pause: () => queue.pause(),
      resume: () => queue.resume(),
    };
    for (const [what, mark, pause] of deeds) {
      doings[what]?.(mark);
      await vi.advanceTimersByTimeAsync(pause);
    }
    isOver = true;
    // The random actions may have ended in a pause, which would hold the codes forever.
    queue.resume();
    await vi.advanceTimersByTimeAsync(20 * 60_000);
    for (const mark of receipt) expect(['INITIAL', 'IN_PROGRESS']).not.toContain(seen.get(mark)?.status);
    expect(most).toBeLessThanOrEqual(1);
    // With all codes finished the cycle has ended too, and no sleep or time limit is left behind.
    expect(vi.getTimerCount()).toBe(0);
  };
  // The 30 seconds are real time for all 150 runs, while each run covers more than 20 minutes on
  // the fake clock.
  await fc.assert(fc.asyncProperty(turns, fc.infiniteStream(mood), mood, run), { numRuns: 150 });
}, 30_000);
