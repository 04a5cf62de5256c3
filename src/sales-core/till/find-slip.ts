import { fromKopecks, type Kopecks } from '#shared/domain/money.ts';
import type { Journal } from '../journal/journal.ts';
import type { DoubtedMove } from '../journal/notices.ts';

/** How far back we look, in sales and returns by card. */
const REACH = 100;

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

export type KnownSlips = Pick<Journal, 'recentCardSales' | 'recentDoubts'>;

/**
 * The moment of the operation, `except` one sale, whose slip a terminal shows once more, or beside whose question it was shown
 * before; nothing when we don't know the slip yet.
 */
export async function findSlip(journal: KnownSlips, slip: string, except?: string): Promise<number | undefined> {
  const sales = await journal.recentCardSales(REACH);
  const isHere = ({ id, payments }: (typeof sales)[number]) =>
    id !== except &&
    payments.some(({ state }) => state.kind === 'moved' && isCopyOf(slip, state.slip?.receiptData ?? ''));
  const isSeen = ({ slipThen, slip: late }: DoubtedMove) =>
    // What has come late may have been counted for that sale.
    [slipThen, except === undefined && late?.receiptData].some(
      (seen) => seen && (isSameSlip(slip, seen) || isCopyOf(slip, seen)),
    );
  return (sales.find(isHere) ?? (await journal.recentDoubts()).find(isSeen))?.at;
}
