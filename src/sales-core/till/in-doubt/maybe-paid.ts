import { format } from 'date-fns';
import { withFields } from '#receipt/produce.ts';
import { returnedSaleOf } from '#receipt/receipts.ts';
import { isDraftOf, isSameReceipt, keyOf, type ReceiptKey, withId } from '#receipt/same-receipt.ts';
import { type OpenReceipt, type OpenRow, readReceipt, toEditable } from '#receipt/stored-receipt.ts';
import { priceInText } from '#shared/format/price.ts';
import type { AskAboutMoney, MoneyQuestion } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import { goOnWith, type KeptNotice, type MaybePaid } from '../../journal/notices.ts';
import { nameOf, type Sale } from '../../journal/sale.ts';
import { readSale } from '../../journal/stored-sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { appName, placeOf, toDialog, withName } from '../cashier-edge.ts';
import { goodsText } from '../kept-receipt.ts';
import type { Place } from '../place.ts';
import { findExcess } from '../returns/find-sale.ts';

const movedBy = ({ direction }: Pick<Sale, 'direction'>) => (direction === 'return' ? 'returned' : 'paid');

/** The question as it was asked at first, with the goods of then. */
function toQuestion({ id, sum: total }: MaybePaid & KeptNotice, sale: Sale): MoneyQuestion {
  const isReturn = sale.direction === 'return';
  const place = placeOf(sale);
  const kind = place === 'app' ? 'app-moved' : 'receipt-printed';
  return {
    ...toDialog({ kind, total, isReturn }, sale),
    text: saleTxt(`${place}.look-again-${movedBy(sale)}`),
    details: `${withName(nameOf(sale), '', sale.at)}\n${goodsText(sale.draft!)}`,
    why: { rule: 'maybe-paid', ids: [id] },
  };
}

/** The sale as one that is paid and registered: it only has to be written down, in the shift that runs by now. */
export const asPaid = (sale: Sale, { shiftId }: Pick<Sale, 'shiftId'> = sale): Sale => ({
  ...sale,
  shiftId,
  payments: sale.payments.map((part) => ({ ...part, state: { kind: 'moved' } })),
  receipts: sale.receipts.map((part) => ({ ...part, state: { kind: 'printed', fiscal: { fiscalParams: {} } } })),
});

/** Whether the current receipt is the one that the module may have registered; "maybe": only the cashier can tell. */
function isMeant({ draft, direction, body }: Sale, current: OpenReceipt, isLast = false): boolean | 'maybe' {
  if (!draft || current.isDemand === (direction === 'return')) return false;
  if (isDraftOf(draft, current)) return true;
  const ids = readReceipt(draft).positions.map(({ assortment }) => assortment.id);
  if (!current.positions.some(({ assortment }) => ids.includes(assortment.id))) return false;
  if (!current.isDemand) return returnedSaleOf(current) === body.document.saleSyncId;
  // Nobody has bought since: the cashier may have cleared the receipt and scanned the same goods anew.
  return isLast && 'maybe';
}

/**
 * The fiscal module may have registered a sale after all, and an application moved its money, though the cashier has said
 * no. Whoever takes money for the same receipt, or gives it back, is asked to look once more, however the receipt was
 * changed since, and also after a restart.
 */
export function createMaybePaid(
  journal: Pick<Journal, 'commit' | 'notices' | 'doubtedReceipts' | 'recentSales' | 'saleWithReturns'>,
  askCashier: AskAboutMoney,
) {
  /** What the cashier has answered since the payment was opened, by the ids of the notices. */
  const answers = new Map<string, boolean>();
  /** The other customer's receipt, where the cashier has said that a payment wasn't for that. */
  const others = new Map<string, ReceiptKey>();

  async function inDoubt(current: OpenReceipt, place?: Place) {
    // The cashier may have found a refund that no return has recorded: the next one would pay it once more.
    const kept = current.isDemand ? await journal.notices() : await journal.doubtedReceipts();
    const notices = kept.filter((notice) => notice.kind === 'maybe-paid');
    const [sold] = notices.length > 0 ? await journal.recentSales(1) : [];
    return notices.flatMap((notice) => {
      const sale = readSale(notice.sale);
      const isLast = sale?.shiftId === place?.shiftId && notice.at >= (sold?.at ?? 0);
      const meant = sale && isMeant(sale, current, isLast);
      return meant ? { notice, sale, meant } : [];
    });
  }

  /** Whether the customer is the one who tried to pay then. */
  async function isHis({ id, sum, at }: MaybePaid & KeptNotice, sale: Sale, current: OpenReceipt) {
    const other = others.get(id);
    if (other && isSameReceipt(other, keyOf(current))) return false;
    const place = placeOf(sale);
    const isSame = await askCashier({
      title: saleTxt(`${place}.whose`, { app: appName(sale), time: format(at, 'dd.MM HH:mm') }),
      text: saleTxt('receipt.whose-text', { sum: priceInText(sum) }),
      details: goodsText(sale.draft!),
      yes: saleTxt('app.his'),
      no: saleTxt('app.of-another'),
      why: { rule: 'maybe-paid-whose', ids: [id] },
    });
    if (isSame === false) others.set(id, keyOf(current));
    return isSame;
  }

  return {
    forgetAnswers: () => answers.clear(),

    /**
     * The sale as it was paid, or given back; a text tells what to do while the cashier can't tell. `place`: where the
     * current receipt will be booked.
     */
    async find(current: OpenReceipt, place?: Place): Promise<Sale | string | undefined> {
      for (const { notice, sale, meant } of await inDoubt(current, place)) {
        const { id } = notice;
        const { saleSyncId } = sale.body.document;
        // The receipt that the cashier would find is the one by which these goods have come back since.
        if (saleSyncId && (await findExcess(journal, readReceipt(sale.draft!), saleSyncId))) continue;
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
        if (current.id && current.id !== sale.receiptId) await journal.commit(goOnWith(id, current.id));
      }
    },

    /** What somebody has to know first who clears the current receipt, or takes all rows out of it but the `kept` ones. */
    async warnOfClearing(current: OpenReceipt, kept: readonly string[] = []): Promise<string | undefined> {
      const editable = toEditable(current);
      const positions = editable.positions.filter(({ id }: OpenRow) => kept.includes(id));
      const rest = withId(withFields(editable, { positions } as Partial<typeof editable>));
      const [left] = (await inDoubt(current)).filter(({ sale }) => !isMeant(sale, rest));
      if (!left) return undefined;
      const { notice, sale } = left;
      const facts = { app: appName(sale), sum: priceInText(notice.sum), time: format(notice.at, 'dd.MM HH:mm') };
      return saleTxt(`${placeOf(sale)}.clear-${movedBy(sale)}`, facts);
    },
  };
}
