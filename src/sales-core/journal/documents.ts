import { logger } from '#shared/logger/logger.ts';
import type { CoreDatabase, Statement } from './database.ts';

/** A document on its way to the service; its id makes a second arrival harmless. */
export interface ServiceDocument {
  readonly id: string;
  readonly type: string;
  readonly body: unknown;
}

export function insertDocument({ id, type, body }: ServiceDocument): Statement {
  return {
    sql: 'INSERT OR IGNORE INTO documents (id, type, obj, attempts, last_attempt) VALUES (?, ?, ?, 0, 0)',
    params: [id, type, JSON.stringify(body)],
  };
}
/**
 * `rejected`: the service has read the document and won't take it as it is; a person has to look at it. `failed`: it has
 * stumbled, over this document or altogether.
 */
export type Delivery = 'taken' | 'rejected' | 'failed' | 'unknown';

interface DocumentRow {
  readonly id: string;
  readonly type: string;
  readonly obj: string;
}

/**
 * Sends what is due, oldest first, each again with its own id until the service has confirmed it.
 * Answers the ids that the service refuses; they stay, and wait longer each time.
 */
export async function sendDocuments(
  database: CoreDatabase,
  send: (document: { id: string; type: string; body: unknown }) => Promise<Delivery>,
  now: () => number = Date.now,
): Promise<string[]> {
  const rows = (await database.all(
    'SELECT id, type, obj FROM documents WHERE last_attempt + sendDelay(attempts) <= ? ORDER BY rowid',
    [now()],
  )) as DocumentRow[];
  const rejected: string[] = [];
  for (const { id, type, obj } of rows) {
    const delivery = await send({ id, type, body: JSON.parse(obj) });
    if (delivery === 'taken') {
      await database.run('DELETE FROM documents WHERE id = ?', [id]);
      continue;
    }
    // A silent service says nothing of the document: the next round begins with it again.
    if (delivery === 'unknown') break;
    await database.run('UPDATE documents SET attempts = attempts + 1, last_attempt = ? WHERE id = ?', [now(), id]);
    // The next round begins behind it.
    if (delivery === 'failed') break;
    logger.error('Сервис не принял документ', { type, id });
    rejected.push(id);
  }
  return rejected;
}
