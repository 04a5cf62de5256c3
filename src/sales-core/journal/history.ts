import type { CounterpartyRecord } from '#shared/domain/counterparty.ts';
import { getGtinWithSerial, isSamePiece } from '#shared/domain/marks/service.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { OperationKind } from '#shared/domain/shift-figures.ts';
import type { CoreDatabase } from './database.ts';
import { codeBeginning, historyQuery, isAboutOwed, isAboutRefused, numberedQuery } from './history-query.ts';
import { buyerIds, SHOWN_KINDS } from './operations.ts';
import type { Payment, Sale } from './sale.ts';
import { readSale, type StoredRow } from './stored-sale.ts';

/** One finished operation as a list shows it. */
export interface PastOperation {
  readonly id: string;
  readonly kind: OperationKind;
  readonly at: number;
  readonly cash: Kopecks;
  readonly noncash: Kopecks;
  /** Cash that was put in or taken out has neither number nor payment. */
  readonly name?: string;
  readonly payments: readonly Pick<Payment, 'way' | 'sum'>[];
  readonly cashierId?: string;
  readonly buyer?: string;
  readonly comment?: string;
  /** The first of so many products: as it was printed or, without a fiscal receipt, as the shop calls it. */
  readonly product?: string;
  readonly products: number;
  readonly isReturned: boolean;
  /** The notice of money that has still to be sent to the customer for this return. */
  readonly owedId: string | null;
  /** The notice of a card's money that this customer has paid twice or never got, and hasn't come for. */
  readonly leftId: string | null;
  /** How many gift cards have paid for it. */
  readonly giftCards: number;
  /** The service won't take the operation's document as it is. */
  readonly isRefused: boolean;
}

type Row = Omit<PastOperation, 'payments' | 'isReturned' | 'isRefused'> & {
  payments: string | null;
  isReturned: number;
  isRefused: number;
};

interface Move {
  readonly kind: OperationKind;
  readonly quantity: number;
}

const toPast = (row: Row): PastOperation => ({
  ...row,
  payments: JSON.parse(row.payments ?? '[]'),
  isReturned: row.isReturned === 1,
  isRefused: row.isRefused === 1,
});

const RETURNS = "kind = 'return' AND json_extract(obj, '$.body.document.saleSyncId')";

// The plus makes SQLite use the index of returns: a column's type would hide it.
const SHOWN = `id, kind, at, cash, noncash,
  json_extract(obj, '$.body.document.name') AS name,
  json_extract(obj, '$.payments') AS payments,
  coalesce(json_extract(obj, '$.body.document.cashierId'), json_extract(obj, '$.cashierId')) AS cashierId,
  (SELECT name FROM counterparty WHERE id IN (
    'M_' || json_extract(operation.obj, '$.body.document.counterpartyId') || '_Counterparty',
    'S_' || json_extract(operation.obj, '$.body.document.counterpartyId') || '_Counterparty')) AS buyer,
  coalesce(json_extract(obj, '$.comment'), nullif(json_extract(obj, '$.body.document.description'), '')) AS comment,
  coalesce(json_extract(obj, '$.receipts[0].record.positions[0].name'), (SELECT name FROM assortment WHERE id IN (
    'M_' || json_extract(operation.obj, '$.body.document.positions[0].id') || '_Product',
    'M_' || json_extract(operation.obj, '$.body.document.positions[0].id') || '_Variant',
    'M_' || json_extract(operation.obj, '$.body.document.positions[0].id') || '_Service',
    'M_' || json_extract(operation.obj, '$.body.document.positions[0].id') || '_Bundle'))) AS product,
  coalesce(json_array_length(obj, '$.body.document.positions'), 0) AS products,
  coalesce(json_array_length(obj, '$.body.document.giftCards'), 0) AS giftCards,
  EXISTS (SELECT 1 FROM operation AS back
    WHERE back.kind = 'return' AND json_extract(back.obj, '$.body.document.saleSyncId') = +operation.id) AS isReturned,
  (SELECT owed.id FROM json_each(operation.obj, '$.payments') AS part JOIN operation AS owed ON owed.id = part.value ->> 'id'
    WHERE owed.kind = 'notice' AND owed.state = 'open' AND owed.obj ->> 'kind' = 'owed-for-return') AS owedId,
  (SELECT owed.id FROM operation AS owed
    WHERE owed.state = 'open' AND owed.kind = 'notice' AND owed.obj -> 'isGone' IS NOT NULL
      AND iif(owed.obj ->> '$.request.direction' = 'take',
        operation.kind = 'sale' AND owed.obj ->> 'paidBy' = operation.obj ->> '$.body.document.name',
        operation.kind = 'return' AND owed.obj ->> 'at' = operation.at)) AS leftId,
  EXISTS (SELECT 1 FROM documents WHERE documents.id = operation.id AND is_refused) AS isRefused`;

/** The operations whose money is still owed. Their notices lead to the few shifts where to look. */
const IS_OWED = `kind IN ('sale', 'return') AND (owedId IS NOT NULL OR leftId IS NOT NULL)
  AND shift_id IN (SELECT shift_id FROM operation WHERE state = 'open' AND kind = 'notice')`;

const IS_REFUSED = "state = 'done' AND id IN (SELECT id FROM documents WHERE is_refused)";

/** The case of a code's letters is hard to read on a pack. Its first digits lead through the index. */
const WITH_CODE = `SELECT operation_rowid FROM operation_code
  WHERE code BETWEEN ? AND ? AND instr(lower(code), lower(?)) = 1`;

/** What the till's book tells of the past. */
export function createHistory(database: Pick<CoreDatabase, 'all'>) {
  const sales = async (where: string, ...params: (string | number)[]): Promise<Sale[]> => {
    const rows = (await database.all(`SELECT * FROM operation WHERE ${where}`, params)) as StoredRow[];
    return rows.flatMap((row) => readSale(row) ?? []);
  };

  /** How much was sold and came back by each of these codes here, one operation after another. */
  async function movesOf(codes: readonly string[]): Promise<Map<string, readonly Move[]>> {
    const rows = await database.all(
      `SELECT code, kind, sum((position.value ->> 'quantity') * 1.0 / json_array_length(position.value, '$.marks')) AS quantity
         FROM operation_code JOIN operation ON operation.rowid = operation_rowid,
           json_each(obj, '$.body.document.positions') AS position, json_each(position.value, '$.marks') AS mark
         WHERE code IN (SELECT value FROM json_each(?)) AND mark.value = code
         GROUP BY code, operation_rowid ORDER BY operation_rowid`,
      [JSON.stringify(codes)],
    );
    const moves = new Map<string, Move[]>();
    for (const { code, ...move } of rows as (Move & { code: string })[]) {
      moves.set(code, [...(moves.get(code) ?? []), move]);
    }
    return moves;
  }

  return {
    /** The newest operations first: those of a shift or, with a text, whatever it finds in all that is kept. */
    async find({ shiftId, text, limit }: { shiftId: string; text: string; limit: number }): Promise<PastOperation[]> {
      const select = async (where: string, ...params: string[]) => {
        const rows = await database.all(`SELECT ${SHOWN} FROM operation WHERE ${where}`, [...params, limit]);
        return (rows as Row[]).map(toPast);
      };
      if (!text.trim()) {
        return select(`shift_id = ? AND state = 'done' AND kind IN (${SHOWN_KINDS}) ORDER BY at DESC LIMIT ?`, shiftId);
      }
      if (isAboutOwed(text)) return select(`${IS_OWED} ORDER BY rowid DESC LIMIT ?`);
      if (isAboutRefused(text)) return select(`${IS_REFUSED} ORDER BY rowid DESC LIMIT ?`);
      const found = 'SELECT rowid FROM operation_fts_idx WHERE operation_fts_idx MATCH ?';
      const newest = (rowids: string) => `rowid IN (${rowids} ORDER BY rowid DESC LIMIT ?) ORDER BY rowid DESC`;
      const numbered = numberedQuery(text);
      const named = numbered ? await select(newest(found), numbered) : [];
      if (named.length > 0) return named;
      const query = historyQuery(text);
      if (!query) return [];
      const code = codeBeginning(text);
      if (!code) return select(newest(found), query);
      return select(newest(`${found} UNION ${WITH_CODE}`), query, code.slice(0, 14), `${code.slice(0, 14)}~`, code);
    },

    /** The operation of this id as the list shows it. */
    async pastOperation(id: string): Promise<PastOperation | undefined> {
      const rows = await database.all(`SELECT ${SHOWN} FROM operation WHERE id = ?`, [id]);
      return (rows as Row[]).map(toPast)[0];
    },

    /** The record of the buyer whom a document names. */
    async buyer(uuid: string): Promise<CounterpartyRecord | undefined> {
      const sql = 'SELECT obj FROM counterparty WHERE id IN (?, ?)';
      const [row] = (await database.all(sql, buyerIds(uuid))) as { obj: string }[];
      return row && JSON.parse(row.obj);
    },

    /**
     * One of these codes by which as much has come back as was sold. A weight comes back part by part, and in an outage one
     * piece may be charged twice.
     */
    async takenBack(codes: readonly string[]): Promise<string | undefined> {
      const moves = await movesOf(codes);
      // What another register has sold may have come back here before.
      const left = (all: readonly Move[]) =>
        all.reduce((sum, { kind, quantity }) => Math.max(0, sum + (kind === 'sale' ? quantity : -quantity)), 0);
      return codes.find((code) => moves.has(code) && Math.round(left(moves.get(code)!) * 1000) === 0);
    },
    /** One of these codes whose piece was sold and hasn't come back since. */
    async stillSold(codes: readonly string[]): Promise<string | undefined> {
      const moves = await movesOf(codes);
      return codes.find((code) => moves.get(code)?.at(-1)?.kind === 'sale');
    },

    /** The codes by which the piece with this code was sold or came back here, the last one first. */
    async codesOfPiece(code: string): Promise<readonly string[]> {
      const beginning = getGtinWithSerial(code);
      if (!beginning) return [];
      const rows = (await database.all(
        'SELECT code FROM operation_code WHERE code BETWEEN ? AND ? ORDER BY operation_rowid DESC',
        [beginning, `${beginning}~`],
      )) as { code: string }[];
      return rows.map((row) => row.code).filter((other) => isSamePiece(other, code));
    },

    /** The sales of these codes, the newest first. */
    salesOfCodes: (codes: readonly string[]): Promise<Sale[]> =>
      sales(
        `kind = 'sale' AND rowid IN (
          SELECT operation_rowid FROM operation_code WHERE code IN (SELECT value FROM json_each(?))) ORDER BY at DESC`,
        JSON.stringify(codes),
      ),

    /** What this buyer has repaid since a sale, and got back of that for other sales on credit, the oldest first. */
    repaymentsAfter: ({ id, at, body }: Sale): Promise<Sale[]> =>
      sales(
        `at > ? AND obj ->> '$.body.document.counterpartyId' = ? AND (kind = 'debt' AND state = 'done'
          OR kind = 'return' AND (SELECT sold.id <> ? AND sold.obj ->> '$.body.document.debt' > 0
            FROM operation AS sold WHERE sold.id = operation.obj ->> '$.body.document.saleSyncId')) ORDER BY at`,
        ...[at, body.document.counterpartyId ?? '', id],
      ),

    /** A sale with the returns that name it, also one that is under way. */
    async saleWithReturns(id: string): Promise<{ sale: Sale; returns: readonly Sale[] } | undefined> {
      const [[sale], returns] = await Promise.all([
        sales("id = ? AND state = 'done'", id),
        sales(`${RETURNS} = ?`, id),
      ]);
      return sale && { sale, returns };
    },
  };
}
