import type { ServiceSale } from '#api/contract.ts';
import { isSameInSql } from '#receipt/same-receipt.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { OPERATION_KINDS, type OperationKind } from '#shared/domain/shift-figures.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { countDebts } from '#storage/unsent-changes.ts';
import type { Statement } from './database.ts';
import { insertDocument, type ServiceDocument } from './documents.ts';
import {
  DEALS,
  type FiscalData,
  type PaymentWay,
  type PlannedReceipt,
  type Sale,
  signOf,
  sumOf,
  WAYS,
  waysBy,
} from './sale.ts';
import { SALE_VERSION } from './stored-sale.ts';

/** Everything that moves money at the till stands in one table: the drawer and the shift's figures are sums over it. */
export interface Operation {
  readonly id: string;
  readonly shiftId: string;
  /**
   * `balance`: cash that came or went past this journal, as the fiscal register's drawer tells it. `qr-code`: one that a
   * customer may be paying; its record is gone once its sale has begun. `notice`: what the cashier has to answer. `number`:
   * the number of a sale that came to nothing here, though its receipt may be registered.
   */
  readonly kind: OperationKind | 'balance' | 'qr-code' | 'notice' | 'number';
  readonly state: 'open' | 'done';
  readonly at: number;
  /** What the drawer gained; negative for what left it. */
  readonly cash: Kopecks;
  readonly noncash: Kopecks;
  readonly obj: unknown;
}

export const listed = (names: readonly string[]) => names.map((name) => `'${name}'`).join(', ');

/** The kinds of operations whose record is a `Sale`. */
export const DEAL_KINDS = listed(Object.keys(DEALS));

const DEBTS = listed(Object.keys(WAYS).filter((way) => WAYS[way as PaymentWay].figure === 'debt'));

/** The kinds of operations that the cashier is shown. */
export const SHOWN_KINDS = listed(OPERATION_KINDS);

const paidBy = (condition: string) =>
  `sum(coalesce((SELECT sum(value ->> 'sum') FROM json_each(payments) WHERE ${condition}), 0))`;

/**
 * The figures of a shift, by all payments of its operations; an operation without payments moved only what its columns say.
 * The rest of the total was prepaid. The long record of each operation is read once.
 */
export const FIGURES = `
  WITH moved AS MATERIALIZED (SELECT kind, cash, noncash, obj -> '$.payments' AS payments
    FROM operation WHERE shift_id = ? AND state = 'done' AND kind IN (${SHOWN_KINDS}))
  SELECT *, total - cash - noncash - debt AS prepaid FROM (SELECT kind, count(*) AS count, abs(sum(cash)) AS cash, abs(sum(noncash)) AS noncash,
    ${paidBy(`value ->> 'way' IN (${listed(waysBy('terminal'))}) AND value ->> 'isByMenu' IS NULL`)} AS separate,
    ${paidBy(`value ->> 'way' IN (${listed(waysBy('bank'))})`)} AS byCode,
    ${paidBy(`value ->> 'way' IN (${DEBTS})`)} AS debt,
    sum(coalesce((SELECT sum(value ->> 'sum') FROM json_each(payments)), abs(cash + noncash))) AS total
  FROM moved GROUP BY kind)`;

/**
 * What each application has paid, always a whole receipt, and what has gone back to it: the receipt of the sale names the
 * application.
 */
export const APP_SUMS = `
  SELECT moved.kind, sold.obj ->> '$.receipts[0].record.receiptDetails.payType' AS payType, abs(sum(moved.noncash)) AS sum
  FROM operation AS moved
    JOIN operation AS sold ON sold.id = coalesce(moved.obj ->> '$.body.document.saleSyncId', moved.id)
  WHERE moved.shift_id = ? AND moved.state = 'done' AND moved.kind IN (${DEAL_KINDS}) AND moved.noncash != 0
  GROUP BY 1, 2 HAVING payType IS NOT NULL`;

/** The fiscal register's own drawer, as a `balance` notes it. */
export interface NotedDrawer {
  readonly drawer?: Kopecks;
  /** The fiscal storage of the fiscal register that told it. */
  readonly storage?: string;
  /** The last operation that this drawer counts. */
  readonly upTo?: number;
  /** Sales from before that were still on their way, and not yet in that drawer. */
  readonly pending?: readonly string[];
  /** Cash of this drawer that the fiscal register was asked to book, and may book late. */
  readonly coming?: Kopecks;
}

/** The fiscal storage that holds a receipt, also one that only the cashier has seen. */
const STORAGE =
  "coalesce(value ->> '$.state.fiscal.lastdoc.fnNumber', value ->> '$.state.fiscal.fiscalParams.fnNumber')";

/** The fiscal register was asked to print a receipt of the deal, and may have done so. */
const IS_BEGUN = `kind IN (${DEAL_KINDS}) AND EXISTS (SELECT 1 FROM json_each(open.obj, '$.receipts')
  WHERE value ->> '$.state.kind' != 'planned' OR value ->> '$.state.isDoubted')`;

/**
 * What the fiscal register has booked of ours since its drawer was noted, up to which operation, whether another fiscal
 * register has booked some of it, and whether a deal is under way.
 */
export const BOOKED_SINCE = `
  WITH noted AS (
    SELECT coalesce((SELECT obj FROM operation WHERE kind = 'balance' ORDER BY rowid DESC LIMIT 1), '{}') AS obj
  )
  SELECT noted.obj AS noted,
    coalesce((SELECT max(rowid) FROM operation WHERE state = 'done'), 0) AS upTo,
    coalesce(sum(cash) FILTER (WHERE CASE
      WHEN kind IN ('cash-in', 'cash-out') THEN since.obj ->> '$.drawerBefore' IS NOT NULL
      ELSE kind IN (${DEAL_KINDS}) AND since.obj ->> '$.receipts[0].state.kind' = 'printed' END), 0) AS cash,
    coalesce(max(since.obj ->> '$.storage' != noted.obj ->> '$.storage' OR EXISTS (
      SELECT 1 FROM json_each(since.obj, '$.receipts') WHERE ${STORAGE} != noted.obj ->> '$.storage'
    )), 0) AS wasReplaced,
    EXISTS (SELECT 1 FROM operation AS open WHERE state = 'open' AND (kind IN ('cash-in', 'cash-out') OR ${IS_BEGUN})) AS isUnderWay,
    (SELECT json_group_array(id) FROM operation AS open WHERE state = 'open' AND kind IN (${DEAL_KINDS})) AS pending
  FROM noted LEFT JOIN operation AS since
    ON (since.rowid > coalesce(noted.obj ->> '$.upTo', 0)
      OR since.id IN (SELECT value FROM json_each(noted.obj, '$.pending'))) AND since.state = 'done'`;

export function saveOperation(operation: Operation): Statement {
  const { id, shiftId, kind, state, at, cash, noncash, obj } = operation;
  return {
    sql: `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, json_version, obj)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
      ON CONFLICT (id) DO UPDATE SET state = excluded.state, cash = excluded.cash, noncash = excluded.noncash,
        json_version = excluded.json_version, obj = excluded.obj`,
    params: [id, shiftId, kind, state, at, cash, noncash, SALE_VERSION, JSON.stringify(obj)],
  };
}

export const removeOperation = (id: string): Statement => ({
  sql: "DELETE FROM operation WHERE id = ? AND state = 'open'",
  params: [id],
});

/** Takes a finished operation out of the books, and out of what finds it there. */
export const removeDone = (id: string): Statement[] =>
  [
    'DELETE FROM operation_fts_idx WHERE rowid = (SELECT rowid FROM operation WHERE id = ?)',
    'DELETE FROM operation_code WHERE operation_rowid = (SELECT rowid FROM operation WHERE id = ?)',
    'DELETE FROM operation WHERE id = ?',
  ].map((sql) => ({ sql, params: [id] }));

/** Keeps the number of a sale that came to nothing, so that no other sale gets it. */
export const keepNumber = ({ shiftId, at, body }: Sale): Statement =>
  saveOperation({
    ...{ id: appRandomUUID(), shiftId, kind: 'number', state: 'done', at },
    ...{ cash: kopecks(0), noncash: kopecks(0), obj: { name: body.document.name } },
  });

/**
 * The highest number among a shift's newest operations, also unfinished ones. A sale of the shift before may end in this
 * shift.
 */
export const LAST_NUMBER = `
  SELECT coalesce(max(CAST(substr(name, instr(name, '-') + 1) AS INTEGER)), 0) AS last FROM (
    SELECT coalesce(obj ->> '$.body.document.name', obj ->> '$.name') AS name FROM operation
    WHERE shift_id = ? AND kind IN (${DEAL_KINDS}, 'number') ORDER BY at DESC LIMIT 5)
  WHERE instr(name, ?) = 1`;

/** Whether an operation is for `kept`, a receipt that waits somewhere. */
export const isOfKept = isSameInSql(
  { id: "operation.obj ->> '$.receiptId'", draft: "operation.obj ->> '$.draft'" },
  'kept.obj',
);

/** Whether a card has paid `kept`, a receipt that was put aside, or the terminal is still to say so. */
export const AT_TERMINAL = `(
  SELECT max(CASE
    WHEN operation.obj -> 'slip' IS NOT NULL AND operation.obj -> '$.slip.isCopy' IS NULL THEN 'paid'
    WHEN operation.obj -> 'isLeft' IS NOT NULL AND operation.obj -> 'isForgotten' IS NULL THEN 'awaited' END)
  FROM operation
  WHERE state = 'open' AND kind = 'notice' AND operation.obj ->> 'kind' = 'doubted' AND ${isOfKept})`;

export const forgetCode = (id: string): Statement => ({
  sql: "DELETE FROM operation WHERE id = ? AND kind = 'qr-code'",
  params: [id],
});

/** The cashier has seen the code paid: its receipt leaves the cashier's hands, and waits with the code. */
export const leaveToCode = (id: string, draft: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.draft', ?, '$.isSeenPaid', json('true'))
    WHERE id = ? AND kind = 'qr-code'`,
  params: [draft, id],
});

/** The service has confirmed the payment, and its sale is to be recorded: nobody is asked again. */
export const confirmCode = (id: string, payment: object): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.payment', json(?), '$.isSeenPaid', json('true'))
    WHERE id = ? AND kind = 'qr-code'`,
  params: [JSON.stringify(payment), id],
});

/** The receipt of an open deal; an older version has left it in the record. */
const draftOf = (deal: string) => `coalesce(
  (SELECT draft FROM receipt_draft WHERE operation_id = ${deal}.id), ${deal}.obj ->> '$.draft')`;
export const DRAFT = draftOf('operation');

/** Whether a deal sells the receipt of another record. */
export const isSoldBy = (deal: string, kept: string) =>
  isSameInSql({ id: `${deal}.obj ->> '$.receiptId'`, draft: draftOf(deal) }, kept);

/** While a sale is open, the receipt that it sells, `kept`, waits for nothing else. */
export const IS_BEING_SOLD = `EXISTS (
  SELECT 1 FROM operation AS deal
  WHERE deal.state = 'open' AND deal.kind IN (${DEAL_KINDS}) AND ${isSoldBy('deal', 'kept.obj')})`;

/**
 * The open operations of a kind, with when their receipt was put aside, where it still waits, and the cash given for it. Money
 * that the drawer is paying out or taking in is settled by that: nobody is asked about it meanwhile.
 */
export const OPEN_WITH_ASIDE = `
  SELECT id, obj, (SELECT json_object('asideAt', moment, 'asideCash', coalesce(kept.obj ->> 'cash', 0))
    FROM deferred_receipt AS kept WHERE ${isOfKept} AND NOT ${IS_BEING_SOLD}) AS aside
  FROM operation WHERE state = 'open' AND kind = ? AND NOT EXISTS (
    SELECT 1 FROM operation AS moved
    WHERE moved.state = 'open' AND moved.kind IN ('cash-in', 'cash-out') AND moved.obj ->> 'noticeId' = operation.id)
  ORDER BY at`;

export const keepDraft = (id: string, draft: string): Statement => ({
  sql: 'INSERT OR REPLACE INTO receipt_draft (operation_id, draft) VALUES (?, ?)',
  params: [id, draft],
});

/**
 * A receipt's text, of which the database has the rows already: the parameter is what `withoutRows` gives for those of the
 * open receipt.
 */
export const WITH_OPEN_ROWS = `replace(?, char(10), (
  SELECT group_concat(row.obj, ',' ORDER BY key)
  FROM open_receipt AS head, json_each(head.obj, '$.rowIds') JOIN open_receipt AS row ON row.id = value
  WHERE head.id = ''))`;

export const keepOpenAsDraft = (id: string, withoutRows: string): Statement => ({
  sql: `INSERT OR REPLACE INTO receipt_draft (operation_id, draft) VALUES (?, ${WITH_OPEN_ROWS})`,
  params: [id, withoutRows],
});

export const forgetDraft = (id: string): Statement => ({
  sql: 'DELETE FROM receipt_draft WHERE operation_id = ?',
  params: [id],
});

/** Other codes of a receipt that is sold now: a customer who pays one all the same gets the money back. */
export const forgetReceipt = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(json_remove(obj, '$.draft'), '$.saleId', ?)
    WHERE state = 'open' AND kind = 'qr-code'
      AND EXISTS (SELECT 1 FROM operation AS deal WHERE deal.id = ? AND ${isSoldBy('deal', 'operation.obj')})`,
  params: [id, id],
});

/** Deletes a customer's order that is sold now; the next synchronisation tells what is left of it. */
export const forgetOrder = (id = ''): Statement => ({
  sql: 'DELETE FROM customer_order WHERE id = ?',
  params: [createId('native', id, 'CustomerOrder')],
});

/** The ids under which a buyer may stand here. */
export const buyerIds = (uuid: string) => ['native', 'sync'].map((idType) => createId(idType, uuid, 'Counterparty'));

/** What a buyer owes, as far as it is known here. */
export const debtOf = (buyerId: string): Statement => ({
  sql: "SELECT coalesce(max(obj ->> '$.debt'), 0) AS debt FROM counterparty WHERE id IN (?, ?)",
  params: buyerIds(parseId(buyerId).uuid),
});

/** Changes what the buyer owes, as far as it is known here. */
export function bookDebt({ id, direction, payments, body }: Sale): Statement[] {
  const { counterpartyId = '', sum } = body.document;
  const onCredit = sumOf(payments, 'figure', 'debt') * signOf(direction);
  const change = direction === 'debt' ? -sum : onCredit;
  if (change === 0) return [];
  return [
    {
      sql: 'INSERT INTO unsent_change (document_id, uuid, debt) VALUES (?, ?, ?)',
      params: [id, counterpartyId, change],
    },
    countDebts({ documentId: id }),
  ];
}

/** Deletes a receipt that was put aside once and is sold now. */
export const forgetDeferred = (id: string): Statement => ({
  sql: `DELETE FROM deferred_receipt
    WHERE EXISTS (SELECT 1 FROM operation AS deal WHERE deal.id = ? AND ${isSoldBy('deal', 'deferred_receipt.obj')})`,
  params: [id],
});

/** Deletes what the disk has of the receipt under the cashier's hands. */
export const FORGET_OPEN_RECEIPT: Statement = { sql: 'DELETE FROM open_receipt', params: [] };

/** What a sale adds to drawer and figures. */
function columnsOf({ direction, payments }: Sale) {
  const column = (figure: string) => (signOf(direction) * sumOf(payments, 'figure', figure)) as Kopecks;
  return { cash: column('cash'), noncash: column('noncash') };
}

/** The rows of a deal as its record has them: what follows from them needn't be sent to the database once more. */
export const SOLD_ROWS = "json((SELECT obj -> '$.body.document.positions' FROM operation WHERE id = ?))";

/** The document of a deal on its way to the service. */
export function insertDeal({ id, type, body }: ServiceDocument): Statement {
  const { positions, ...rest } = body as Partial<ServiceSale>;
  if (!positions) return insertDocument({ id, type, body });
  return {
    sql: `INSERT OR IGNORE INTO documents (id, type, obj, attempts, last_attempt)
      VALUES (?, ?, json_set(?, '$.positions', ${SOLD_ROWS}), 0, 0)`,
    params: [id, type, JSON.stringify(rest), id],
  };
}

export function saveSale(sale: Sale): Statement {
  const { id, shiftId, direction: kind, at } = sale;
  return saveOperation({ id, shiftId, kind, state: 'open', at, ...columnsOf(sale), obj: sale });
}

/** Keeps the numbers of a receipt that came when its sale was finished already. */
export const keepNumbers = (sale: Sale, receipt: PlannedReceipt, fiscal: FiscalData): Statement => ({
  sql: 'UPDATE operation SET obj = json_set(obj, ?, json(?)) WHERE id = ?',
  params: [
    `$.receipts[${sale.receipts.findIndex(({ id }) => id === receipt.id)}].state.fiscal`,
    JSON.stringify(fiscal),
    sale.id,
  ],
});

/** The tax office of Uzbekistan doesn't know the sale by its number. */
export const forgetDocument = (saleId: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.receipts[0].state.fiscal.isUnknown', json('true')) WHERE id = ?",
  params: [saleId],
});

/** Writes only what a sale's steps change: its rows may be many. */
export function saveSteps(sale: Sale, state: Operation['state']): Statement {
  const { cash, noncash } = columnsOf(sale);
  const states = sale.receipts.map((receipt, index) => ({ path: `$.receipts[${index}].state`, value: receipt.state }));
  const changes = [{ path: '$.shiftId', value: sale.shiftId }, { path: '$.payments', value: sale.payments }, ...states];
  const obj = `json_set(obj${', ?, json(?)'.repeat(changes.length)})`;
  return {
    sql: `UPDATE operation SET state = ?, shift_id = ?, cash = ?, noncash = ?, json_version = ?,
      obj = ${state === 'done' ? `json_remove(${obj}, '$.draft')` : obj} WHERE id = ?`,
    params: [
      state,
      sale.shiftId,
      cash,
      noncash,
      // An older version's sale was converted when it was read.
      SALE_VERSION,
      ...changes.flatMap(({ path, value }) => [path, JSON.stringify(value)]),
      sale.id,
    ],
  };
}
