import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { joined } from '#shared/utils/turns.ts';
import { within } from '#shared/utils/within.ts';
import { isSameSlip } from './find-slip.ts';

type Unknown = Extract<MoveAnswer, { kind: 'unknown' }>;

const PAUSE = 2000;

/** The terminal knows by now what became of the money, or shows another slip than `before`. */
export const tellsMore = (now: MoveAnswer, before: Unknown): boolean =>
  now.kind !== 'unknown' ||
  (now.lastSlip !== undefined && !isSameSlip(now.lastSlip.receiptData, before.lastSlip?.receiptData));

/** Asks the cashier, and a device again and again until the cashier answers: what `look` finds withdraws the question. */
export async function askUntilKnown<Known>(
  look: () => Promise<Known | undefined>,
  askCashier: (withdrawn: AbortSignal) => Promise<boolean | undefined>,
): Promise<{ answer: boolean | undefined; known?: Known }> {
  const question = new AbortController();
  let isOpen = true;
  let known: Known | undefined;

  async function watch() {
    for (await delay(PAUSE); isOpen; await delay(PAUSE)) {
      const found = await look();
      if (!isOpen || found === undefined) continue;
      known = found;
      return question.abort();
    }
  }
  runInBackground(watch(), 'Устройство не спрошено ещё раз');

  const answer = await askCashier(question.signal).finally(() => {
    isOpen = false;
  });
  return { answer, known };
}

/**
 * Asks the cashier whether the money has moved, and a silent terminal, too. One that shows its last slip may print it each
 * time: it is asked once more after the answer. `later` is what the terminal says in the end; absent when neither can tell.
 */
export async function askBoth(
  before: Unknown,
  askTerminal: () => Promise<MoveAnswer>,
  askCashier: (withdrawn?: AbortSignal) => Promise<boolean | undefined>,
): Promise<{ moved: boolean | undefined; later?: MoveAnswer }> {
  const ask = joined(askTerminal);
  const look = async () => {
    const now = await ask();
    return tellsMore(now, before) ? now : undefined;
  };
  const { answer: moved, known: news } = before.lastSlip
    ? { answer: await askCashier() }
    : await askUntilKnown(look, askCashier);
  if (news || moved === undefined) return { moved, later: news };
  // A terminal that only shows its slips can add no more to a yes than the right slip.
  const isSettled = moved && before.lastSlip !== undefined;
  return { moved, later: await (isSettled ? within(PAUSE, ask()).catch(() => before) : ask()) };
}
