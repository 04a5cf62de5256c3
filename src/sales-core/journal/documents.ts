import { ServicePath } from '#api/contract.ts';
import { logger } from '#shared/logger/logger.ts';
import { COUNTED_DEBT, UNCLEAR_DEBT } from '#storage/unsent-changes.ts';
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
 * The numbers of its receipt may still come: the document waits for `releaseDocument`, and for no longer than one that was
 * sent in vain so often.
 */
export const holdDocument = (id: string): Statement => ({
  sql: 'UPDATE documents SET attempts = 3, last_attempt = ? WHERE id = ?',
  params: [Date.now(), id],
});

export const releaseDocument = ({ id, body }: ServiceDocument): Statement => ({
  sql: 'UPDATE documents SET obj = ?, attempts = 0, last_attempt = 0 WHERE id = ?',
  params: [JSON.stringify(body), id],
});

async function readSums(database: CoreDatabase, query: string): Promise<Record<string, number>> {
  const rows = (await database.all(query, [])) as { name: string; sum: number }[];
  return Object.fromEntries(rows.map(({ name, sum }) => [name, sum]));
}

/**
 * What gift cards have paid here, in kopecks by their numbers, as long as the service hasn't heard of it. The plus makes
 * SQLite use the index of such documents: by their type it would read all of them.
 */
export const readSpentCards = (database: CoreDatabase) =>
  readSums(
    database,
    `SELECT card.value ->> '$.name' AS name, sum(card.value ->> '$.sum') AS sum
       FROM documents, json_each(iif(json_valid(obj), obj, '{}'), '$.giftCards') AS card
      WHERE +documents.type = '${ServicePath.sale}' AND instr(obj, '"giftCards":[{') > 0 GROUP BY 1`,
  );

/** The points that buyers have spent here, by the buyers' ids, as long as the service hasn't heard of it. */
export const readSpentPoints = (database: CoreDatabase) =>
  readSums(
    database,
    `SELECT obj ->> '$.counterpartyId' AS name, sum(obj ->> '$.bonus.spent') AS sum FROM documents
      WHERE +type = '${ServicePath.sale}' AND instr(obj, '"spent":') > 0 AND instr(obj, '"spent":0}') = 0
        AND json_valid(obj) GROUP BY 1`,
  );

const readDebts = (database: CoreDatabase, debt: string) =>
  readSums(database, `SELECT uuid AS name, sum(${debt}) AS sum FROM unsent_change WHERE debt != 0 GROUP BY 1`);

/** What the documents on their way add to the debts of buyers, or take off, by their ids; `COUNTED_DEBT` says which. */
export const readUnsentDebts = (database: CoreDatabase) => readDebts(database, COUNTED_DEBT);
export const readUnclearDebts = (database: CoreDatabase) => readDebts(database, UNCLEAR_DEBT);

/**
 * `rejected`: the service has read the document and won't take it as it is; a person has to look at it. `unknown`: the
 * service hasn't answered, or has stumbled over this document or altogether. `busy`: it takes no documents for now.
 */
export type Delivery = 'taken' | 'rejected' | 'unknown' | 'busy';

export interface Recipient {
  send(document: ServiceDocument): Promise<Delivery>;
  /** Whether the service answers at all. */
  isThere(): Promise<boolean>;
  /** Whether later documents still wait for this one, which the service is silent about. */
  keepsPlace(id: string): boolean;
  /** Whether this document is left out for now: it was sent in vain so often. */
  rests(id: string): boolean;
}

/** Documents that are read at a time: whatever waits, the next customer doesn't. */
const PORTION = 20;

interface DocumentRow {
  readonly rowid: number;
  readonly id: string;
  readonly type: string;
  readonly obj: string;
}

/**
 * A buyer's debt follows the buyer: of one whom the service doesn't know it would keep no debt. A repayment follows the
 * goods that it pays for: the service might strike off no more than it knows of, and the buyer would owe them again.
 */
async function comesTooEarly(database: CoreDatabase, { rowid, id, type }: DocumentRow): Promise<boolean> {
  const unknown = await database.all(
    `SELECT 1 FROM unsent_change JOIN documents AS buyer ON buyer.id = uuid WHERE document_id = ? AND debt != 0`,
    [id],
  );
  if (unknown.length > 0) return true;
  if (type !== ServicePath.debtRepayment) return false;
  const bought = await database.all(
    `SELECT 1 FROM unsent_change AS paid JOIN unsent_change AS bought USING (uuid)
        JOIN documents ON documents.id = bought.document_id
      WHERE paid.document_id = ? AND bought.debt > 0 AND documents.rowid < ? LIMIT 1`,
    [id, rowid],
  );
  return bought.length > 0;
}

export type RefusedDocument = {
  readonly id: string;
  readonly type: string;
  /** The name of the receipt, or of the new buyer. */
  readonly name: string | null;
};

/** The documents that the service won't take as they are, the oldest first. */
export const readRefused = (database: Pick<CoreDatabase, 'all'>) =>
  database.all(
    "SELECT id, type, iif(json_valid(obj), obj ->> '$.name', NULL) AS name FROM documents WHERE is_refused ORDER BY rowid",
    [],
  ) as Promise<RefusedDocument[]>;

/** The documents that are due, the oldest first. */
async function* dueDocuments(database: CoreDatabase, moment: number): AsyncGenerator<DocumentRow> {
  for (let rows: DocumentRow[] = [], last = 0; ; last = rows.at(-1)!.rowid) {
    // A last attempt in the future comes from a clock that was wrong then.
    rows = (await database.all(
      `SELECT rowid, id, type, obj FROM documents
        WHERE rowid > ? AND (last_attempt + sendDelay(attempts) <= ? OR last_attempt > ?) ORDER BY rowid LIMIT ?`,
      [last, moment, moment, PORTION],
    )) as DocumentRow[];
    yield* rows;
    if (rows.length < PORTION) return;
  }
}

/**
 * Sends the documents that are due, the oldest first, each again with its own id until the service has confirmed it: what
 * belongs to a shift arrives after its opening and before its closing. Answers whether the service refuses any. Refused
 * ones stay and wait longer each time; they hold up nothing but the repayment of their goods, and the debts of a new buyer.
 */
export async function sendDocuments(
  database: CoreDatabase,
  { send, isThere, keepsPlace, rests }: Recipient,
): Promise<boolean> {
  let hasRefused = false;
  const deliver = async ({ id, type, obj }: DocumentRow): Promise<Delivery> => {
    const body = readBody(obj);
    if (body === undefined) return 'rejected';
    const keepDoubt = (isDoubted: boolean) =>
      database.run('UPDATE documents SET is_doubted = ? WHERE id = ?', [Number(isDoubted), id]);
    // Until the service answers, and longer if its answer is lost, nobody knows whether it has the document.
    await keepDoubt(true);
    const delivery = await send({ id, type, body });
    if (delivery === 'rejected' || delivery === 'busy') await keepDoubt(false);
    return delivery;
  };
  async function settle({ id }: DocumentRow, delivery: Delivery) {
    if (delivery === 'taken') return database.run('DELETE FROM documents WHERE id = ?', [id]);
    const isRefused = delivery === 'rejected';
    await database.run(
      `UPDATE documents SET attempts = attempts + 1, last_attempt = ?, is_refused = max(is_refused, ?) WHERE id = ?`,
      [Date.now(), Number(isRefused), id],
    );
    hasRefused ||= isRefused;
  }
  const passed: DocumentRow[] = [];
  let isTaking = false;
  for await (const row of dueDocuments(database, Date.now())) {
    if (await comesTooEarly(database, row)) continue;
    if (!isTaking && rests(row.id)) {
      passed.push(row);
      continue;
    }
    let delivery = await deliver(row);
    if (delivery === 'unknown') {
      // A service that can't be reached says nothing of the document: the next round begins with it again.
      if (!(await isThere())) return hasRefused;
      // The service has just come back, or its answer alone was lost.
      delivery = await deliver(row);
    }
    if (delivery === 'busy') return hasRefused;
    if (delivery === 'unknown') {
      if (keepsPlace(row.id)) return hasRefused;
      passed.push(row);
      continue;
    }
    await settle(row, delivery);
    isTaking ||= delivery === 'taken';
    // The service takes other documents: so it has no word for these, or has just found it again.
    for (const one of passed.splice(0)) {
      const late = await deliver(one);
      if (late === 'busy') return hasRefused;
      await settle(one, late);
    }
  }
  return hasRefused;
}

function readBody(obj: string): unknown {
  try {
    return JSON.parse(obj);
  } catch (failure) {
    logger.error('Документ для сервиса не читается', failure);
    return undefined;
  }
}
