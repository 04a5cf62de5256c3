import { runInBackground } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { dbBusClient } from '#storage/page/client.ts';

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

/** Hands over what waited when the program ended, in the order of the scans. */
export async function takeLeftCodes(take: (code: string) => Promise<unknown>): Promise<void> {
  const left = await dbBusClient.all('SELECT id, code FROM waiting_code ORDER BY rowid', []);
  for (const { id, code } of left as { id: string; code: string }[]) {
    await take(code);
    await forget(id);
  }
}
