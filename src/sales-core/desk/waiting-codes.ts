import { runInBackground } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { dbBusClient } from '#storage/page/client.ts';
import type { CoreDatabase } from '../journal/database.ts';

export const RECEIPT_CODES = 'SELECT code FROM waiting_code WHERE is_of_receipt ORDER BY rowid';
export const FORGET_RECEIPT_CODES = { sql: 'DELETE FROM waiting_code WHERE is_of_receipt', params: [] };

const forget = (id: string) => dbBusClient.run('DELETE FROM waiting_code WHERE id = ?', [id]);

/** Does what a code waits for while another customer pays; until then it lies on the disk. */
export async function whileWaiting<Answer>(code: string, work: () => Promise<Answer>): Promise<Answer> {
  const id = appRandomUUID();
  const written = dbBusClient.run('INSERT INTO waiting_code (id, code) VALUES (?, ?)', [id, code]);
  runInBackground(written, 'Товар для следующего чека не записан');
  try {
    return await work();
  } finally {
    written.then(
      () => runInBackground(forget(id), 'Товар остался записан для следующего чека'),
      () => {},
    );
  }
}

/** Keeps what the open receipt lacks while a window is open: all that there is of it now. */
export function createReceiptCodes(database: Pick<CoreDatabase, 'batch'> = dbBusClient) {
  let kept = '[]';
  return (codes: readonly string[]) => {
    const now = JSON.stringify(codes);
    if (now === kept) return;
    kept = now;
    const insert = `INSERT INTO waiting_code (id, code, is_of_receipt)
      SELECT hex(randomblob(16)), value, 1 FROM json_each(?) ORDER BY key`;
    const written = database.batch([FORGET_RECEIPT_CODES, { sql: insert, params: [now] }]);
    runInBackground(written, 'Товар, который ждёт окна, не записан');
  };
}

/**
 * Hands over what waited when the program ended, in the order of the scans. `isOfReceipt`: for a window, over a receipt that
 * had no goods yet; those of others wait with them.
 */
export async function takeLeftCodes(take: (code: string, isOfReceipt: boolean) => Promise<unknown>): Promise<void> {
  const left = await dbBusClient.all(
    'SELECT id, code, is_of_receipt AS isOfReceipt FROM waiting_code ORDER BY rowid',
    [],
  );
  for (const { id, code, isOfReceipt } of left as { id: string; code: string; isOfReceipt: number }[]) {
    await take(code, isOfReceipt === 1);
    await forget(id);
  }
}
