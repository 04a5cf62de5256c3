import type { Journal } from '../journal/journal.ts';

/** How far back we look, in sales and returns by card. */
const REACH = 100;

/** A copy may have a heading of its own, but each line of the first print stands in it. */
const isCopyOf = (slip: string, known: string) =>
  known.trim() !== '' && known.split('\n').every((line) => slip.includes(line.trim()));

/** The moment of the operation whose slip a terminal shows once more; nothing when we don't know the slip yet. */
export async function findSlip(journal: Pick<Journal, 'recentCardSales'>, slip: string): Promise<number | undefined> {
  const sales = await journal.recentCardSales(REACH);
  const isHere = ({ payments }: (typeof sales)[number]) =>
    payments.some(({ state }) => state.kind === 'moved' && isCopyOf(slip, state.slip?.receiptData ?? ''));
  return sales.find(isHere)?.at;
}
