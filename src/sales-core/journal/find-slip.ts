import type { CoreDatabase } from './journal.ts';

/** How far back we look, in payments by card. */
const REACH = 100;

/** A copy may have a heading of its own, but each line of the first print stands in it. */
const isCopyOf = (slip: string, known: string) =>
  known.trim() !== '' && known.split('\n').every((line) => slip.includes(line.trim()));

/** The moment of the operation whose slip a terminal shows once more; nothing when we don't know the slip yet. */
export async function findSlip(database: CoreDatabase, slip: string): Promise<number | undefined> {
  const rows = (await database.all(
    `SELECT at, json_extract(part.value, '$.state.slip.receiptData') AS known
      FROM operation, json_each(operation.obj, '$.payments') AS part
      WHERE noncash != 0 AND known IS NOT NULL ORDER BY at DESC LIMIT ?`,
    [REACH],
  )) as { at: number; known: string }[];
  return rows.find(({ known }) => isCopyOf(slip, known))?.at;
}
