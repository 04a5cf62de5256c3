import type { PaidWays } from '#payments/model/contract.ts';
import type { NoncashWay, PaymentParts } from '#payments/model/sale-payment.ts';
import { numberOf, type PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { asksTerminal, owedAt, type PlannedReceipt, type Sale, sumOf, WAYS } from '../../journal/sale.ts';
import { codesByProduct, type KeptRow, priceOf, thousandths } from './take-back.ts';

/** A sale with what came back of it. */
export interface Known {
  readonly sale: Sale;
  readonly returns: readonly Sale[];
  /** What the card that has repaid this sale has got back for other sales. */
  readonly backForOthers?: number;
}

/** The part of a sold row that comes back. */
export interface BackPart {
  readonly row: KeptRow;
  readonly quantity: number;
  readonly marks: readonly string[];
}

/** The terminal that is connected, as a return to a card sees it. */
export interface ReturnTerminal {
  /** Names the terminal's provider: no other one can give the money back. */
  readonly filename?: string;
  /** The terminal gives back a part of a payment, too. */
  readonly allowsPart: boolean;
}

/** How the money of a return goes back. */
export interface ReturnPlan {
  readonly sum: Kopecks;
  readonly cash: Kopecks;
  readonly noncash: Kopecks;
  /** The most that may go back without cash. */
  readonly cardLimit: number;
  /** The way of what isn't cash; the cashier gives back what the return only records. */
  readonly way: NoncashWay | 'eps';
  /** Part of the cash was paid before the sale, in this way. */
  readonly prepaidBy?: 'gift-card' | 'order';
  /** Why the card doesn't get what it paid, or who has to take the receipt back first. */
  readonly obstacle?: 'part' | 'other-terminal' | 'bank' | 'module';
  readonly isNonFiscal: boolean;
}

/** The card payment of a sale, as its terminal finds it again. */
export function originOf({ payments, shiftId }: Sale, currentShiftId: string): PaymentOrigin | undefined {
  const states = payments.filter(({ way }) => asksTerminal(way)).map(({ state }) => state);
  const slip = states.find((state) => state.kind === 'moved' && numberOf(state.slip));
  return slip?.kind === 'moved' ? { ...slip.slip, isSameShift: shiftId === currentShiftId } : undefined;
}

/** The payment by QR code that a sale was paid with, as the bank finds it again. */
export function codeOrigin({ payments }: Sale): PaymentOrigin | undefined {
  const paid = payments.find(({ way }) => way === 'qr');
  return paid && ((paid.state.kind === 'moved' && paid.state.slip) || {});
}

/** The fiscal document of a sale, as far as the fiscal register has told it. */
export const documentOf = ({ receipts }: Pick<Sale, 'receipts'>) =>
  receipts.flatMap(({ state }) => (state.kind === 'printed' && state.fiscal.lastdoc) || [])[0];

const isUnknown = ({ state }: PlannedReceipt) => state.kind === 'printed' && state.fiscal.isUnknown === true;

/**
 * Whether the fiscal module of Uzbekistan has registered the sale, and its answer was lost, or the tax office doesn't know
 * the number. Without it only the module's own program takes the receipt back: our return records that.
 */
export const isUnnamed = (sale: Sale): boolean =>
  sale.receipts.some(({ record }) => record.receiptDetails) && (!documentOf(sale) || sale.receipts.some(isUnknown));

/** What was sold without a fiscal receipt comes back without one, but for goods on credit: their repayment had one. */
export const hadNoReceipt = ({ receipts, payments }: Sale): boolean =>
  receipts.length === 0 && sumOf(payments, 'figure', 'debt') === 0;

export const isPartOfPayment = ({ payments }: Sale, sum: number) =>
  payments.some((payment) => asksTerminal(payment.way) && payment.sum !== sum);

const leftOf = ({ sale, returns }: Known, figure: 'cash' | 'noncash'): number =>
  sumOf(sale.payments, 'figure', figure) -
  returns.reduce((sum, { payments }) => sum + sumOf(payments, 'figure', figure), 0);

/** How the money goes back that doesn't go back in cash: a sale has one such payment at most. */
const backApart = ({ payments }: Sale) =>
  payments.map(({ way }) => WAYS[way].back).find((back) => back !== undefined && back !== 'cash');

/** What was paid without cash, goes back that way and hasn't yet. */
export const leftOnCard = (known: Known): number =>
  backApart(known.sale) ? leftOf(known, 'noncash') - (known.backForOthers ?? 0) : 0;

/** The way of what a return only records: what no card has paid goes back as it came. */
export function recordedBack(sale: Sale): ReturnPlan['way'] {
  const back = backApart(sale) ?? 'card';
  return asksTerminal(back) ? 'recorded-card' : back;
}

/** How much may go back without cash. A debt may have been repaid at another till. */
export const cardLimit = (known: Known): number =>
  sumOf(known.sale.payments, 'figure', 'debt') > 0 ? Number.POSITIVE_INFINITY : Math.max(0, leftOnCard(known));

const OBSTACLES = { terminal: 'other-terminal', bank: 'bank', module: undefined } as const;

/** The way back of what was paid without cash. */
function wayBack(sale: Sale, terminal: ReturnTerminal): Pick<ReturnPlan, 'way' | 'obstacle'> {
  const origin = originOf(sale, sale.shiftId);
  const isSameTerminal = terminal.filename && (!origin?.filename || origin.filename === terminal.filename);
  if (origin && isSameTerminal) return { way: 'card' };
  const way = recordedBack(sale);
  const place = owedAt(way);
  return { way, obstacle: place && OBSTACLES[place] };
}

function prepaidBy({ payments, body }: Sale): ReturnPlan['prepaidBy'] {
  if (sumOf(payments, 'figure', 'prepaid') === 0) return undefined;
  return body.document.giftCards.length > 0 ? 'gift-card' : 'order';
}

/**
 * What goes back for these parts of a sale, whoever begins the return: the money the way it came, to the card as far as
 * it has paid, the rest in cash.
 */
export function planReturn(known: Known, parts: readonly BackPart[], terminal: ReturnTerminal): ReturnPlan {
  const { sale } = known;
  const sum = parts.reduce((total, { row, quantity }) => total + priceOf(row, quantity), 0) as Kopecks;
  const noncash = Math.max(0, Math.min(sum, leftOnCard(known))) as Kopecks;
  const plan = {
    sum,
    cardLimit: cardLimit(known),
    isNonFiscal: hadNoReceipt(sale),
    prepaidBy: noncash < sum ? prepaidBy(sale) : undefined,
    obstacle: isUnnamed(sale) ? ('module' as const) : undefined,
  };
  const inCash = { ...plan, cash: sum, noncash: kopecks(0), way: 'recorded-card' } as const;
  if (noncash === 0) return inCash;
  const back = wayBack(sale, terminal);
  const asPaid = { ...plan, noncash, cash: (sum - noncash) as Kopecks };
  if (back.way === 'card' && isPartOfPayment(sale, noncash) && !terminal.allowsPart) {
    // What was paid in cash may cover the return: the card's payment stays whole for what comes back later.
    return sum <= leftOf(known, 'cash') ? inCash : { ...asPaid, way: 'recorded-card', obstacle: 'part' };
  }
  return { ...asPaid, ...back, obstacle: plan.obstacle ?? back.obstacle };
}

/** Whether the money goes back elsewhere, or the receipt does: the return only records that. */
export const isRecorded = ({ obstacle }: ReturnPlan) => obstacle !== undefined;

/** The plan as the payment of the return. */
export const toPaymentParts = ({ cash, noncash, way, isNonFiscal }: ReturnPlan): PaymentParts => ({
  ...{ cash, debtSum: 0, isNonFiscal },
  ...(way === 'eps' ? { noncash: 0, eps: { type: '', qrToken: '' } } : { noncash, way }),
});

/** The money of the plan, as the cashier reads it. */
export const waysOfPlan = ({ cash, noncash, way }: ReturnPlan): PaidWays => ({
  cash,
  [WAYS[way].field]: noncash,
});

type Bonus = NonNullable<Sale['body']['document']['bonus']>;
type Position = Sale['body']['document']['positions'][number];

/**
 * The points that go back with these rows: the buyer loses those that were earned, and gets those that were spent; with the
 * last row all that is left.
 */
export function pointsBack({ sale, returns }: Known, back: readonly Position[]): Bonus | undefined {
  const { bonus, positions } = sale.body.document;
  if (!bonus) return undefined;
  const earlier = returns.map(({ body }) => body.document);
  const all = [...earlier.flatMap((document) => document.positions), ...back];
  const total = (rows: readonly Position[], of: (row: Position) => number) =>
    rows.reduce((sum, row) => sum + of(row), 0);
  const pieces = (rows: readonly Position[]) => total(rows, ({ quantity }) => thousandths(quantity));
  // The worth of rows before discounts: points may have paid for all of a row.
  const worth = (rows: readonly Position[]) => total(rows, ({ price, quantity }) => price * quantity);
  const share = pieces(all) >= pieces(positions) ? 1 : Math.min(1, worth(all) / (worth(positions) || 1));
  const part = (name: keyof Bonus) =>
    earlier.reduce((points, document) => points - (document.bonus?.[name] ?? 0), Math.round(bonus[name] * share));
  return { earned: part('earned'), spent: part('spent') };
}

/** What is looked for among the goods of a sale; `amount` is what it costs on the receipt at hand. */
type Sought = Pick<Position, 'id' | 'quantity' | 'marks'> & { readonly amount?: number };

/** Whether so many thousandths are missing only because two scales differ by some grams. */
export const isByScales = (missing: number, found: number) => missing % 1000 !== 0 && missing <= found * 0.05;

/**
 * Finds goods among the rows of a sale, marked ones by their codes, others by the nearest price; nothing when they can't
 * all be from there. Of a weight no more than was sold.
 */
export function findParts(kept: readonly KeptRow[], goods: readonly Sought[]): BackPart[] | undefined {
  const left = kept.map(({ quantity }) => thousandths(quantity));
  const codes = codesByProduct(kept);
  const parts: BackPart[] = [];
  for (const { id, quantity, marks = [], amount } of goods) {
    let missing = thousandths(quantity);
    const ofCode = missing / marks.length;
    const isByCode = marks.length > 0 && codes.has(id);
    const distance = ({ sum, quantity: sold }: KeptRow) =>
      amount === undefined || sold === 0 ? 0 : Math.abs(sum / sold - amount / quantity);
    const own = [...kept.entries()].filter(([, row]) => row.id === id);
    for (const [index, row] of own.sort(([, one], [, other]) => distance(one) - distance(other))) {
      const codesOfRow = isByCode ? marks.filter((mark) => row.marks?.includes(mark)) : marks;
      const part = Math.min(left[index]!, missing, isByCode ? Math.round(ofCode * codesOfRow.length) : missing);
      if (part === 0) continue;
      // What was added to the return bit by bit must cost no kopeck more than at once.
      const place = codesOfRow.length > 0 ? -1 : parts.findIndex((other) => other.row === row);
      const before = parts[place];
      if (before) parts[place] = { ...before, quantity: (thousandths(before.quantity) + part) / 1000 };
      else parts.push({ row, quantity: part / 1000, marks: codesOfRow });
      left[index]! -= part;
      missing -= part;
    }
    if (missing > 0 && !isByScales(missing, thousandths(quantity) - missing)) return undefined;
  }
  return parts;
}
