import type { ReceiptTrace } from '#fiscal/find-receipt.ts';
import { type PaidReceipt, unneededCard } from '#payments/model/contract.ts';
import type { MoveRequest, TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { dueOf } from '#receipt/receipts.ts';
import { isSameInSql, isSameReceipt, keyOf, keyOfDraft } from '#receipt/same-receipt.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { calcGiftCardsCoverage, type GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { Statement } from './database.ts';
import { DEAL_KINDS, isOfKept, listed, saveOperation } from './operations.ts';
import {
  appOf,
  asksTerminal,
  cardRecorded,
  cashGiven,
  cashPaid,
  DEALS,
  type DealKind,
  type Denial,
  nameOf,
  owedAt,
  owedParts,
  type PrintState,
  type Sale,
  sumOf,
  waysBy,
} from './sale.ts';
import { SALE_VERSION, type StoredRow } from './stored-sale.ts';

type OwedAt = PaidReceipt['owedAt'];

/** What the cashier has to hear and to answer: the notice stands in the journal until then. */
export type Notice =
  /** A customer has paid by QR code and gets the money back: no receipt takes it. */
  | {
      readonly kind: 'owed';
      readonly sum: Kopecks;
      readonly paymentId: string;
      /** When the customer was shown the code. */
      readonly at?: number;
      /** The number of the receipt that the customer's goods were sold with all the same. */
      readonly receipt?: string;
    }
  /** Goods have come back: the return is recorded, and its money is still to be sent to the customer. */
  | {
      readonly kind: 'owed-for-return';
      readonly sum: Kopecks;
      readonly paymentId?: string;
      /** When the return was made, and its number; absent in what an earlier version has kept. */
      readonly at?: number;
      readonly receipt?: string;
      /** The buyer, where he was named, and the goods. */
      readonly whose?: string;
      /**
       * The money goes back in the menu of the terminal where the customer has paid; else by the bank that took the payment
       * by QR code.
       */
      readonly isToCard?: true;
      /** The money goes back in the program of Uzbekistan's fiscal module, to the application that has paid. */
      readonly isInModule?: true;
    }
  /**
   * The cashier has seen a QR code or an application pay, and nobody has paid: the goods are gone, and their receipt waits
   * for money.
   */
  | {
      readonly kind: 'code-unpaid';
      readonly sum: Kopecks;
      /** The application, and what the fiscal module has said. */
      readonly app?: string;
      readonly advice?: string;
      /** When the customer was shown the code. */
      readonly at: number;
      readonly name: string;
      readonly draft: string;
      readonly receiptId?: string;
    }
  /**
   * A code has paid a receipt that the cashier was taking other money for: by now the next receipt may be on the screen.
   */
  | {
      readonly kind: 'paid-already';
      /** The cash that the cashier has said to have got. */
      readonly cash: Kopecks;
      /** The number of the receipt; absent, like the rest, in what an earlier version has kept. */
      readonly receipt?: string;
      readonly sum?: Kopecks;
      readonly goods?: string;
    }
  /** A customer has given cash for a receipt, and it was cleared or deleted; `at`: when it stood there last. */
  | CashLeft
  /** A card may have been charged for such a receipt, on a terminal that the register doesn't know. */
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
      /** The cash that goes over the counter; whoever saw no end may not have come to it. */
      readonly cash?: Kopecks;
      readonly owedAt?: OwedAt;
    }
  /** The fiscal module doesn't have a receipt that the cashier has said to be there. */
  | {
      readonly kind: 'refused-late';
      readonly sum: Kopecks;
      readonly at: number;
      readonly name: string;
      /** Why the module has refused the receipt; absent where the number of the next one has told. */
      readonly advice?: string;
      /** The application that was to give money back together with that receipt: it hasn't. */
      readonly app?: string;
    }
  | ReceiptLeft
  /** Another fiscal register has taken the place of the one with this number, whose shift was still open. */
  | { readonly kind: 'shift-left'; readonly register: string; readonly leftShiftId?: string }
  | DoubtedMove
  | MaybePaid;

/**
 * A fiscal register has broken down over this receipt. Once it is connected again it tells whether it has registered the
 * receipt, and whether the cashier was right about that.
 */
export interface ReceiptLeft {
  readonly kind: 'receipt-left';
  readonly sum: Kopecks;
  readonly at: number;
  readonly name: string;
  /** What it told before; `isSeen`: the cashier has seen the paper. */
  readonly former: ReceiptTrace & { readonly isSeen?: true };
  /** The cashier was wrong: the number of the fiscal document that is one too many, or nothing where one is missing. */
  readonly number?: string | null;
}

interface CashLeft {
  readonly kind: 'cash-left';
  readonly sum: Kopecks;
  readonly at: number;
  readonly name?: string;
  /** What the cash was given for where there is no receipt, and by whom. */
  readonly deal?: DealKind;
  readonly buyerId?: string;
}

/**
 * A card operation of which only the cashier has told what became of it. The terminal may tell otherwise later, and the
 * cashier hears of that.
 */
export interface DoubtedMove extends Denial {
  readonly kind: 'doubted';
  /** The cashier has said that the money did move: nobody asks again, and only the terminal's totals can tell otherwise. */
  readonly isBelieved?: true;
  /** The cashier has seen that the card has paid the receipt, which is sold as soon as no other customer is served. */
  readonly isVouched?: true;
  /** The shift ended, and the customer hadn't come for the money: the history tells of it by the sale or the return. */
  readonly isGone?: true;
  /** The cashier has only recorded the return, and gives the money back in the terminal's own menu. */
  readonly isRecorded?: true;
  /** The terminal's totals have shown that the money didn't move, though the cashier has said so. */
  readonly isWrong?: true;
  /** The number of the receipt that this money was taken for, or given back. */
  readonly receipt?: string;
  readonly request: MoveRequest;
  readonly at: number;
  readonly name: string;
  /** The receipt as text, where nothing has come of its sale, and its id; an earlier version has kept no id. */
  readonly draft?: string;
  readonly receiptId?: string;
  /** The gift card that was to pay a part of the receipt, as the service had told of it. */
  readonly giftCard?: GiftcardDetails;
  /** What stood on the receipt; absent of a return, and in what an earlier version has kept. */
  readonly goods?: string;
  /**
   * The goods were paid for otherwise, by the receipt with this number: this money counts for no other one, and goes back.
   */
  readonly paidBy?: string;
  /** When the receipt was put aside, where it still waits: it alone takes this money then. Told by the journal. */
  readonly asideAt?: number;
  /** The cash that was given for that receipt, and lies in the drawer. */
  readonly asideCash?: Kopecks;
  /** What the terminal has told later. `isCopy`: its last slip, which may be that of another operation. */
  readonly slip?: TerminalSlip;
  /**
   * The cashier has looked at such a copy: from then on only whoever pays the same receipt is asked about it, and whoever
   * compares the totals.
   */
  readonly isSeen?: true;
  /**
   * The terminal's totals have been compared since the operation: if it has moved money, those totals hold it, and later
   * ones don't.
   */
  readonly isCompared?: true;
  /**
   * The terminal had told no more when its totals were to be compared. `slip`: the totals as it has printed them; where it
   * prints none, only the bank's report has them. `ours`: what cards have brought since the last comparison, without
   * `back`, which they have got. `cancelled`: what has gone back at once, and stands in neither. `owed`: the part of it that
   * came too late for its sale and hasn't gone back. `elsewhere`: sales of a denied sum that are recorded as paid at another
   * terminal. `isShared`: the totals hold payments of another account, too, or another account has compared ours, or a
   * clock that ran ahead has left it open which payments they hold. `since`: when those before were compared. An earlier
   * version has kept only `slip` and `ours`.
   */
  readonly totals?: {
    readonly slip: string | null;
    readonly ours: Kopecks;
    readonly back?: Kopecks;
    readonly cancelled?: Kopecks;
    readonly owed?: Kopecks;
    readonly elsewhere?: Kopecks;
    readonly isShared?: boolean;
    readonly since?: number;
    readonly shifts?: ComparedShifts | null;
  };
}

/**
 * The numbers of the first and the last shift that a comparison covers; one that is still open lasts until the comparison.
 */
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
  /** The whole sale, to be finished if it was paid. */
  readonly sale: Pick<StoredRow, 'json_version' | 'obj'>;
  /** The number of the next receipt tells that this sale has taken a number, too. */
  readonly isRegistered?: true;
  /** The receipt was paid since, by the one with this number: nothing is left to record. */
  readonly paidBy?: string;
  /**
   * The cashier has looked for the receipt while its goods waited: whoever pays them is asked, and the end of the shift
   * reminds of it.
   */
  readonly isSeen?: true;
}

export type KeptNotice = Notice & { readonly id: string };

/** For a notice that concerns no shift. */
const NO_SHIFT = '';

const NOTHING = { cash: kopecks(0), noncash: kopecks(0) };

function keepNotice(shiftId: string, notice: Notice, id = appRandomUUID(), state: 'open' | 'done' = 'open'): Statement {
  const operation = { id, shiftId, kind: 'notice', state, at: Date.now() } as const;
  return saveOperation({ ...operation, ...NOTHING, obj: notice });
}

/** A statement for the sale's own last step. */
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

export const tellOfLeftShift = (register: string, leftShiftId: string) =>
  keepNotice(NO_SHIFT, { kind: 'shift-left', register, leftShiftId });

/** Its shift is the one that is closed here again. */
export const connectedAgain = (register?: string): Statement => ({
  sql: "UPDATE operation SET state = 'done' WHERE state = 'open' AND kind = 'notice' AND obj ->> 'register' = ?",
  params: [register ?? null],
});

/** The cash that lay in the drawer for a sale beforehand, and that the sale hasn't needed. */
export const unneededCash = (sale: Sale) => kopecks(cashGiven(sale) - cashPaid(sale));

type FindBuyer = (uuid: string) => Promise<{ readonly name: string } | undefined>;

/** The buyer, where one was named, and what was paid for. */
async function whoseIs(sale: Sale, findBuyer: FindBuyer): Promise<string> {
  const { counterpartyId } = sale.body.document;
  const name = counterpartyId && (await findBuyer(counterpartyId))?.name;
  return [name, nameOf(sale)].filter(Boolean).join(', ');
}

/** What this buyer has given in cash for a debt, and no repayment has taken yet. */
export async function cashForDebt(journal: { notices(): Promise<readonly KeptNotice[]> }, buyerId?: string) {
  const left = (await journal.notices()).filter(
    (notice): notice is CashLeft & KeptNotice =>
      notice.kind === 'cash-left' && notice.deal === 'debt' && notice.buyerId === buyerId,
  );
  return { ids: left.map(({ id }) => id), sum: kopecks(left.reduce((total, { sum }) => total + sum, 0)) };
}

/** That cash lies in the drawer for the repayment that begins: what the repayment doesn't need is told of anew. */
export const takeCashForDebt = ({ body }: Sale): Statement => ({
  sql: `UPDATE operation SET state = 'done' WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'cash-left'
    AND obj ->> 'deal' = 'debt' AND obj ->> 'buyerId' = ?`,
  params: [body.document.counterpartyId ?? null],
});

function tellOfIntake(sale: Sale, given: { cash?: Kopecks; card?: Kopecks }): Statement[] {
  const givenFor = { deal: sale.direction, buyerId: sale.body.document.counterpartyId };
  return tellOfLeftMoney(given, sale.at, nameOf(sale), givenFor);
}

/**
 * Money without goods has no receipt that would come back with what was given for it. A cashier who still sees the typed
 * sum takes the cash again, unless a card was to pay the rest.
 */
export function tellOfIntakeMoney(sale: Sale, isTypedSum: boolean): Statement[] {
  if (sale.draft !== undefined) return [];
  const isBeside = sumOf(sale.payments, 'figure', 'noncash') > 0;
  const cash = isTypedSum && !isBeside ? sale.cashTaken : cashGiven(sale);
  return tellOfIntake(sale, { cash, card: isTypedSum ? undefined : cardRecorded(sale) });
}

/** `isSeen`: the cashier reads that money beside the change; the window of a repayment doesn't tell it. */
export function tellOfUnneededMoney(sale: Sale, isSeen: boolean): Statement[] {
  const cash = unneededCash(sale);
  if (sale.direction === 'debt') return tellOfIntake(sale, { cash });
  const card = sale.cardTaken && unneededCard(sale.cardTaken, cardRecorded(sale));
  return isSeen ? [] : tellOfLeftMoney({ cash, card }, sale.at, nameOf(sale));
}

export function tellOfLateRefusal(sale: Sale, sum: Kopecks, advice?: string): Statement {
  const about = { sum, at: sale.at, name: nameOf(sale), advice };
  const app = advice !== undefined && sale.direction === 'return' ? appOf(sale) : undefined;
  return keepNotice(sale.shiftId, { kind: 'refused-late', ...about, app });
}

/** Its application has paid nothing, and the receipt waits for other money. */
export const tellOfUnpaid = (sale: Sale, sum: Kopecks, advice: string): Statement =>
  keepNotice(sale.shiftId, {
    ...{ kind: 'code-unpaid', sum, at: sale.at, name: nameOf(sale), draft: sale.draft!, receiptId: sale.receiptId },
    ...{ app: appOf(sale), advice },
  });

/** The fiscal module may have the receipt, though the cashier has seen nothing of it. */
export const isDoubted = (state: PrintState) => state.kind === 'planned' && state.isDoubted;

/**
 * The money that a return leaves to be sent to the customer. The statements go with the return's last step; each notice has
 * the id of its payment.
 */
export async function tellOfOwed(sale: Sale, findBuyer: FindBuyer): Promise<Statement[]> {
  const owed = owedParts(sale);
  if (owed.length === 0) return [];
  const { name: receipt } = sale.body.document;
  const about = { kind: 'owed-for-return', at: sale.at, receipt, whose: await whoseIs(sale, findBuyer) } as const;
  return owed.map(({ id, sum, way, origin }) => {
    const where = { isToCard: owedAt(way) === 'terminal' || undefined, isInModule: way === 'eps' || undefined };
    return keepNotice(sale.shiftId, { ...about, ...where, sum, paymentId: origin?.transactionId }, id);
  });
}

/** A slip of its own is the terminal's word that money has moved; without one the cashier has told of it. */
const isOwnWord = (slip?: TerminalSlip) => slip !== undefined && !slip.isCopy;

/** The receipts of a sale that the fiscal module may have; each notice has the id of its receipt. */
function doubtReceipts(sale: Sale): Statement[] {
  const doubted = sale.receipts.filter(({ state, record }) => isDoubted(state) && record.receiptDetails);
  // Every sale comes by here, and may be long.
  if (doubted.length === 0) return [];
  const stored = { json_version: SALE_VERSION, obj: JSON.stringify(sale) };
  const about = { kind: 'maybe-paid', at: sale.at, name: nameOf(sale), sale: stored } as const;
  return doubted.map(({ id, total }) => keepNotice(sale.shiftId, { ...about, sum: total }, id));
}

const leaveReceipts = (sale: Sale): Statement[] =>
  sale.receipts.flatMap(({ id, total: sum, state: { former } }) => {
    const about = { kind: 'receipt-left', sum, at: sale.at } as const;
    return former ? keepNotice(sale.shiftId, { ...about, name: nameOf(sale), former }, id) : [];
  });

/** The fiscal register has told otherwise than the cashier of a receipt; null: it has none. */
export const findLeftReceipt = (id: string, number: string | null): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.number', ?) WHERE id = ? AND kind = 'notice'",
  params: [number, id],
});

/** What was in doubt counts for a deal now: nobody looks for it again, and it can't be that of another return. */
export const settleNotice = (id: string): Statement => ({
  sql: "UPDATE operation SET state = 'done', obj = json_remove(obj, '$.isRegistered', '$.totals') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

export const markRegistered = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isRegistered', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

const rowsOf = ({ draft }: Payable) => (draft === undefined ? [] : readReceipt(draft).positions);

/**
 * What pays a receipt that was put aside, beside the card: as far as it can, the gift card that was to pay then, and cash the
 * rest.
 */
export function paidBeside({ request, draft, giftCard }: DoubtedMove) {
  const left = kopecks(dueOf(readReceipt(draft!)) - request.sum);
  const { coverage, restSum } = calcGiftCardsCoverage(giftCard && left > 0 ? [giftCard] : [], left);
  return { giftCards: coverage, cash: restSum };
}

/** What is to be paid. A receipt that hasn't been sold yet has no document. */
export type Payable = Pick<Sale, 'direction' | 'draft'> & Partial<Pick<Sale, 'body'>>;

/**
 * The goods of a receipt that is to be paid, in whichever order they were scanned; for money without goods the buyer who
 * brings it.
 */
function goodsOf(sale: Payable, rows = rowsOf(sale)): string | undefined {
  if (DEALS[sale.direction].money === 'give') return undefined;
  if (sale.draft === undefined) return sale.body?.document.counterpartyId;
  const goods = rows.map(({ assortment, quantity }) => `${assortment.id} ${quantity.toFixed()}`);
  return goods.toSorted().join();
}

/** Whether this money was moved for what is to be paid or given back now, however the receipt was changed since. */
export function isMovedFor({ draft, goods }: DoubtedMove, sale: Payable): boolean {
  if (sale.draft === undefined) return draft === undefined && goods !== undefined && goods === goodsOf(sale);
  return draft !== undefined && isSameReceipt(keyOfDraft(draft), keyOfDraft(sale.draft));
}

/** Whether the same goods were to be paid then; an earlier version has kept none. */
export const isForSameGoods = ({ goods }: DoubtedMove, sale: Payable): boolean =>
  goods === undefined || goods === goodsOf(sale);

/**
 * Money of which only the cashier has said that it did move: kept with the cashier's word, for the totals may be compared
 * before the receipt is printed. What they have told of the money by then stays.
 */
export const believe = (sale: Sale): Statement[] =>
  sale.payments.flatMap(({ id, way, sum, origin, state, isCompared, askedAt }) => {
    if (!asksTerminal(way) || state.kind !== 'moved' || isOwnWord(state.slip) || isCompared) return [];
    const request = { id, sum, direction: DEALS[sale.direction].money, origin, askedAt };
    const receipt = sale.body.document.name;
    const about = { kind: 'doubted', at: sale.at, name: nameOf(sale), isBelieved: true, receipt, request } as const;
    const { sql, params } = keepNotice(sale.shiftId, about, id);
    return { sql: `${sql} WHERE operation.obj -> 'isBelieved' IS NULL`, params };
  });

/**
 * The card operations and receipts of a sale that may have moved money, or given it back, though the cashier has said that
 * they did not. The statements go with the end of the sale; each notice has the id of the request.
 */
export const doubt = (sale: Sale): Statement[] => [
  ...doubtReceipts(sale),
  ...leaveReceipts(sale),
  ...sale.payments.flatMap(({ id, way, sum, origin, state, askedAt }) => {
    if (!asksTerminal(way)) return [];
    const about = { kind: 'doubted', at: sale.at, name: nameOf(sale) } as const;
    const keep = (
      request: MoveRequest,
      told: Denial & Pick<DoubtedMove, 'isBelieved' | 'draft' | 'receiptId' | 'giftCard' | 'goods'>,
      state?: 'done',
    ) => keepNotice(sale.shiftId, { ...about, ...told, request }, request.id, state);
    const request = { id, sum, direction: DEALS[sale.direction].money, origin, askedAt };
    if (state.kind === 'undone') {
      const undo = { id, sum, direction: 'undo', askedAt } as const;
      const told = { slipThen: state.slip?.receiptData };
      // The terminal shows this slip until it prints the next one, also where there is nothing to answer.
      return isOwnWord(state.slip) ? keep(undo, told, 'done') : keep(undo, { ...told, isBelieved: true });
    }
    if (state.kind === 'moved') {
      const { slip, deniedUndo } = state;
      if (!deniedUndo) return [];
      const { id, ...denial } = deniedUndo;
      return keep({ id, sum, direction: 'undo', origin: slip ?? {}, askedAt }, denial);
    }
    if (state.kind !== 'refused' || !state.isDoubted) return [];
    const { slipThen, isForgotten, isLeft } = state;
    const { draft, receiptId, giftCard } = sale;
    return keep(request, { slipThen, isForgotten, isLeft, draft, receiptId, giftCard, goods: goodsOf(sale) });
  }),
];

const DOUBTED_SALE = "operation.obj ->> '$.sale.obj'";
const isOfDoubted = isSameInSql(
  { id: `${DOUBTED_SALE} ->> '$.receiptId'`, draft: `${DOUBTED_SALE} ->> '$.draft'` },
  'kept.obj',
);

/** The cashier has said that nothing came of the sale, and goes on with its goods on this receipt. */
export const goOnWith = (id: string, receiptId: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.sale.obj', json_set(${DOUBTED_SALE}, '$.receiptId', ?) || '')
    WHERE id = ? AND kind = 'notice'`,
  params: [receiptId, id],
});

/**
 * The receipt is paid by now: what moves late for an earlier attempt can only go back. The cashier may have cleared the
 * receipt and scanned the goods anew; where another customer has bought the same goods, the money goes back to the first
 * one all the same. Goes with the sale's last step.
 */
export function settleDoubts(sale: Sale): Statement[] {
  // Every sale comes by here, and may be long.
  const paid = sale.draft === undefined ? undefined : readReceipt(sale.draft);
  const isOfPaid = isSameInSql({ id: "obj ->> '$.receiptId'", draft: "obj ->> '$.draft'" }, 'paid.key');
  const sql = `UPDATE operation SET obj = json_set(obj, '$.paidBy', ?)
    WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'doubted' AND obj ->> '$.request.direction' = ?
      AND (EXISTS (SELECT 1 FROM (SELECT ? AS key) AS paid WHERE ${isOfPaid})
        OR obj ->> '$.goods' = ? AND (obj -> 'slip' IS NULL OR obj -> 'draft' IS NULL) AND obj -> 'paidBy' IS NULL)`;
  const { name } = sale.body.document;
  const params = [
    name,
    DEALS[sale.direction].money,
    JSON.stringify(paid ? keyOf(paid) : {}),
    goodsOf(sale, paid?.positions) ?? null,
  ];
  if (!paid) return [{ sql, params }];
  const settleReceipts = `UPDATE operation SET obj = json_set(obj, '$.paidBy', ?)
    WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'maybe-paid'
      AND EXISTS (SELECT 1 FROM (SELECT ? AS obj) AS kept WHERE ${isOfDoubted})`;
  return [
    { sql, params },
    { sql: settleReceipts, params: [name, JSON.stringify(keyOf(paid))] },
  ];
}

/** `isCertain`: the next totals count this return, and nobody asks about it when they lack it. */
function keepRecorded(
  shiftId: string,
  { sum, ...about }: Pick<DoubtedMove, 'at' | 'name'> & { sum: Kopecks },
  isCertain = false,
) {
  const id = appRandomUUID();
  const request = { id, sum, direction: 'give', askedAt: about.at } as const;
  const notice = { kind: 'doubted', isBelieved: true, isRecorded: true, ...about, request } as const;
  return keepNotice(shiftId, notice, id, isCertain ? 'done' : 'open');
}

/** A return that the cashier makes in the terminal's own menu, and may forget there. */
export const doubtRecorded = (sale: Sale): Statement[] =>
  sale.payments
    .filter(({ isByMenu }) => isByMenu)
    .map(({ sum }) => keepRecorded(sale.shiftId, { sum, at: sale.at, name: nameOf(sale) }));

/**
 * Money that came too late for its sale goes back in the terminal's own menu, whether or not a shift is open. Where the totals
 * have shown already that it hadn't gone back, the cashier's second word ends it.
 */
export const doubtGivenBack = ({ name, request: { sum }, isWrong }: DoubtedMove): Statement =>
  keepRecorded(NO_SHIFT, { sum, at: Date.now(), name }, isWrong);

const CARDS = listed(waysBy('connected-terminal'));
const GIVING = listed(Object.keys(DEALS).filter((kind) => DEALS[kind as DealKind].money === 'give'));

/** The terminal hasn't told what became of the operation, nor have its totals been compared since. */
const UNTOLD = `kind = 'notice' AND state = 'open' AND obj ->> 'kind' = 'doubted'
  AND obj -> 'totals' IS NULL AND obj -> 'isCompared' IS NULL AND (obj -> 'slip' IS NULL OR obj ->> '$.slip.isCopy')`;

/** What a clock has dated that ran ahead, and was set right since, lies before the comparison that is told. */
const past = (at: string) => `iif(${at} > (SELECT now FROM told), (SELECT upTo - 1 FROM told), ${at})`;

const ASKED_AT = past("coalesce(obj ->> '$.request.askedAt', obj ->> 'at')");

/**
 * A payment has gone back, as nothing came of its sale: a way back that was denied names its payment. Earlier totals may
 * hold it, where it had moved for another attempt.
 */
const IS_GONE_BACK = "obj ->> '$.request.direction' = 'undo' AND obj -> '$.request.origin' IS NULL";

/** The last comparison of this journal: a row of its own, since no later one may count its money again. */
const COMPARISON = 'terminal-totals';

/** The terminal has compared its totals. */
export interface HeardTotals {
  /** As the terminal has printed them; where it prints none, only the bank's report has them. */
  readonly slip?: string;
  /** They hold payments of another account or store of this workstation, or another one has compared ours. */
  readonly isShared?: boolean;
  /** When the terminal was asked for them by our clock, and when for those before. */
  readonly at?: number;
  readonly before?: number;
}

/**
 * From now on only the terminal's totals can tell of the operations that it hasn't told of. They hold what it was asked for
 * between the last comparison and this one: also what has moved for a sale that is unfinished or was finished in the next
 * shift, and what came too late for its sale, whether or not that is still owed. Money that went back in the terminal's menu
 * counts when that is compared. Where nobody has heard of the comparison before, a part of the money stands in its totals.
 * A shift that has ended after the next one began was dated by a clock that ran ahead: our sum may be wrong then.
 */
export function leaveToTotals({ slip, isShared = false, at = Date.now(), before = 0 }: HeardTotals): Statement[] {
  const sql = `WITH told AS (SELECT ? AS slip, ? AS isShared, ? AS upTo, ? AS before, ? AS now),
    span AS (SELECT upTo, coalesce(
      (SELECT obj ->> 'at' FROM operation WHERE id = '${COMPARISON}'),
      (SELECT min(opened) FROM shift
        WHERE id IN (SELECT shift_id FROM operation WHERE ${UNTOLD}) OR obj -> 'isReconciliationMissing' IS NOT NULL), 0) AS since FROM told),
    later AS (SELECT shift.* FROM shift, span WHERE ifnull(closed, upTo) >= since),
    uncompared AS (SELECT later.* FROM later, span WHERE opened < upTo),
    dealt AS (
      SELECT value ->> 'id' AS id, iif(deal.kind IN (${GIVING}), -1, 1) * (value ->> 'sum') AS sum,
        ${past("coalesce(value ->> 'askedAt', deal.at)")} AS askedAt
      FROM operation AS deal, json_each(deal.obj, '$.payments')
      WHERE deal.shift_id IN (SELECT id FROM later) AND deal.kind IN (${DEAL_KINDS})
        AND value ->> 'way' IN (${CARDS}) AND value ->> '$.state.kind' = 'moved'),
    late AS (
      SELECT state, iif(obj ->> '$.request.direction' = 'take', 1, -1) * (obj ->> '$.request.sum') AS sum
      FROM operation, span WHERE kind = 'notice' AND obj ->> 'kind' = 'doubted' AND id NOT IN (SELECT id FROM dealt)
        AND ${ASKED_AT} < upTo
        AND (${ASKED_AT} >= since AND (state = 'done' AND obj -> 'isRecorded' IS NOT NULL
            OR obj -> 'slip' IS NOT NULL AND obj ->> '$.slip.isCopy' IS NULL)
          OR ${ASKED_AT} < since AND obj ->> 'at' >= since AND ${IS_GONE_BACK}
          OR obj -> 'isRecorded' IS NOT NULL AND ${UNTOLD})),
    unsure AS (
      SELECT 1 FROM told, span WHERE isShared OR before > since
      UNION ALL SELECT 1 FROM operation, span WHERE id = '${COMPARISON}' AND obj ->> 'at' > upTo
      UNION ALL SELECT 1 FROM later JOIN shift AS own USING (id)
        JOIN shift AS next ON next.rowid > own.rowid AND next.opened < own.closed),
    moved AS (SELECT sum FROM dealt, span WHERE askedAt >= since AND askedAt < upTo UNION ALL SELECT sum FROM late)
    UPDATE operation SET obj = json_set(obj, '$.isCompared', json('true'), '$.totals', json_object(
      'slip', (SELECT slip FROM told), 'isShared', json(iif(EXISTS (SELECT 1 FROM unsure), 'true', 'false')),
      'since', (SELECT since FROM span), 'ours', (SELECT coalesce(sum(sum), 0) FROM moved),
      'back', (SELECT coalesce(-sum(sum), 0) FROM moved WHERE sum < 0),
      'cancelled', (SELECT coalesce(sum(obj ->> '$.request.sum'), 0) FROM operation, span
        WHERE kind = 'notice' AND state = 'done' AND obj ->> 'kind' = 'doubted' AND ${IS_GONE_BACK}
          AND obj -> 'isBelieved' IS NULL
          AND ${ASKED_AT} >= since AND ${ASKED_AT} < upTo),
      'owed', (SELECT coalesce(sum(sum), 0) FROM late WHERE state = 'open' AND sum > 0),
      'elsewhere', (SELECT coalesce(sum(value ->> 'sum'), 0) FROM operation AS deal, json_each(deal.obj, '$.payments')
        WHERE deal.shift_id IN (SELECT id FROM uncompared) AND deal.kind = 'sale' AND value ->> 'way' = 'recorded-card'
          AND value ->> 'sum' IN (SELECT obj ->> '$.request.sum' FROM operation
            WHERE ${UNTOLD} AND obj -> 'isBelieved' IS NULL AND obj ->> '$.request.direction' = 'take')),
      'shifts', json((SELECT json_object('first', min(obj ->> 'number'), 'last', max(obj ->> 'number'),
        'from', min(opened), 'to', max(ifnull(closed, upTo))) FROM uncompared, span HAVING count(*) > 0))))
    WHERE ${UNTOLD} AND ${ASKED_AT} < (SELECT upTo FROM span)`;
  const comparison = { id: COMPARISON, shiftId: NO_SHIFT, kind: 'notice', state: 'done', at, ...NOTHING } as const;
  return [
    { sql, params: [slip ?? null, Number(isShared), at, before, Math.max(Date.now(), at)] },
    saveOperation({ ...comparison, obj: { kind: 'compared', at } }),
  ];
}

/**
 * What the cashier has told wrong of this operation is known now: its money is on both sides of a comparison that was put
 * off. Where a payment was cancelled, our sums held neither.
 */
export const countInTotals = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.totals.ours', (obj ->> '$.totals.ours') + brought,
      '$.totals.back', (obj ->> '$.totals.back') - iif(direction = 'take' OR direction = 'undo' AND isBelieved, 0, brought))
    FROM (SELECT obj -> 'totals' AS totals, obj ->> '$.request.direction' AS direction,
      obj -> 'isBelieved' IS NOT NULL AS isBelieved,
      iif(obj ->> '$.request.direction' = 'take', 1, -1) * iif(obj -> 'isBelieved' IS NULL, 1, -1)
        * (obj ->> '$.request.sum') AS brought FROM operation WHERE id = ?)
    WHERE state = 'open' AND kind = 'notice' AND obj -> 'totals' = totals`,
  params: [id],
});

/** What the terminal has told itself needs no comparison of totals. */
export const confirmMove = (id: string, slip: TerminalSlip): Statement => ({
  sql: `UPDATE operation SET obj = json_set(${slip.isCopy ? 'obj' : "json_remove(obj, '$.totals', '$.isSeen', '$.isForgotten')"}, '$.slip', json(?))
    WHERE id = ? AND kind = 'notice' AND state = 'open'`,
  params: [JSON.stringify(slip), id],
});

/**
 * The cashier has seen the money of one attempt, and the terminal tells it of another one for the same receipt: it is the
 * same money. Of the first attempt nothing is known again.
 */
export function countInstead(
  sale: Pick<Sale, 'id' | 'payments'>,
  believed: KeptNotice,
  told: DoubtedMove & KeptNotice,
  slip: TerminalSlip,
): Statement[] {
  const path = `$.payments[${sale.payments.findIndex(({ id }) => id === believed.id)}]`;
  return [
    answerNotice(told.id),
    {
      sql: "UPDATE operation SET obj = json_set(json_remove(obj, '$.isBelieved'), '$.paidBy', ?) WHERE id = ? AND kind = 'notice'",
      params: [told.paidBy!, believed.id],
    },
    {
      sql: 'UPDATE operation SET obj = json_set(obj, ?, ?, ?, json(?)) WHERE id = ?',
      params: [`${path}.id`, told.id, `${path}.state.slip`, JSON.stringify(slip), sale.id],
    },
  ];
}

/**
 * The terminal's totals have shown that the cashier was wrong: money has moved late, or hasn't moved at all. `slip`: what the
 * terminal has shown of it by then.
 */
export const correctMove = ({ id, isBelieved }: DoubtedMove & KeptNotice, slip?: TerminalSlip): Statement =>
  isBelieved
    ? {
        sql: `UPDATE operation SET obj = json_set(json_remove(obj, '$.totals'), '$.isWrong', json('true'))
          WHERE id = ? AND kind = 'notice'`,
        params: [id],
      }
    : confirmMove(id, { ...slip, isCopy: undefined });

/** Money that is still to go back in the terminal's menu stands in its next totals. */
export const compareAgain = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_remove(obj, '$.totals', '$.isCompared') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/**
 * The cashier has looked at the copy of a slip, which moves no money: it may still count for its receipt, or go back. By then
 * the totals may have told more.
 */
export const seeMove = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.isSeen', json('true'))
    WHERE id = ? AND kind = 'notice' AND obj ->> '$.slip.isCopy'`,
  params: [id],
});

const waits = (isOfIt: string) => `EXISTS (SELECT 1 FROM (
    SELECT obj FROM open_receipt WHERE id = '' UNION ALL SELECT obj FROM deferred_receipt) AS kept WHERE ${isOfIt})`;

/**
 * The cashier has found the receipt, which records no sale: as long as its goods wait or are open, somebody may pay them
 * once more.
 */
export const seeReceipt = (id: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(obj, '$.isSeen', json('true')), state = iif(${waits(isOfDoubted)}, 'open', 'done')
    WHERE id = ? AND kind = 'notice'`,
  params: [id],
});

/**
 * Whether `kept`, a receipt that was put aside, outlives its shift: another terminal has charged a card for it, it may be paid
 * already, and nobody has looked for that yet, or its goods have left unpaid.
 */
export const STAYS = `(coalesce(kept.obj ->> '$.card', 0) > 0 OR EXISTS (
  SELECT 1 FROM operation
  WHERE state = 'open' AND kind = 'notice' AND operation.obj -> 'isSeen' IS NULL AND CASE operation.obj ->> 'kind'
    WHEN 'maybe-paid' THEN ${isOfDoubted}
    WHEN 'doubted' THEN (operation.obj -> 'isLeft' IS NOT NULL OR operation.obj -> 'slip' IS NOT NULL) AND ${isOfKept}
    WHEN 'code-unpaid' THEN ${isOfKept} END))`;

/** Ends the notices of receipts that have gone since: the cashier has looked for them, or they were paid otherwise. */
export const endSeen = (): Statement => ({
  sql: `UPDATE operation SET state = 'done' WHERE state = 'open' AND kind = 'notice' AND CASE obj ->> 'kind'
    WHEN 'maybe-paid' THEN obj -> 'isSeen' IS NOT NULL AND NOT ${waits(isOfDoubted)}
    WHEN 'code-unpaid' THEN NOT ${waits(isOfKept)} END`,
  params: [],
});

/** The customer has left without this money. Without a sale or return that tells of it nobody would find it again. */
export const leaveOwed = ({ id, paidBy, request }: DoubtedMove & KeptNotice): Statement =>
  paidBy === undefined && request.direction !== 'give'
    ? answerNotice(id)
    : {
        sql: "UPDATE operation SET obj = json_set(obj, '$.isGone', json('true')) WHERE id = ? AND kind = 'notice'",
        params: [id],
      };

/** The terminal knows nothing of the operation: nobody asks it again. */
export const forgetMove = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isForgotten', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/** The receipt with this number has settled what the money was for: it counts for no other one, and goes back. */
export const settleOtherwise = (id: string, paidBy: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.paidBy', ?) WHERE id = ? AND kind = 'notice'",
  params: [paidBy, id],
});

/**
 * The next customer has paid what the terminal still asked for: the receipt waits for a card again, and the money goes back to
 * whoever has the receipt with this number.
 */
export const takeFromReceipt = (id: string, paidBy: string): Statement => ({
  sql: `UPDATE operation SET obj = json_set(json_remove(obj, '$.draft', '$.receiptId', '$.isLeft', '$.goods'), '$.paidBy', ?)
    WHERE id = ? AND kind = 'notice'`,
  params: [paidBy, id],
});

/** The cashier has seen that the card has paid a receipt that waits. */
export const vouchFor = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_set(obj, '$.isVouched', json('true')) WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/** The cashier has said now that the money hasn't moved. */
export const denyMove = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_remove(obj, '$.isLeft', '$.isVouched') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/** No slip tells of the operation any more, nor that there was none: the terminal has printed others since. */
export const forgetSlip = (id: string): Statement => ({
  sql: "UPDATE operation SET obj = json_remove(obj, '$.slipThen', '$.slip', '$.isSeen') WHERE id = ? AND kind = 'notice'",
  params: [id],
});

/**
 * Another account, whose payments stand in a journal of its own, has printed this slip: it covers those of all doubts
 * before.
 */
export function knowSlip({ id, at, slip }: { id: string; at: number; slip: string }): Statement[] {
  const sql = `UPDATE operation SET obj = json_remove(obj, '$.slipThen')
    WHERE state = 'open' AND kind = 'notice' AND obj ->> 'kind' = 'doubted' AND obj ->> 'at' < ?`;
  const request = { id, sum: kopecks(0), direction: 'undo' } as const;
  const known = { kind: 'doubted', at, name: '', slipThen: slip, request } as const;
  return [{ sql, params: [at] }, keepNotice(NO_SHIFT, known, id, 'done')];
}

/** The record of a QR code becomes a notice of its money, unless a sale has taken the money by now. */
export const tellOfCode = (id: string, notice: Extract<Notice, { kind: 'owed' | 'code-unpaid' }>): Statement => ({
  sql: "UPDATE operation SET kind = 'notice', obj = ? WHERE id = ? AND kind = 'qr-code'",
  params: [JSON.stringify(notice), id],
});

export const answerNotice = (id: string): Statement => ({
  sql: "UPDATE operation SET state = 'done' WHERE id = ? AND kind = 'notice'",
  params: [id],
});
