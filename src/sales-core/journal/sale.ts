import { ServicePath, type ServiceSale } from '#api/contract.ts';
import type { ReceiptTrace } from '#fiscal/find-receipt.ts';
import type { FiscalParams, FiscalReceiptRecord, LastReceipt } from '#fiscal/records.ts';
import type { PaidReceipt } from '#payments/model/contract.ts';
import { nameOfPayType } from '#payments/model/eps.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { PaymentOrigin, TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import type { PouredKeg } from '#receipt/counters.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import type { Kopecks } from '#shared/domain/money.ts';

/** What each kind of trade does with the customer's money, and where its document goes. */
export const DEALS = {
  sale: { money: 'take', path: ServicePath.sale },
  return: { money: 'give', path: ServicePath.salesReturn },
  /** A customer pays off what he owes. */
  debt: { money: 'take', path: ServicePath.debtRepayment },
  /** A customer leaves money for a later purchase. */
  deposit: { money: 'take', path: ServicePath.advancePayment },
} as const satisfies Record<string, { money: 'take' | 'give'; path: string }>;

export type DealKind = keyof typeof DEALS;

/** The sign of a deal's money in the till; a return takes it out. */
export const signOf = (direction: DealKind) => (DEALS[direction].money === 'take' ? 1 : -1);

type Way = {
  /** The figure of the shift that this way adds to; "prepaid" was counted when it came. */
  readonly figure: 'cash' | 'noncash' | 'debt' | 'prepaid';
  /** The sum of the service's document that this way adds to. */
  readonly field: 'cash' | 'noCash' | 'qr' | 'debt' | undefined;
  /**
   * Who moves the money, in both directions: only the connected terminal is asked for it. "drawer": the cashier, like
   * cash; "terminal": another one, which the register doesn't know; "module": the fiscal module of Uzbekistan, together
   * with the receipt.
   */
  readonly movedBy: 'drawer' | 'connected-terminal' | OwedAt | undefined;
  /** The way in which the money goes back with the goods; `undefined` where none has come yet. */
  readonly back: SalePayment['way'] | undefined;
};
type OwedAt = NonNullable<PaidReceipt['owedAt']>;

/** How one part of the sum is paid. A QR payment was made before the sale began. */
export const WAYS = {
  cash: { figure: 'cash', field: 'cash', movedBy: 'drawer', back: 'cash' },
  card: { figure: 'noncash', field: 'noCash', movedBy: 'connected-terminal', back: 'card' },
  'recorded-card': { figure: 'noncash', field: 'noCash', movedBy: 'terminal', back: 'recorded-card' },
  qr: { figure: 'noncash', field: 'qr', movedBy: 'bank', back: 'recorded-qr' },
  /** What goes back of a payment by QR code: the service sends no money, somebody does it at the bank. */
  'recorded-qr': { figure: 'noncash', field: 'qr', movedBy: 'bank', back: 'recorded-qr' },
  /** By an application of Uzbekistan. */
  eps: { figure: 'noncash', field: 'qr', movedBy: 'module', back: 'eps' },
  /** By gift card, or in advance for an order: nobody else could give that money back. */
  prepaid: { figure: 'prepaid', field: undefined, movedBy: undefined, back: 'cash' },
  debt: { figure: 'debt', field: 'debt', movedBy: undefined, back: undefined },
} as const satisfies Record<SalePayment['way'] | 'qr' | 'prepaid' | 'debt', Way>;

export type PaymentWay = keyof typeof WAYS;

export const asksTerminal = (way: PaymentWay) => WAYS[way].movedBy === 'connected-terminal';

/** The ways whose money is moved there. */
export const waysBy = (mover: Way['movedBy']) =>
  (Object.keys(WAYS) as PaymentWay[]).filter((way) => WAYS[way].movedBy === mover);

/** The sum of the payments that add to this figure, or to this field of the document. */
export const sumOf = (payments: readonly Payment[], place: 'figure' | 'field', name: string): Kopecks =>
  payments.reduce((sum, part) => (WAYS[part.way][place] === name ? sum + part.sum : sum), 0) as Kopecks;

/** What is known where only the cashier has told that no money has moved. */
export interface Denial {
  /** The terminal's last slip at that moment: the cashier saw it when saying no. */
  readonly slipThen?: string;
  /** The terminal knows nothing of the operation, and isn't asked again: what has become of it is seen in totals alone. */
  readonly isForgotten?: true;
  /** Nobody has said yet whether the money has moved: the receipt waits for the terminal's word. */
  readonly isLeft?: true;
}
type DeniedUndo = Denial & { readonly id: string };

export type PaymentState =
  | { readonly kind: 'planned' }
  /** The terminal was asked to move the money and has not answered: ask what became of the id, never charge again. */
  | { readonly kind: 'asked' }
  /** `deniedUndo`: an attempt to give the money back; only the cashier has told that it came to nothing. */
  | { readonly kind: 'moved'; readonly slip?: TerminalSlip; readonly deniedUndo?: DeniedUndo }
  | ({ readonly kind: 'refused'; readonly isDoubted?: true } & Denial)
  /** The money goes back under an id of its own; `slip` is that of the payment being undone. */
  | { readonly kind: 'undoing'; readonly id: string; readonly slip?: TerminalSlip }
  /** `slip`: the slip of the way back. */
  | ({ readonly kind: 'undone'; readonly slip?: TerminalSlip } & Pick<Denial, 'isLeft'>);

export interface Payment {
  readonly id: string;
  readonly way: PaymentWay;
  readonly sum: Kopecks;
  /** The payment that a return gives back. */
  readonly origin?: PaymentOrigin;
  /** Only recorded here: the cashier gives the money back in the menu of the connected terminal, whose totals hold it. */
  readonly isByMenu?: true;
  /** When the terminal was asked to move the money; absent in what an earlier version has kept. */
  readonly askedAt?: number;
  /** The terminal's totals were compared while nobody knew of this money: nobody compares them for it again. */
  readonly isCompared?: true;
  readonly state: PaymentState;
}

/** What the fiscal register has told of a printed receipt. */
export interface FiscalData {
  /** Absent when only the cashier could tell that the receipt is printed. */
  readonly lastdoc?: LastReceipt;
  readonly fiscalParams: FiscalParams;
  /** The fiscal module has refused the receipt, after the cashier had said to see it. */
  readonly isRefused?: true;
  /** The tax office of Uzbekistan doesn't know the receipt by its number: a return can't name it. */
  readonly isUnknown?: true;
}

export type PrintState = {
  /**
   * What a fiscal register told before this receipt, which then broke down over it: only the cashier has told whether it
   * has registered the receipt.
   */
  readonly former?: ReceiptTrace & { readonly isSeen?: true };
} & PrintStep;

type PrintStep =
  /** `isDoubted`: the receipt may be registered, also paid by an application, though the cashier has seen nothing of it. */
  | { readonly kind: 'planned'; readonly isDoubted?: true }
  /**
   * `before`: what the fiscal register told of its last receipt at that moment. `refusal`: what the fiscal module has said
   * to a return that it may have registered before; the cashier is still to tell.
   */
  | { readonly kind: 'printing'; readonly before: ReceiptTrace; readonly refusal?: string }
  | { readonly kind: 'printed'; readonly fiscal: FiscalData };

/** One fiscal receipt; a sale over several tax systems has several. */
export interface PlannedReceipt {
  readonly id: string;
  readonly total: Kopecks;
  readonly record: FiscalReceiptRecord;
  readonly state: PrintState;
}

export interface Sale {
  readonly id: string;
  readonly direction: DealKind;
  readonly at: number;
  /** The shift in which the sale counts: the one in which it is printed. */
  readonly shiftId: string;
  readonly payments: readonly Payment[];
  readonly receipts: readonly PlannedReceipt[];
  readonly body: {
    /** What the service gets, but for what is known only after the print. */
    readonly document: Omit<ServiceSale, 'fiscal' | 'shiftId'>;
    /** Of money without goods: what the service gets instead, but for the shift. */
    readonly record?: object;
    /** The pack that each row of the document was sold in; absent in older sales. */
    readonly packIds?: readonly (string | null)[];
    /** The keg that each row was poured from; absent where none was, and in older sales. */
    readonly kegs?: readonly (PouredKeg | null)[];
    /** What was taken off each row of the document; absent in older sales, of which only receipts tell it. */
    readonly discounts?: readonly number[];
    readonly change: Kopecks;
    /** Of a return that is only recorded here: the program of Uzbekistan's fiscal module takes the receipt back. */
    readonly isOwedToModule?: true;
  };
  /** Who brings money without goods, by name. */
  readonly buyer?: string;
  /** The gift card that pays a part of the sum, as the service has told; it comes back with the receipt. */
  readonly giftCard?: GiftcardDetails;
  /** The cash that the customer has given before, beside a card that didn't pay: it lies in the drawer. */
  readonly cashTaken?: Kopecks;
  /** What may have been taken from the customer's card before, on a terminal that the register doesn't know. */
  readonly cardTaken?: Kopecks;
  /** The id of its receipt; absent of money without goods, and in what an older version has kept. */
  readonly receiptId?: string;
  /** The receipt as text, to be shown again when nothing has come of the sale; a sale that is done has none. */
  readonly draft?: string;
}

/** The cash that a sale takes, before it gives change; a return takes none. */
export const cashPaid = ({ direction, payments, body }: Sale) =>
  (DEALS[direction].money === 'take' ? sumOf(payments, 'figure', 'cash') + body.change : 0) as Kopecks;

/** What is paid by a card on a terminal that the register doesn't know. */
export const cardRecorded = ({ direction, payments }: Sale) =>
  (DEALS[direction].money === 'take'
    ? payments.reduce((sum, part) => (part.way === 'recorded-card' ? sum + part.sum : sum), 0)
    : 0) as Kopecks;

/** All that the customer has given: it lies in the drawer, whatever comes of the sale. */
export const cashGiven = (sale: Sale) => Math.max(sale.cashTaken ?? 0, cashPaid(sale)) as Kopecks;

const LONGEST_NAME = 60;

/**
 * The shift's number with the receipt's, as the fiscal register has printed them: it counts by itself, and not what has no
 * fiscal receipt.
 */
export function numberOnPaper({ receipts: [receipt] }: Sale): string | undefined {
  if (receipt?.state.kind !== 'printed') return undefined;
  const { fiscalParams, lastdoc } = receipt.state.fiscal;
  return fiscalParams.shiftNumber && lastdoc?.num ? `${fiscalParams.shiftNumber}-${lastdoc.num}` : undefined;
}

export const shorten = (name: string, longest = LONGEST_NAME) =>
  name.length > longest ? `${name.slice(0, longest)}…` : name;

/** What tells a sale to the cashier: whose money it is, where there are no goods, and its comment, else what is on its receipts. */
export function nameOf({ body, receipts, draft, buyer }: Sale): string {
  const printed = receipts.flatMap(({ record }) => record.positions.map(({ name }) => name));
  // Where nothing is printed, the receipt under the cashier's hands tells the goods until it is sold.
  const goods = printed.length === 0 && draft !== undefined ? nameOfDraft(draft) : printed.join(', ');
  return shorten([buyer, body.document.description || goods].filter(Boolean).join(', '));
}

/** The same of a receipt that isn't sold yet. */
export function nameOfDraft(draft: string): string {
  const { description, positions } = readReceipt(draft);
  return shorten(description || positions.map(({ assortment }) => assortment.name).join(', '));
}

const payTypeOf = ({ receipts }: Pick<Sale, 'receipts'>) => receipts[0]?.record.receiptDetails?.payType;

/** Where money goes back that a return only records. */
export function owedAt(way: PaymentWay): OwedAt | undefined {
  const { movedBy } = WAYS[way];
  return movedBy === 'drawer' || movedBy === 'connected-terminal' ? undefined : movedBy;
}

/** What somebody has still to give back elsewhere. */
export const owedParts = ({ direction, payments, body }: Sale): readonly Payment[] =>
  DEALS[direction].money === 'take'
    ? []
    : payments.filter(({ way }) => (way === 'eps' ? body.isOwedToModule : owedAt(way)));

/** Whether the fiscal module of Uzbekistan moves its money together with the receipt. */
export const isByApp = (sale: Pick<Sale, 'receipts'>) => payTypeOf(sale) !== undefined;

/** The application of Uzbekistan that the money of this sale goes through, as the customer knows it. */
export const appOf = (sale: Pick<Sale, 'receipts'>) => nameOfPayType(payTypeOf(sale));

/** True once money is outside our hands: from here a sale only goes forward, or everything is given back. */
export function hasMoneyMoved(sale: Sale): boolean {
  return sale.payments.some(({ state }) => state.kind === 'moved' || state.kind === 'undoing');
}
