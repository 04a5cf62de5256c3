import { format } from 'date-fns';
import { type Counter, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { haveSameGoods } from '#receipt/merge.ts';
import { Cash } from '#receipt/paid-sum.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { type OfflineReceipt, type OnlineReceipt, orderOf, returnedSaleOf } from '#receipt/receipts.ts';
import { type OpenReceipt, type OpenRow, readReceipt, toEditable, writeReceipt } from '#receipt/stored-receipt.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { priceInText } from '#shared/format/price.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import type { KeptNotice, MaybePaid } from '../journal/notices.ts';
import { nameOf, type Sale } from '../journal/sale.ts';
import { readSale } from '../journal/stored-sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { appName, placeOf, toDialog, withName } from './cashier-edge.ts';
import type { Place } from './place.ts';
import { goodsText, isShown } from './show-again.ts';

const movedBy = ({ direction }: Pick<Sale, 'direction'>) => (direction === 'return' ? 'returned' : 'paid');

/** As he was asked at first, with the goods of then. */
function toQuestion({ sum: total }: MaybePaid, sale: Sale): Question {
  const isReturn = sale.direction === 'return';
  const place = placeOf(sale);
  const kind = place === 'app' ? 'app-moved' : 'receipt-printed';
  return {
    ...toDialog({ kind, total, isReturn }, sale),
    text: withName(nameOf(sale), saleTxt(`${place}.look-again-${movedBy(sale)}`), sale.at),
    details: goodsText(sale.draft!),
  };
}

/** Nothing of it is left to be asked for: it only has to be written down, in the shift that runs by now. */
const asPaid = (sale: Sale, { shiftId }: Pick<Sale, 'shiftId'> = sale): Sale => ({
  ...sale,
  shiftId,
  payments: sale.payments.map((part) => ({ ...part, state: { kind: 'moved' } })),
  receipts: sale.receipts.map((part) => ({ ...part, state: { kind: 'printed', fiscal: { fiscalParams: {} } } })),
});

type Editable = OfflineReceipt | OnlineReceipt | OfflinePosition | OnlinePosition;

/** What one holds beside the other. */
function restOf(one: Counter, other: Counter): Counter {
  const left = one.quantity.minus(other.quantity);
  const quantity = left.gt(0) ? left : new Decimal(0);
  const marks = one.marks.filter(({ value }) => !other.marks.some((mark) => mark.value === value));
  if (one.kind === 'Quantity') return new Quantity(quantity);
  // More may have come from the same keg or pack.
  if (one.kind === 'QuantityWithMark') {
    return new QuantityWithMark(quantity, marks.length > 0 ? marks : one.marks, one.keg);
  }
  const extra = one.extraQuantity.minus(other.quantity).plus(other.marks.length);
  // A piece may have got its code since.
  return extra.lt(0) ? new Marks(marks.slice(-extra.toNumber())) : new Marks(marks, extra);
}

/** A sum that was taken off counts for what is sold. */
const withoutFixedDiscount = <Part extends Editable>(part: Part): Part =>
  'discount' in part && part.discount.type === 'ABSOLUTE'
    ? (withFields<Editable>(part, { discount: ZeroDiscount }) as Part)
    : part;

/** Of goods that come back each piece has its part in what was taken off them: `whole` had all of it. */
const withPartOfDiscount = (part: OfflinePosition, whole: Decimal) =>
  withFields(part, {
    discount: { ...part.discount, value: part.discount.value.times(part.quantity).div(whole).round(2) },
  });

/** A customer's order is closed once it is sold, and its prepayment spent. */
const WITHOUT_ORDER: Partial<OfflineReceipt> = {
  ...{ customerOrderId: undefined, orderName: undefined, ordered: undefined },
  ...{ reserved: new Map(), prepaidSum: new Cash(new Decimal(0)) },
};

/** What has come onto a receipt since it was kept as this draft, in whichever row; nothing where it holds no more. */
export function addedSince(current: OpenReceipt, draft: string): OfflineReceipt | OnlineReceipt | undefined {
  const editable = toEditable(current);
  const toHeld = (row: OfflinePosition | OnlinePosition) => ({ row, counter: row.counter });
  const held = editable.positions.map(toHeld);
  const paid = toEditable(readReceipt(draft));
  const sold = paid.positions.map(toHeld);
  const isSameRow = (row: OpenRow, other: OpenRow) => row.id === other.id;
  // What was taken out of the receipt may have been scanned once more.
  for (const isSame of [isSameRow, haveSameGoods]) {
    for (const one of held) {
      for (const other of sold.filter(({ row }) => isSame(one.row, row))) {
        const { counter } = one;
        one.counter = restOf(counter, other.counter);
        other.counter = restOf(other.counter, counter);
      }
    }
  }
  const positions = held.flatMap(({ row, counter }) => {
    if (counter.quantity.lte(0)) return [];
    // A row is known by its name: this one isn't what was sold.
    const rest = withFields(row, { id: draft.includes(row.id) ? appRandomUUID() : row.id, counter });
    if (counter.quantity.eq(row.quantity)) return rest;
    const isSold = rest.kind === 'OfflinePosition' && rest.isSoldPrice;
    return isSold ? withPartOfDiscount(rest, row.quantity) : withoutFixedDiscount(rest);
  });
  if (positions.length === 0) return undefined;
  const isOrderSold = orderOf(paid) !== undefined && orderOf(paid) === orderOf(editable);
  const fields = { positions, bonusToSpend: undefined, ...(isOrderSold && WITHOUT_ORDER) };
  return withoutFixedDiscount(withFields(editable, fields as Partial<typeof editable>));
}

/** What a kept receipt holds, and the open one no longer. */
export const takenOutSince = (current: OpenReceipt, draft: string) =>
  addedSince(readReceipt(draft), writeReceipt(current));

/** Whether the current receipt is the one that the module may have registered; "maybe": only the cashier can tell. */
function isMeant({ draft, direction, body }: Sale, current: OpenReceipt, isLast = false): boolean | 'maybe' {
  if (!draft || current.isDemand === (direction === 'return')) return false;
  if (isShown({ getState: () => current }, draft)) return true;
  const ids = readReceipt(draft).positions.map(({ assortment }) => assortment.id);
  if (!current.positions.some(({ assortment }) => ids.includes(assortment.id))) return false;
  if (!current.isDemand) return returnedSaleOf(current) === body.document.saleSyncId;
  // Nobody has bought since: he may have cleared it and scanned the same goods anew.
  return isLast && 'maybe';
}

/**
 * The fiscal module may have registered a sale after all, and an application moved its money, though the cashier has said
 * no. Whoever takes money for the same receipt, or gives it back, looks once more, however it was changed since, and also
 * after a restart.
 */
export function createMaybePaid(journal: Pick<Journal, 'notices' | 'recentSales'>, askCashier: AskCashier) {
  /** What he has said since the payment was opened. */
  const answers = new Map<string, boolean>();
  /** A row of the other customer's receipt that he has said it isn't for. */
  const others = new Map<string, string>();

  async function inDoubt(current: OpenReceipt, place?: Place) {
    const notices = (await journal.notices()).filter((notice) => notice.kind === 'maybe-paid');
    const [sold] = notices.length > 0 ? await journal.recentSales(1) : [];
    return notices.flatMap((notice) => {
      const sale = readSale(notice.sale);
      const isLast = sale?.shiftId === place?.shiftId && notice.at >= (sold?.at ?? 0);
      const meant = sale && isMeant(sale, current, isLast);
      return meant ? { notice, sale, meant } : [];
    });
  }

  /** Whether the customer is the one who tried to pay then. */
  async function isHis({ id, sum, at }: MaybePaid & KeptNotice, sale: Sale, { positions }: OpenReceipt) {
    if (positions.some((row) => row.id === others.get(id))) return false;
    const place = placeOf(sale);
    const isSame = await askCashier({
      title: saleTxt(`${place}.whose`, { app: appName(sale), time: format(at, 'dd.MM HH:mm') }),
      text: saleTxt(`${place}.whose-text`, { sum: priceInText(sum) }),
      details: goodsText(sale.draft!),
      yes: saleTxt('app.his'),
      no: saleTxt('app.of-another'),
    });
    if (isSame === false) others.set(id, positions[0]!.id);
    return isSame;
  }

  return {
    forgetAnswers: () => answers.clear(),

    /** The sale as it was paid, or given back; while the cashier can't tell, what he has to do. `place`: that of the receipt. */
    async find(current: OpenReceipt, place?: Place): Promise<Sale | string | undefined> {
      for (const { notice, sale, meant } of await inDoubt(current, place)) {
        const { id } = notice;
        const unclear = saleTxt(`${placeOf(sale)}.maybe-${movedBy(sale)}`);
        if (meant === 'maybe' && !answers.has(id)) {
          const isSame = await isHis(notice, sale, current);
          if (isSame === undefined) return unclear;
          if (!isSame) continue;
        }
        const hasMoved = answers.get(id) ?? (await askCashier(toQuestion(notice, sale)));
        if (hasMoved === undefined) return unclear;
        answers.set(id, hasMoved);
        if (hasMoved) return asPaid(sale, place);
      }
    },

    /** What whoever clears the current receipt has to know first, or takes all but these rows out of it. */
    async warnOfClearing(current: OpenReceipt, kept: readonly string[] = []): Promise<string | undefined> {
      const editable = toEditable(current);
      const positions = editable.positions.filter(({ id }: OpenRow) => kept.includes(id));
      const rest = withFields(editable, { positions } as Partial<typeof editable>);
      const [left] = (await inDoubt(current)).filter(({ sale }) => !isMeant(sale, rest));
      if (!left) return undefined;
      const { notice, sale } = left;
      const facts = { app: appName(sale), sum: priceInText(notice.sum), time: format(notice.at, 'dd.MM HH:mm') };
      return saleTxt(`${placeOf(sale)}.clear-${movedBy(sale)}`, facts);
    },
  };
}
