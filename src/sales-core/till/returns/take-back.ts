import { numberOf, type PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { PaymentWay, Sale } from '../../journal/sale.ts';

type Position = Sale['body']['document']['positions'][number];

/** A row of a sale with what the customer still has of it. */
export type KeptRow = Position;

/** Whole numbers: quantities go to the thousandth. */
const thousandths = (quantity: number) => Math.round(quantity * 1000);

/** What a part of a row costs; the last part costs the rest. */
export const priceOf = ({ quantity, sum }: Pick<KeptRow, 'quantity' | 'sum'>, part: number): Kopecks =>
  (part >= quantity ? sum : Math.round((sum * part) / quantity)) as Kopecks;

function withoutPart(row: KeptRow, part: number, sum: number, marks: readonly string[]): KeptRow {
  return {
    ...row,
    quantity: (thousandths(row.quantity) - part) / 1000,
    sum: row.sum - sum,
    marks: row.marks?.filter((mark) => !marks.includes(mark)),
  };
}

/** What hasn't come back of a sale, row by row. A returned row belongs to the one that was sold at the nearest price. */
export function keptRows(sale: Sale, returns: readonly Sale[]): KeptRow[] {
  const kept: KeptRow[] = [...sale.body.document.positions];
  /** What went back for a product beyond what it had cost. */
  let excess = 0;
  for (const back of returns.flatMap(({ body }) => body.document.positions)) {
    const price = back.sum / back.quantity;
    const distance = (index: number) => Math.abs(kept[index]!.sum / kept[index]!.quantity - price);
    const own = kept.flatMap(({ id, quantity }, index) => (id === back.id && quantity > 0 ? index : []));
    let left = thousandths(back.quantity);
    for (const index of own.sort((one, other) => distance(one) - distance(other))) {
      const row = kept[index]!;
      const part = Math.min(left, thousandths(row.quantity));
      const given = Math.round((back.sum * part) / thousandths(back.quantity));
      const sum = Math.min(row.sum, given);
      excess += given - sum;
      kept[index] = withoutPart(row, part, sum, back.marks ?? []);
      left -= part;
      if (left === 0) break;
    }
  }
  // The customer has that much less of the others.
  return kept.map((row) => {
    const cut = Math.min(row.sum, excess);
    excess -= cut;
    return cut > 0 ? { ...row, sum: row.sum - cut } : row;
  });
}

/** True when more is to go back than the customer still has of some product, or has paid for all of them. */
export function exceeds(back: readonly Position[], kept: readonly KeptRow[]): boolean {
  const pieces = (rows: readonly Position[], id: string) =>
    rows.reduce((total, row) => (row.id === id ? total + thousandths(row.quantity) : total), 0);
  const paid = (rows: readonly Position[]) => rows.reduce((total, { sum }) => total + sum, 0);
  return paid(back) > paid(kept) || back.some(({ id }) => pieces(back, id) > pieces(kept, id));
}

/** The terminal that is connected, as a return to a card sees it. */
interface ReturnTerminal {
  /** Names its provider: no other one can give the money back. */
  readonly filename?: string;
  /** It gives back a part of a payment, too. */
  readonly allowsPart: boolean;
}

/** How the money of a return goes back. */
export interface MoneyBack {
  readonly cash: Kopecks;
  readonly card: Kopecks;
  /** The cashier gives it back at a terminal of its own. */
  readonly isCardRecorded: boolean;
  /** To the application that has paid. */
  readonly isByApp?: boolean;
  /** Why the card doesn't get what it paid. */
  readonly obstacle?: 'part' | 'other-terminal';
}

/** The card payment of a sale, as its terminal finds it again. */
export function originOf({ payments, shiftId }: Sale, currentShiftId: string): PaymentOrigin | undefined {
  const states = payments.map(({ state }) => state);
  const slip = states.find((state) => state.kind === 'moved' && numberOf(state.slip));
  return slip?.kind === 'moved' ? { ...slip.slip, isSameShift: shiftId === currentShiftId } : undefined;
}

export const isPartOfPayment = ({ payments }: Sale, sum: number) =>
  payments.some((payment) => payment.way === 'card' && payment.sum !== sum);

const CARD_WAYS: readonly PaymentWay[] = ['card', 'recorded-card', 'qr', 'eps'];

/** The fiscal document of a sale, as far as the register has told it. */
export const documentOf = ({ receipts }: Pick<Sale, 'receipts'>) =>
  receipts.flatMap(({ state }) => (state.kind === 'printed' && state.fiscal.lastdoc) || [])[0];

export const isPaidByApp = ({ payments }: Sale) => payments.some(({ way }) => way === 'eps');

/** What was paid without cash and hasn't gone back that way. */
export const leftOnCard = (sale: Sale, returns: readonly Sale[]): number =>
  [sale, ...returns].reduce((left, { payments }, index) => {
    const own = payments.reduce((total, { way, sum }) => (CARD_WAYS.includes(way) ? total + sum : total), 0);
    return index === 0 ? own : left - own;
  }, 0);

/** The money goes back the way it came: to the card as far as it has paid, the rest in cash. */
export function moneyBack(sale: Sale, returns: readonly Sale[], sum: Kopecks, terminal: ReturnTerminal): MoneyBack {
  const card = Math.max(0, Math.min(sum, leftOnCard(sale, returns))) as Kopecks;
  const inCash = { cash: sum, card: kopecks(0), isCardRecorded: false };
  if (card === 0) return inCash;
  const toCard = { card, cash: (sum - card) as Kopecks };
  if (isPaidByApp(sale)) return { ...toCard, isCardRecorded: false, isByApp: true };
  const payment = sale.payments.find(({ way }) => way === 'card');
  if (!payment) return { ...toCard, isCardRecorded: true };
  const origin = originOf(sale, sale.shiftId);
  if (!origin || !terminal.filename || (origin.filename && origin.filename !== terminal.filename)) {
    return { ...toCard, isCardRecorded: true, obstacle: 'other-terminal' };
  }
  if (isPartOfPayment(sale, card) && !terminal.allowsPart) return { ...inCash, obstacle: 'part' };
  return { ...toCard, isCardRecorded: false };
}
