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
  const moment = now();
  // A last attempt in the future comes from a clock that was wrong then.
  const rows = (await database.all(
    `SELECT id, type, obj FROM documents
      WHERE last_attempt + sendDelay(attempts) <= ? OR last_attempt > ? ORDER BY rowid`,
    [moment, moment],
  )) as DocumentRow[];
  const putOff = (id: string) =>
    database.run('UPDATE documents SET attempts = attempts + 1, last_attempt = ? WHERE id = ?', [now(), id]);
  const rejected: string[] = [];
  let silent: string | undefined;
  for (const { id, type, obj } of rows) {
    const body = readBody(obj);
    const delivery = body === undefined ? 'rejected' : await send({ id, type, body });
    if (delivery === 'unknown') {
      // Nobody answers: that says nothing of the documents, and the next round begins with them again.
      if (silent) break;
      silent = id;
      continue;
    }
    // The service does answer: it was this one that it has no word for.
    if (silent) await putOff(silent);
    silent = undefined;
    if (delivery === 'taken') {
      await database.run('DELETE FROM documents WHERE id = ?', [id]);
      continue;
    }
    await putOff(id);
    // The next round begins behind it.
    if (delivery === 'failed') break;
    logger.error('Сервис не принял документ', { type, id });
    rejected.push(id);
  }
  return rejected;
}

function readBody(obj: string): unknown {
  try {
    return JSON.parse(obj);
  } catch (failure) {
    logger.error('Документ для сервиса не читается', failure);
    return undefined;
  }
}
