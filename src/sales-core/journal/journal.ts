import type { Kopecks } from '#shared/domain/money.ts';
import type { SqlValue } from '#storage/contract.ts';
import type { Sale } from '../till/sale.ts';

export interface Statement {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

/** The account's database, as the core needs it. */
export interface CoreDatabase {
  all(sql: string, params: readonly SqlValue[]): Promise<unknown[]>;
  run(sql: string, params: readonly SqlValue[]): Promise<unknown>;
  /** All statements or none. */
  batch(statements: readonly Statement[]): Promise<unknown>;
}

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

/** Everything that moves money at the till stands in one table: the drawer and the shift's figures are sums over it. */
export interface Operation {
  readonly id: string;
  readonly shiftId: string;
  /** `qr-code`: one that a customer may be paying; it is gone once its sale has begun. */
  readonly kind: 'qr-code' | 'sale' | 'return' | 'cash-in' | 'cash-out' | 'debt' | 'deposit' | 'deposit-return';
  readonly state: 'open' | 'done';
  readonly at: number;
  /** What the drawer gained; negative for what left it. */
  readonly cash: Kopecks;
  readonly noncash: Kopecks;
  readonly obj: unknown;
}

export function saveOperation(operation: Operation): Statement {
  const { id, shiftId, kind, state, at, cash, noncash, obj } = operation;
  return {
    sql: `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, obj) VALUES (?, ?, ?, ?, ?, ?, ?, ?)
      ON CONFLICT (id) DO UPDATE SET state = excluded.state, cash = excluded.cash, noncash = excluded.noncash,
        obj = excluded.obj`,
    params: [id, shiftId, kind, state, at, cash, noncash, JSON.stringify(obj)],
  };
}

export const forgetCode = (id: string): Statement => ({
  sql: "DELETE FROM operation WHERE id = ? AND kind = 'qr-code'",
  params: [id],
});

/** Other codes of a receipt that is sold now: whoever pays one all the same gets his money back. */
const forgetReceipt = (draft = ''): Statement => ({
  sql: `UPDATE operation SET obj = json_remove(obj, '$.draft')
    WHERE state = 'open' AND kind = 'qr-code'
      AND EXISTS (SELECT 1 FROM json_each(obj, '$.rowIds') WHERE instr(?, value) > 0)`,
  params: [draft],
});

function saleOperation(sale: Sale, state: Operation['state']): Operation {
  const sign = sale.direction === 'sale' ? 1 : -1;
  const sum = (isCash: boolean) =>
    sale.payments
      .filter(({ way }) => (isCash ? way === 'cash' : way === 'card' || way === 'recorded-card' || way === 'qr'))
      .reduce((total, payment) => total + payment.sum, 0);
  return {
    id: sale.id,
    shiftId: sale.shiftId,
    kind: sale.direction,
    state,
    at: sale.at,
    cash: (sign * sum(true)) as Kopecks,
    noncash: (sign * sum(false)) as Kopecks,
    obj: sale,
  };
}

/** Only what a sale's steps change: its rows may be many. */
function saveSteps(sale: Sale, state: Operation['state']): Statement {
  const { cash, noncash } = saleOperation(sale, state);
  const states = sale.receipts.map((receipt, index) => ({ path: `$.receipts[${index}].state`, value: receipt.state }));
  const changes = [{ path: '$.payments', value: sale.payments }, ...states];
  const obj = `json_set(obj${', ?, json(?)'.repeat(changes.length)})`;
  return {
    sql: `UPDATE operation SET state = ?, cash = ?, noncash = ?,
      obj = ${state === 'done' ? `json_remove(${obj}, '$.draft')` : obj} WHERE id = ?`,
    params: [state, cash, noncash, ...changes.flatMap(({ path, value }) => [path, JSON.stringify(value)]), sale.id],
  };
}

/** Keeps each step of a sale; what is open here is finished before the next sale begins. */
export function createSaleJournal<Rec, Fiscal, Body>(
  database: CoreDatabase,
  makeDocument: (sale: Sale<Rec, Fiscal, Body>) => ServiceDocument,
) {
  type S = Sale<Rec, Fiscal, Body>;
  async function read(condition: string, ...params: SqlValue[]): Promise<S[]> {
    const rows = await database.all(`SELECT obj FROM operation WHERE ${condition}`, params);
    return rows.map((row) => JSON.parse((row as { obj: string }).obj) as S);
  }
  return {
    begin: async (sale: S): Promise<void> => {
      const paid = sale.payments.filter(({ way }) => way === 'qr').map(({ id }) => forgetCode(id));
      await database.batch([saveOperation(saleOperation(sale, 'open')), ...paid, forgetReceipt(sale.draft)]);
    },
    save: async (sale: S): Promise<void> => {
      await database.batch([saveSteps(sale, 'open')]);
    },
    finish: async (sale: S): Promise<void> => {
      await database.batch([saveSteps(sale, 'done'), insertDocument(makeDocument(sale))]);
    },
    drop: async (sale: S): Promise<void> => {
      await database.run("DELETE FROM operation WHERE id = ? AND state = 'open'", [sale.id]);
    },
    open: () => read("state = 'open' AND kind IN ('sale', 'return') ORDER BY at"),
    /** The sale of this id, when it is done. */
    findDone: async (id: string): Promise<S | undefined> => (await read("state = 'done' AND id = ?", id))[0],
  };
}
