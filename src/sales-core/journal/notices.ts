import type { PaidReceipt } from '#payments/model/contract.ts';
import type { MoveRequest, TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { isSameInSql, isSameReceipt, keyOf, keyOfDraft } from '#receipt/same-receipt.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { Statement } from './database.ts';
import { DEAL_KINDS, listed, saveOperation } from './operations.ts';
import {
  asksTerminal,
  cardRecorded,
  cashGiven,
  cashPaid,
  DEALS,
  type DealKind,
  type Denial,
  nameOf,
  owedParts,
  type PaymentWay,
  type PrintState,
  type Sale,
  sumOf,
  WAYS,
} from './sale.ts';
import { SALE_VERSION, type StoredRow } from './stored-sale.ts';

type OwedAt = PaidReceipt['owedAt'];

/** What somebody at the till has to hear and to answer: it stands here until he has. */
export type Notice =
  /** A customer has paid by QR code and gets it back: no receipt takes the money. */
  | {
      readonly kind: 'owed';
      readonly sum: Kopecks;
      readonly paymentId: string;
      /** When he was shown the code. */
      readonly at?: number;
      /** The number of the receipt that his goods were sold with all the same. */
      readonly receipt?: string;
    }
  /** The same for goods that have come back: the return is recorded, the money is still to be sent. */
  | {
      readonly kind: 'owed-for-return';
      readonly sum: Kopecks;
      readonly paymentId?: string;
      /** Of the return, with its number; absent in what an earlier version has kept. */
      readonly at?: number;
      readonly receipt?: string;
      /** The buyer, where he was named, and the goods. */
      readonly whose?: string;
      /** In the menu of the terminal that he has paid at; else by the bank that took the payment by QR code. */
      readonly isToCard?: true;
      /** In the program of Uzbekistan's fiscal module, to the application that has paid. */
      readonly isInModule?: true;
    }
  /** A code has paid a receipt that the cashier was taking other money for: by now the next one may be on the screen. */
  | {
      readonly kind: 'paid-already';
      /** What he has got, where he has said it. */
      readonly cash: Kopecks;
      /** The number of the receipt; absent, like the rest, in what an earlier version has kept. */
      readonly receipt?: string;
      readonly sum?: Kopecks;
      readonly goods?: string;
    }
  /** A customer has given cash for a receipt, and it was cleared or deleted; `at`: when it stood there last. */
  | CashLeft
  /** The same of a card that may have been charged on a terminal which the register doesn't know. */
  | { readonly kind: 'card-left'; readonly sum: Kopecks; readonly at: number; readonly name?: string }
  /** A sale that the end of the program had cut off is finished now. */
  | {
      readonly kind: 'finished';
      readonly deal: DealKind;
      readonly sum: Kopecks;
      readonly at: number;
      /** Absent, like the change, in what an earlier version has kept. */
      readonly name?: string;
      readonly change?: Kopecks;
      /** What goes over the counter; whoever saw no end may not have come to it. */
      readonly cash?: Kopecks;
      readonly owedAt?: OwedAt;
    }
  /** The fiscal module doesn't have a receipt after all that the cashier has said to be there. */
  | {
      readonly kind: 'refused-late';
      readonly sum: Kopecks;
      readonly at: number;
      readonly name: string;
      /** Why it was refused; absent where the number of the next receipt has told. */
      readonly advice?: string;
    }
  | DoubtedMove
  | MaybePaid;

interface CashLeft {
  readonly kind: 'cash-left';
  readonly sum: Kopecks;
  readonly at: number;
  readonly name?: string;
  /** What it was given for where there is no receipt, and by whom. */
  readonly deal?: DealKind;
  readonly buyerId?: string;
}

/** Money of which only the cashier has said that it didn't move. He hears of it when the terminal has told that it did. */
export interface DoubtedMove extends Denial {
  readonly kind: 'doubted';
  /** He has said that it did move: nobody asks again, and only the terminal's totals can tell otherwise. */
  readonly isBelieved?: true;
  /** He has only recorded the return, and gives the money back in the terminal's own menu. */
  readonly isRecorded?: true;
  readonly request: MoveRequest;
  readonly at: number;
  readonly name: string;
  /** The receipt as text, where nothing has come of its sale, and its id; an earlier version has kept no id. */
  readonly draft?: string;
  readonly receiptId?: string;
  /** What stood on it; absent of a return, and in what an earlier version has kept. */
  readonly goods?: string;
  /**
   * The number of the receipt that has taken its goods, or the same ones scanned anew, paid otherwise: none but its own takes
   * this money.
   */
  readonly paidBy?: string;
  /** When its receipt was put aside, where that still waits: it alone takes this money then. Told by the journal. */
  readonly asideAt?: number;
  /** What the terminal has told; a copy is a later slip, which may be that of another operation. */
  readonly slip?: TerminalSlip;
  /** The cashier has looked at such a copy: from then on its own receipt alone asks about it, and the totals in the end. */
  readonly isSeen?: true;
  /** Totals have been compared since it was asked for: they hold it if it has moved, and those of the next shifts don't. */
  readonly isCompared?: true;
  /**
   * It had told no more when the totals were to be compared. Without a slip of them only the bank's report has them. `ours`: what
   * cards have brought since the comparison before, without `back`, which they have got. `owed`: what of it came too late for its
   * sale and hasn't gone back. `elsewhere`: sales of a denied sum, recorded as paid at another terminal. `isShared`: payments of
   * another account are among the terminal's, or ours among those that it has compared. An earlier version has kept only `slip`
   * and `ours`.
   */
  readonly totals?: {
    readonly slip: string | null;
    readonly ours: Kopecks;
    readonly back?: Kopecks;
    readonly owed?: Kopecks;
    readonly elsewhere?: Kopecks;
    readonly isShared?: boolean;
    readonly shifts?: ComparedShifts | null;
  };
}

/** By the numbers of the first and the last one; one that is still open lasts until the comparison. */
export interface ComparedShifts {
  readonly first: number;
  readonly last: number;
  readonly from: number;
  readonly to: number;
}

/**
 * A sale that the fiscal module of Uzbekistan may have registered, and an application paid, though only the cashier has
 * said that it didn't.
 */
export interface MaybePaid {
  readonly kind: 'maybe-paid';
  readonly sum: Kopecks;
  readonly at: number;
  readonly name: string;
  /** Whole, to be finished if it was paid. */
  readonly sale: Pick<StoredRow, 'json_version' | 'obj'>;
  /** The number of the next receipt tells that this one has taken a number. */
  readonly isRegistered?: true;
  /** The cashier has looked for it while its goods waited: whoever pays them is asked, and the end of the shift reminds of it. */
  readonly isSeen?: true;
}

export type KeptNotice = Notice & { readonly id: string };

/** Of what concerns no shift by itself. */
const NO_SHIFT = '';

const NOTHING = { cash: kopecks(0), noncash: kopecks(0) };

function keepNotice(shiftId: string, notice: Notice, id = appRandomUUID(), state: 'open' | 'done' = 'open'): Statement {
  const operation = { id, shiftId, kind: 'notice', state, at: Date.now() } as const;
  return saveOperation({ ...operation, ...NOTHING, obj: notice });
}

/** Goes with the sale's own last step. */
export function tellOfFinished(sale: Sale, owedAt?: OwedAt): Statement {
  const { direction: deal, at, shiftId, body, payments, cashTaken = 0 } = sale;
  const { change, document } = body;
  const sum = kopecks(document.sum - document.prepaid);
  const before = DEALS[deal].money === 'take' ? cashTaken : 0;
  const cash = kopecks(Math.max(sumOf(payments, 'figure', 'cash') + change - before, 0));
  return keepNotice(shiftId, { kind: 'finished', deal, sum, at, name: nameOf(sale), change, cash, owedAt });
}

type PaidAlready = Extract<Notice, { kind: 'paid-already' }>;

export const tellOfPaidCode = (shiftId: string, about: Required<Omit<PaidAlready, 'kind'>>) =>
  keepNotice(shiftId, { kind: 'paid-already', ...about });

/** Money that was given for a receipt, and that no receipt takes. */
export function tellOfLeftMoney(
  { cash, card }: { cash?: Kopecks; card?: Kopecks },
  at: number,
  name?: string,
  givenFor?: Pick<CashLeft, 'deal' | 'buyerId'>,
): Statement[] {
  return [
    ...(cash ? [keepNotice(NO_SHIFT, { kind: 'cash-left', sum: cash, at, name, ...givenFor })] : []),
    ...(card ? [keepNotice(NO_SHIFT, { kind: 'card-left', sum: card, at, name })] : []),
  ];
}

/** The cash that lay there before a sale, and that it hasn't needed. */
export const unneededCash = (sale: Sale) => kopecks(cashGiven(sale) - cashPaid(sale));

type FindBuyer = (uuid: string) => Promise<{ readonly name: string } | undefined>;

/** The buyer, where he was named, and what he pays for. */
async function whoseIs(sale: Sale, findBuyer: FindBuyer): Promise<string> {
  const { counterpartyId } = sale.body.document;
  const name = counterpartyId && (await findBuyer(counterpartyId))?.name;
  return [name, nameOf(sale)].filter(Boolean).join(', ');
}

/** What this buyer has given in cash for his debt, and no repayment has taken yet. */
export async function cashForDebt(journal: { notices(): Promise<readonly KeptNotice[]> }, buyerId?: string) {
  const left = (await journal.notices()).filter(
    (notice): notice is CashLeft & KeptNotice =>
      notice.kind === 'cash-left' && notice.deal === 'debt' && notice.buyerId === buyerId,
  );
  return { ids: left.map(({ id }) => id), sum: kopecks(left.reduce((total, { sum }) => total + sum, 0)) };
}

/** It lies in the drawer for the repayment that begins: what that doesn't need is told of anew. */
export const takeCashForDebt = ({ body }: Sale): Statement => ({
  sql: `UPDATE operation SET state = 'done' WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'cash-left'
    AND obj ->> 'deal' = 'debt' AND obj ->> 'buyerId' = ?`,
  params: [body.document.counterpartyId ?? null],
});

async function tellOfIntake(
  sale: Sale,
  given: { cash?: Kopecks; card?: Kopecks },
  findBuyer: FindBuyer,
): Promise<Statement[]> {
  const givenFor = { deal: sale.direction, buyerId: sale.body.document.counterpartyId };
  return tellOfLeftMoney(given, sale.at, await whoseIs(sale, findBuyer), givenFor);
}

/**
 * Money without goods has no receipt that would come back with what was given for it. Who still sees the sum that he has
 * typed takes the cash again, unless a card was to pay the rest.
 */
export async function tellOfIntakeMoney(sale: Sale, isTypedSum: boolean, findBuyer: FindBuyer): Promise<Statement[]> {
  if (sale.draft !== undefined) return [];
  const isBeside = sumOf(sale.payments, 'figure', 'noncash') > 0;
  const cash = isTypedSum && !isBeside ? sale.cashTaken : cashGiven(sale);
  return tellOfIntake(sale, { cash, card: isTypedSum ? undefined : cardRecorded(sale) }, findBuyer);
}

/** `isSeen`: the cashier reads it beside the change, but of a repayment, whose window doesn't tell it. */
export async function tellOfUnneededMoney(sale: Sale, isSeen: boolean, findBuyer: FindBuyer): Promise<Statement[]> {
  const cash = unneededCash(sale);
  if (sale.direction === 'debt') return tellOfIntake(sale, { cash }, findBuyer);
  const card = cardRecorded(sale) > 0 ? undefined : sale.cardTaken;
  return isSeen ? [] : tellOfLeftMoney({ cash, card }, sale.at, nameOf(sale));
}

export const tellOfLateRefusal = (sale: Sale, sum: Kopecks, advice?: string) =>
  keepNotice(sale.shiftId, { kind: 'refused-late', sum, at: sale.at, name: nameOf(sale), advice });

/** The register may have the receipt, though the cashier has seen nothing of it. */
export const isDoubted = (state: PrintState) => state.kind === 'planned' && state.isDoubted;

/** What a return leaves to be sent to the customer; goes with its last step, too, under the payment's own name. */
export async function tellOfOwed(sale: Sale, findBuyer: FindBuyer): Promise<Statement[]> {
  const owed = owedParts(sale);
  if (owed.length === 0) return [];
  const { name: receipt } = sale.body.document;
  const about = { kind: 'owed-for-return', at: sale.at, receipt, whose: await whoseIs(sale, findBuyer) } as const;
  return owed.map(({ id, sum, way, origin }) => {
    const where = { isToCard: way === 'recorded-card' || undefined, isInModule: way === 'eps' || undefined };
    return keepNotice(sale.shiftId, { ...about, ...where, sum, paymentId: origin?.transactionId }, id);
  });
}

/** The terminal's own word of a move comes with a slip of its own; without one the cashier has told of it. */
const isOwnWord = (slip?: TerminalSlip) => slip !== undefined && !slip.isCopy;

/** The same of receipts that the fiscal module may have; goes under the receipt's own name. */
function doubtReceipts(sale: Sale): Statement[] {
  const doubted = sale.receipts.filter(({ state, record }) => isDoubted(state) && record.receiptDetails);
  // Every sale comes by here, and may be long.
  if (doubted.length === 0) return [];
  const stored = { json_version: SALE_VERSION, obj: JSON.stringify(sale) };
  const about = { kind: 'maybe-paid', at: sale.at, name: nameOf(sale), sale: stored } as const;
  return doubted.map(({ id, total }) => keepNotice(sale.shiftId, { ...about, sum: total }, id));
}

/** A deal counts for it now: neither does anybody look for it again, nor may it be that of another return. */
export const settleNotice = (id: string): Statement => ({
  sql: "UPDATE operation SET state = 'done', obj = json_remove(obj, '$.isRegistered', '$.totals') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

export const markRegistered = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isRegistered', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

const rowsOf = ({ draft }: Payable) => (draft === undefined ? [] : readReceipt(draft).positions);

/** What is to be paid; absent of a receipt that has no document yet is who brings money without goods. */
export type Payable = Pick<Sale, 'direction' | 'draft'> & Partial<Pick<Sale, 'body'>>;

/** The goods of a receipt that is to be paid, in whichever order they were scanned; of money without goods who brings it. */
function goodsOf(sale: Payable, rows = rowsOf(sale)): string | undefined {
  if (DEALS[sale.direction].money === 'give') return undefined;
  if (sale.draft === undefined) return sale.body?.document.counterpartyId;
  const goods = rows.map(({ assortment, quantity }) => `${assortment.id} ${quantity.toFixed()}`);
  return goods.toSorted().join();
}

/** Whether this money was moved for what is to be paid or given back now, however that was changed since. */
export function isMovedFor({ draft, goods }: DoubtedMove, sale: Payable): boolean {
  if (sale.draft === undefined) return draft === undefined && goods !== undefined && goods === goodsOf(sale);
  return draft !== undefined && isSameReceipt(keyOfDraft(draft), keyOfDraft(sale.draft));
}

/** What a sale leaves to be asked about of money that only the cashier has told of; goes with its end, under the request's own name. */
export const doubt = (sale: Sale): Statement[] => [
  ...doubtReceipts(sale),
  ...sale.payments.flatMap(({ id, way, sum, origin, state, isCompared, askedAt }) => {
    if (!asksTerminal(way)) return [];
    const about = { kind: 'doubted', at: sale.at, name: nameOf(sale) } as const;
    const keep = (
      request: MoveRequest,
      told: Denial & Pick<DoubtedMove, 'isBelieved' | 'isCompared' | 'draft' | 'receiptId' | 'goods'>,
      state?: 'done',
    ) => keepNotice(sale.shiftId, { ...about, ...told, request }, request.id, state);
    const request = { id, sum, direction: DEALS[sale.direction].money, origin, askedAt };
    if (state.kind === 'undone') {
      const slipThen = state.slip?.receiptData;
      const undo = { id, sum, direction: 'undo' } as const;
      // The terminal shows this slip until its next one, also where there is nothing to answer.
      return isOwnWord(state.slip) ? keep(undo, { slipThen }, 'done') : keep(undo, { slipThen, isBelieved: true });
    }
    if (state.kind === 'moved') {
      const { slip, deniedUndo } = state;
      const believed = isOwnWord(slip) || isCompared ? [] : [keep(request, { isBelieved: true })];
      if (!deniedUndo) return believed;
      const { id, ...denial } = deniedUndo;
      return [...believed, keep({ id, sum, direction: 'undo', origin: slip, askedAt }, denial)];
    }
    if (state.kind !== 'refused' || !state.isDoubted) return [];
    const { slipThen, isForgotten } = state;
    const { draft, receiptId } = sale;
    return keep(request, { slipThen, isForgotten, isCompared, draft, receiptId, goods: goodsOf(sale) });
  }),
];

/**
 * Its receipt is paid by now: what moves late for an earlier attempt can only go back. The cashier may have cleared it and
 * scanned the goods anew; where another customer has bought the same, the money goes back to the first one all the same.
 * Goes with the sale's last step.
 */
export function settleDoubts(sale: Sale): Statement[] {
  if (sale.draft === undefined) return [];
  // Every sale comes by here, and may be long.
  const paid = readReceipt(sale.draft);
  const isOfPaid = isSameInSql({ id: "obj ->> '$.receiptId'", draft: "obj ->> '$.draft'" }, 'paid.key');
  const sql = `UPDATE operation SET obj = json_set(obj, '$.paidBy', ?)
    WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'doubted' AND obj ->> '$.request.direction' = ?
      AND (EXISTS (SELECT 1 FROM (SELECT ? AS key) AS paid WHERE ${isOfPaid})
        OR obj ->> '$.goods' = ? AND obj -> 'slip' IS NULL AND obj -> 'paidBy' IS NULL)`;
  const { name } = sale.body.document;
  const params = [
    name,
    DEALS[sale.direction].money,
    JSON.stringify(keyOf(paid)),
    goodsOf(sale, paid.positions) ?? null,
  ];
  return [{ sql, params }];
}

function keepRecorded(shiftId: string, about: Pick<DoubtedMove, 'at' | 'name'> & { sum: Kopecks }) {
  const { sum, ...rest } = about;
  const id = appRandomUUID();
  const request = { id, sum, direction: 'give' } as const;
  return keepNotice(shiftId, { kind: 'doubted', isBelieved: true, isRecorded: true, ...rest, request }, id);
}

/** A return that the cashier makes in the terminal's own menu, and may forget there. */
export const doubtRecorded = (sale: Sale): Statement[] =>
  sale.payments
    .filter(({ isByMenu }) => isByMenu)
    .map(({ sum }) => keepRecorded(sale.shiftId, { sum, at: sale.at, name: nameOf(sale) }));

/** What came too late for its sale goes back in the terminal's own menu, too, whether or not a shift is open. */
export const doubtGivenBack = ({ name, request: { sum } }: DoubtedMove): Statement =>
  keepRecorded(NO_SHIFT, { sum, at: Date.now(), name });

const CARDS = listed(Object.keys(WAYS).filter((way) => asksTerminal(way as PaymentWay)));
const GIVING = listed(Object.keys(DEALS).filter((kind) => DEALS[kind as DealKind].money === 'give'));

/** Neither has the terminal told what became of them, nor have totals been compared since. */
const UNTOLD = `kind = 'notice' AND state = 'open' AND obj ->> 'kind' = 'doubted'
  AND obj -> 'totals' IS NULL AND obj -> 'isCompared' IS NULL AND (obj -> 'slip' IS NULL OR obj ->> '$.slip.isCopy')`;

/**
 * Whatever the terminal hasn't told of by now is seen in its totals alone. They hold all since they were compared last, which
 * may not have come about when a shift ended, also what has moved for a sale that is unfinished, and what came too late for
 * its sale, whether or not that is still owed. What has gone back of it in the terminal's menu counts when that is compared.
 * Where the terminal has no slip of them, the cashier compares the bank's report.
 */
export function leaveToTotals(slip?: string, isShared = false): Statement {
  const sql = `WITH uncompared AS (SELECT id FROM shift WHERE opened >= (SELECT min(opened) FROM shift
      WHERE id IN (SELECT shift_id FROM operation WHERE ${UNTOLD}) OR obj ->> 'isReconciliationMissing')),
    dealt AS (
      SELECT value ->> 'id' AS id, iif(deal.kind IN (${GIVING}), -1, 1) * (value ->> 'sum') AS sum
      FROM operation AS deal, json_each(deal.obj, '$.payments')
      WHERE deal.shift_id IN uncompared AND deal.kind IN (${DEAL_KINDS})
        AND (value ->> 'way' IN (${CARDS}) AND value ->> '$.state.kind' = 'moved' AND value -> 'isCompared' IS NULL
          OR value ->> 'isByMenu' AND deal.state = 'done')),
    late AS (
      SELECT state, iif(obj ->> '$.request.direction' = 'take', 1, -1) * (obj ->> '$.request.sum') AS sum
      FROM operation WHERE kind = 'notice' AND obj ->> 'kind' = 'doubted' AND id NOT IN (SELECT id FROM dealt)
        AND (shift_id IN uncompared AND obj -> 'slip' IS NOT NULL AND obj ->> '$.slip.isCopy' IS NULL
          OR shift_id = '${NO_SHIFT}' AND ${UNTOLD})),
    moved AS (SELECT sum FROM dealt UNION ALL SELECT sum FROM late)
    UPDATE operation SET obj = json_set(obj, '$.isCompared', json('true'), '$.totals', json_object('slip', ?, 'isShared', json(?),
      'ours', (SELECT coalesce(sum(sum), 0) FROM moved),
      'back', (SELECT coalesce(-sum(sum), 0) FROM moved WHERE sum < 0),
      'owed', (SELECT coalesce(sum(sum), 0) FROM late WHERE state = 'open' AND sum > 0),
      'elsewhere', (SELECT coalesce(sum(value ->> 'sum'), 0) FROM operation AS deal, json_each(deal.obj, '$.payments')
        WHERE deal.shift_id IN uncompared AND deal.kind = 'sale' AND value ->> 'way' = 'recorded-card'
          AND value ->> 'sum' IN (SELECT obj ->> '$.request.sum' FROM operation
            WHERE ${UNTOLD} AND obj -> 'isBelieved' IS NULL AND obj ->> '$.request.direction' = 'take')),
      'shifts', json((SELECT json_object('first', min(obj ->> 'number'), 'last', max(obj ->> 'number'),
        'from', min(opened), 'to', max(ifnull(closed, ?))) FROM shift WHERE id IN uncompared HAVING count(*) > 0))))
    WHERE ${UNTOLD}`;
  return { sql, params: [slip ?? null, String(isShared), Date.now()] };
}

/** Money that counts now is on both sides of a comparison that was put off. */
export const countInTotals = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.totals.ours', (obj ->> '$.totals.ours') + brought,
      '$.totals.back', (obj ->> '$.totals.back') + max(0, -brought))
    FROM (SELECT obj -> 'totals' AS totals,
      iif(obj ->> '$.request.direction' = 'take', 1, -1) * (obj ->> '$.request.sum') AS brought FROM operation WHERE id = ?)
    WHERE state = 'open' AND kind = 'notice' AND obj -> 'totals' = totals`,
  params: [id],
});

/** The terminal's own word leaves nothing to compare. */
export const confirmMove = (id: string, slip: TerminalSlip): Statement => ({
  sql: `UPDATE operation SET obj = json_set(${slip.isCopy ? 'obj' : "json_remove(obj, '$.totals')"}, '$.slip', json(?))
    WHERE id = ? AND kind = 'notice' AND state = 'open'`,
  params: [JSON.stringify(slip), id],
});

/** Having looked at a slip moves no money: it may still count for its receipt, or go back. */
export const seeMove = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isSeen', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

const DOUBTED_SALE = "operation.obj ->> '$.sale.obj'";
const isOfDoubted = isSameInSql(
  { id: `${DOUBTED_SALE} ->> '$.receiptId'`, draft: `${DOUBTED_SALE} ->> '$.draft'` },
  'kept.obj',
);
const WAITS = `EXISTS (SELECT 1 FROM (
    SELECT obj FROM open_receipt WHERE id = '' UNION ALL SELECT obj FROM deferred_receipt) AS kept WHERE ${isOfDoubted})`;

/** Having found a receipt records no sale, either: as long as its goods wait or are open, they may be paid once more. */
export const seeReceipt = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.isSeen', json('true')), state = iif(${WAITS}, 'open', 'done')
    WHERE id = ? AND kind = 'notice'`,
  params: [id],
});

/** The receipts put aside that may be paid, and nobody has looked for that yet. */
export const UNSEEN_ASIDE = `SELECT id FROM deferred_receipt AS kept WHERE EXISTS (
  SELECT 1 FROM operation
  WHERE state = 'open' AND kind = 'notice' AND operation.obj ->> 'kind' = 'maybe-paid'
    AND operation.obj -> 'isSeen' IS NULL AND ${isOfDoubted})`;

/** What he has looked for, and whose goods have gone since. */
export const endSeen = (): Statement => ({
  sql: `UPDATE operation SET state = 'done' WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'maybe-paid'
    AND obj -> 'isSeen' IS NOT NULL AND NOT ${WAITS}`,
  params: [],
});

/** The terminal knows nothing of it: nobody asks again. */
export const forgetMove = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isForgotten', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/** The terminal has printed others since: that it shows no slip of this one says nothing any more. */
export const forgetSlip = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_remove(obj, '$.slipThen') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/** The slip of another account, whose payments stand in a journal of its own: it has covered those of all doubts before. */
export function knowSlip({ id, at, slip }: { id: string; at: number; slip: string }): Statement[] {
  const sql = `UPDATE operation SET obj = json_remove(obj, '$.slipThen')
    WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'doubted' AND obj ->> 'at' < ?`;
  const request = { id, sum: kopecks(0), direction: 'undo' } as const;
  const known = { kind: 'doubted', at, name: '', slipThen: slip, request } as const;
  return [{ sql, params: [at] }, keepNotice(NO_SHIFT, known, id, 'done')];
}

/** The code's record becomes one of its money, unless a sale has taken it by now. */
export const oweForCode = (id: string, notice: Extract<Notice, { kind: 'owed' }>): Statement => ({
  sql: "UPDATE operation SET kind = 'notice', obj = ? WHERE id = ? AND kind = 'qr-code'",
  params: [JSON.stringify(notice), id],
});

export const answerNotice = (id: string): Statement => ({
  sql: "UPDATE operation SET state = 'done' WHERE id = ? AND kind = 'notice'",
  params: [id],
});
