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

/**
 * Asks the cashier whether the money has moved, and the terminal again and again until the cashier answers: when the
 * terminal tells more, the question is withdrawn. A terminal that shows its last slip may print it each time: it is asked
 * once more after the answer. `later` is what the terminal says in the end; absent when neither can tell.
 */
export async function askBoth(
  before: Unknown,
  askTerminal: () => Promise<MoveAnswer>,
  askCashier: (withdrawn: AbortSignal) => Promise<boolean | undefined>,
): Promise<{ moved: boolean | undefined; later?: MoveAnswer }> {
  const ask = joined(askTerminal);
  const question = new AbortController();
  let isOpen = true;
  let news: MoveAnswer | undefined;

  async function watch() {
    for (await delay(PAUSE); isOpen; await delay(PAUSE)) {
      const now = await ask();
      if (!isOpen || !tellsMore(now, before)) continue;
      news = now;
      return question.abort();
    }
  }
  if (!before.lastSlip) runInBackground(watch(), 'Терминал не спрошен ещё раз');

  const moved = await askCashier(question.signal).finally(() => {
    isOpen = false;
  });
  if (news || moved === undefined) return { moved, later: news };
  // A terminal that only shows its slips can add no more to a yes than the right slip.
  const isSettled = moved && before.lastSlip !== undefined;
  return { moved, later: await (isSettled ? within(PAUSE, ask()).catch(() => before) : ask()) };
}
