import { createTotalsReader } from '#payments/terminals/read-totals.ts';
import type { DoubtedMove, KeptNotice } from '../../journal/notices.ts';

export type ComparedMove = DoubtedMove & KeptNotice & { readonly totals: NonNullable<DoubtedMove['totals']> };

export const isCompared = (notice: KeptNotice): notice is ComparedMove =>
  notice.kind === 'doubted' && notice.totals !== undefined;

/** More operations than that nobody doubts in one shift. */
const MOST = 10;

/** The totals don't hold an operation of which the cashier has told only after the comparison before. */
const needsPerson = (moves: readonly ComparedMove[]): boolean =>
  moves.length > MOST ||
  moves.some(({ request, at, isRecorded, totals: { since = 0 } }) => !isRecorded && (request.askedAt ?? at) < since);

/** What the terminal has moved beside our sums if this answer of the cashier was wrong. */
function errorOf({ request: { direction, sum }, isBelieved }: DoubtedMove): { taken: number; back: number } {
  if (direction === 'take') return { taken: isBelieved ? -sum : sum, back: 0 };
  if (!isBelieved) return { taken: 0, back: sum };
  // Where a payment was cancelled, our sums hold neither.
  return direction === 'undo' ? { taken: sum, back: 0 } : { taken: 0, back: -sum };
}

/** Two attempts for one receipt: which of them has moved the money changes nothing. */
const keyOf = ({ request, isBelieved, receiptId, draft, goods, name }: DoubtedMove) =>
  JSON.stringify([request.direction, request.sum, isBelieved, receiptId ?? draft ?? goods ?? name]);

/** The customer has paid once, whichever of the two attempts it was. */
const isOneCustomer = (wrong: readonly DoubtedMove[]) =>
  wrong.some(({ isBelieved, receipt }) => isBelieved && receipt && wrong.some(({ paidBy }) => paidBy === receipt));

/** What may have been told wrong, from nothing to all of it. */
function choicesOf(moves: readonly ComparedMove[]): readonly (readonly ComparedMove[])[] {
  const choices: ComparedMove[][] = [[]];
  for (const move of moves) choices.push(...choices.map((some) => [...some, move]));
  return choices.filter((wrong) => !isOneCustomer(wrong));
}

const errorsOf = (wrong: readonly ComparedMove[]) => {
  const errors = wrong.map(errorOf);
  const sum = (side: 'taken' | 'back') => errors.reduce((total, error) => total + error[side], 0);
  return { taken: sum('taken'), back: sum('back') };
};

/** About which operations the cashier may have been wrong though the totals are ours: one error hides the other. */
export function findHidden(moves: readonly ComparedMove[]): readonly ComparedMove[] {
  if (needsPerson(moves)) return moves;
  const hiding = choicesOf(moves).filter((wrong) => {
    const { taken, back } = errorsOf(wrong);
    return taken === back;
  });
  return moves.filter((move) => hiding.some((wrong) => wrong.includes(move)));
}

/** What may have been told wrong, as the slip of the terminal's totals has it; nothing where a person has to compare. */
function explain(moves: readonly ComparedMove[]): readonly (readonly ComparedMove[])[] {
  const { slip, ours, back = 0, cancelled: known = 0, isShared } = moves[0]!.totals;
  if (!slip || isShared || needsPerson(moves)) return [];
  const read = createTotalsReader(slip);
  const explained = choicesOf(moves).map((wrong) => {
    const errors = errorsOf(wrong);
    const totals = { taken: ours + back + errors.taken, back: back + errors.back };
    // A payment that was cancelled stands on both sides of some slips, and on none of others.
    const cancelled = moves
      .filter((move) => move.request.direction === 'undo' && move.isBelieved && !wrong.includes(move))
      .reduce((sum, { request }) => sum + request.sum, known);
    const told = [read(totals), read({ taken: totals.taken + cancelled, back: totals.back + cancelled })];
    return { wrong, told: told.includes('all') ? 'all' : told.includes(true) };
  });
  // Beside that one sum of the slip is only like another by chance.
  const isAllTold = explained.some(({ told }) => told === 'all');
  return explained.filter(({ told }) => (isAllTold ? told === 'all' : told)).map(({ wrong }) => wrong);
}

/** Of which operations the cashier has told the wrong: the one choice that explains the slip of the terminal's totals. */
export function findWrongAnswers(moves: readonly ComparedMove[]): readonly ComparedMove[] | undefined {
  const { elsewhere = 0 } = moves[0]!.totals;
  const explaining = explain(moves);
  const kinds = new Set(explaining.map((wrong) => wrong.map(keyOf).toSorted().join()));
  const wrong = explaining.at(-1);
  // What was recorded as paid at another terminal may have gone through here: then nobody gets it back.
  return kinds.size === 1 && (wrong!.length === 0 || elsewhere === 0) ? wrong : undefined;
}

/** Whether the slip shows already that the totals aren't ours, though not by which operation. */
export function isOtherSum(moves: readonly ComparedMove[]): boolean {
  const explaining = explain(moves);
  return explaining.length > 0 && explaining.every((wrong) => wrong.length > 0);
}
