import { fromKopecks, type Kopecks } from '#shared/domain/money.ts';
import type { Journal } from '../../journal/journal.ts';
import type { DoubtedMove } from '../../journal/notices.ts';

/** How many sales and returns by card we look back. */
export const REACH = 100;

/** A copy may have a heading of its own, but each line of the first print stands in it. */
const isCopyOf = (slip: string, known: string) =>
  known.trim() !== '' && known.split('\n').every((line) => slip.includes(line.trim()));

/** A copy may bear the date and the time of its own print. */
const undated = (slip: string) => slip.replace(/\d?\d(:\d\d)+|\d\d([./-])\d\d\2\d\d(\d\d)?/g, '');

/** Whether a terminal that shows its last slip has printed no other one since. */
export const isSameSlip = (one = '', other = '') => undated(one) === undated(other);

/** Whether the slip names this sum, however the terminal writes it: "1179.00" or "1 179,00". */
export function isOnSlip(sum: Kopecks, slip: string): boolean {
  const [units, rest] = fromKopecks(sum).toFixed(2).split('.');
  return new RegExp(`(?<!\\d)${units}[.,]${rest}(?!\\d)`).test(slip.replace(/(?<=\d)\s(?=\d{3}[.,])/g, ''));
}

export type KnownSlips = Pick<Journal, 'recentCardPayments' | 'recentDoubts'>;

const findSold = async (journal: KnownSlips, slip: string, except?: string) =>
  (await journal.recentCardPayments(REACH)).find(
    ({ id, payments }) =>
      id !== except &&
      payments.some(({ state }) => state.kind === 'moved' && isCopyOf(slip, state.slip?.receiptData ?? '')),
  );

/** Whether the cashier has probably said no beside the operation's own slip: it names the sum, and was new to us. */
export async function isOverlooked(journal: KnownSlips, { request, slipThen }: DoubtedMove): Promise<boolean> {
  // Money that was to go back for a sale that went on the cashier has seen twice: the totals tell.
  if (!slipThen || request.direction === 'undo' || !isOnSlip(request.sum, slipThen)) return false;
  if (await findSold(journal, slipThen)) return false;
  const seen = (await journal.recentDoubts()).find((move) => move.slipThen && isSameSlip(slipThen, move.slipThen));
  return seen?.request.id === request.id;
}

/**
 * When the operation took place whose slip the terminal shows once more, or beside whose question that slip was shown
 * before; nothing when we don't know the slip yet. `except`: a sale that doesn't count.
 */
export async function findSlip(journal: KnownSlips, slip: string, except?: string): Promise<number | undefined> {
  const isSeen = ({ slipThen, slip: late }: DoubtedMove) =>
    // A slip that has come late may have been counted for that very sale.
    [slipThen, except === undefined && late?.receiptData].some(
      (seen) => seen && (isSameSlip(slip, seen) || isCopyOf(slip, seen)),
    );
  return ((await findSold(journal, slip, except)) ?? (await journal.recentDoubts()).find(isSeen))?.at;
}

/**
 * Whether the terminal's last slip tells anything of an operation: it names the sum, or is older, as an operation that has
 * come to nothing leaves it. Another account or the terminal's own menu may have printed a slip over it.
 */
export async function tellsOf(journal: KnownSlips, slip: string, sum: Kopecks, at: number): Promise<boolean> {
  const slipAt = await findSlip(journal, slip);
  return slipAt === undefined ? isOnSlip(sum, slip) : slipAt <= at;
}
