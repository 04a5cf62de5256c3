import type { Journal } from '../journal/journal.ts';

/** How far back we look, in sales and returns by card. */
const REACH = 100;

/** A copy may have a heading of its own, but each line of the first print stands in it. */
const isCopyOf = (slip: string, known: string) =>
  known.trim() !== '' && known.split('\n').every((line) => slip.includes(line.trim()));

/** A copy may bear the date and the time of its own print. */
const undated = (slip: string) => slip.replace(/\d?\d(:\d\d)+|\d\d([./-])\d\d\2\d\d(\d\d)?/g, '');

/** Whether a terminal that shows its last slip has printed no other one since. */
export const isSameSlip = (one = '', other = '') => undated(one) === undated(other);

/** The moment of the operation, `except` one, whose slip a terminal shows once more; nothing when we don't know the slip yet. */
export async function findSlip(
  journal: Pick<Journal, 'recentCardSales'>,
  slip: string,
  except?: string,
): Promise<number | undefined> {
  const sales = await journal.recentCardSales(REACH);
  const isHere = ({ id, payments }: (typeof sales)[number]) =>
    id !== except &&
    payments.some(({ state }) => state.kind === 'moved' && isCopyOf(slip, state.slip?.receiptData ?? ''));
  return sales.find(isHere)?.at;
}
