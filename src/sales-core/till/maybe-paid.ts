import { type Counter, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt, OnlineReceipt } from '#receipt/receipts.ts';
import { type OpenReceipt, readReceipt, toEditable } from '#receipt/stored-receipt.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { priceInText } from '#shared/format/price.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import type { MaybePaid } from '../journal/notices.ts';
import type { Sale } from '../journal/sale.ts';
import { readSale } from '../journal/stored-sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { dueOf } from './payment-order.ts';
import type { Place } from './place.ts';
import { goodsText, isShown } from './show-again.ts';

function toQuestion({ sum }: MaybePaid, draft: string): Question {
  return {
    title: saleTxt('app.was-paid', { sum: priceInText(sum) }),
    text: saleTxt('app.look-again'),
    details: goodsText(draft),
    yes: saleTxt('app.yes'),
    no: saleTxt('app.no'),
  };
}

/** Nothing of it is left to be asked for: it only has to be written down, in the shift that runs by now. */
const asPaid = (sale: Sale, { shiftId }: Pick<Sale, 'shiftId'> = sale): Sale => ({
  ...sale,
  shiftId,
  payments: sale.payments.map((part) => (part.way === 'eps' ? { ...part, state: { kind: 'moved' } } : part)),
  receipts: sale.receipts.map((part) => ({ ...part, state: { kind: 'printed', fiscal: { fiscalParams: {} } } })),
});

/** What a row holds beside what was sold of it. */
function restOf(now: Counter, sold: Counter): Counter {
  const quantity = now.quantity.minus(sold.quantity);
  const marks = now.marks.filter(({ value }) => !sold.marks.some((mark) => mark.value === value));
  if (now.kind === 'Quantity') return new Quantity(quantity);
  if (now.kind === 'Marks') return new Marks(marks, now.extraQuantity.minus(sold.quantity.minus(sold.marks.length)));
  // More may have come from the same keg or pack.
  return new QuantityWithMark(quantity, marks.length > 0 ? marks : now.marks);
}

/** What has come onto a receipt since it was kept as this draft; nothing where it says the same, or was made anew. */
export function addedSince(current: OpenReceipt, draft: string): OfflineReceipt | OnlineReceipt | undefined {
  const sold = new Map(toEditable(readReceipt(draft)).positions.map((row) => [row.id, row.counter]));
  const editable = toEditable(current);
  if (!editable.positions.some(({ id }) => sold.has(id))) return undefined;
  const positions = editable.positions.flatMap((row: OfflinePosition | OnlinePosition) => {
    const before = sold.get(row.id);
    if (!before) return row;
    const counter = restOf(row.counter, before);
    // A row is known by its name: this one isn't what was sold.
    return counter.quantity.gt(0) ? withFields(row, { id: appRandomUUID(), counter }) : [];
  });
  if (positions.length === 0) return undefined;
  const rest = withFields(editable, { positions, bonusToSpend: undefined } as Partial<typeof editable>);
  return rest.kind === 'OfflineReceipt' && rest.discount.type === 'ABSOLUTE'
    ? withFields(rest, { discount: ZeroDiscount })
    : rest;
}

/**
 * An application may have paid a sale after all, though the cashier has said no. Whoever takes money for the same receipt
 * looks once more, however it was changed since, and also after a restart.
 */
export function createMaybePaid(journal: Pick<Journal, 'notices'>, askCashier: AskCashier) {
  /** What he has said since the payment was opened. */
  const answers = new Map<string, boolean>();

  return {
    forgetAnswers: () => answers.clear(),

    /** The sale as it was paid; "unclear" while the cashier can't tell. `place`: that of the receipt. */
    async find(current: OpenReceipt, place?: Place): Promise<Sale | 'unclear' | undefined> {
      for (const notice of await journal.notices()) {
        const sale = notice.kind === 'maybe-paid' && readSale(notice.sale);
        if (!sale || notice.kind !== 'maybe-paid') continue;
        const { draft = '', body } = sale;
        // He may have cleared it and scanned the same goods anew.
        const isAnew = notice.sum === dueOf(current) && body.document.name === place?.name;
        if (!isAnew && !isShown({ getState: () => current }, draft)) continue;
        const isPaid = answers.get(notice.id) ?? (await askCashier(toQuestion(notice, draft)));
        if (isPaid === undefined) return 'unclear';
        answers.set(notice.id, isPaid);
        if (isPaid) return asPaid(sale, place);
      }
    },
  };
}
