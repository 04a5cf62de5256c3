import { format } from 'date-fns';
import { numberOf } from '#payments/terminals/sale-terminal.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import { DEALS, type Sale } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { documentOf } from './take-back.ts';

/** How far back we look, in sales and returns by card. */
const REACH = 1000;

interface ReturnedGoods {
  readonly goodIds: readonly string[];
  /** What is to go back to the card. */
  readonly sum: Kopecks;
}

/** The payments by card that may have paid for these goods and still hold the sum, the newest first. */
function findPayments(operations: readonly Sale[], { goodIds, sum }: ReturnedGoods) {
  const returned = new Map<string | undefined, number>();
  for (const { payments } of operations) {
    for (const { origin, sum } of payments) {
      if (origin) returned.set(numberOf(origin), (returned.get(numberOf(origin)) ?? 0) + sum);
    }
  }
  return operations
    .filter(({ direction, body }) => {
      const sold = new Set(body.document.positions.map(({ id }) => id));
      return DEALS[direction].money === 'take' && goodIds.every((id) => sold.has(id));
    })
    .flatMap((sale) =>
      sale.payments.flatMap((payment) => {
        const slip = payment.state.kind === 'moved' ? payment.state.slip : undefined;
        const left = payment.sum - (returned.get(numberOf(slip)) ?? 0);
        if (!numberOf(slip) || left < sum) return [];
        return { id: sale.id, at: sale.at, paid: payment.sum, slip: slip?.receiptData };
      }),
    );
}

/**
 * The sale that a return takes back in Uzbekistan, by its id: the fiscal module gives nothing back without its document.
 */
export async function findReceipt(
  journal: Pick<Journal, 'recentSales'>,
  askCashier: (question: Question) => Promise<boolean | undefined>,
  goodIds: readonly string[],
): Promise<string | undefined> {
  for (const { id, at, body, receipts } of await journal.recentSales(REACH)) {
    const { name, sum, positions } = body.document;
    const sold = new Set(positions.map((position) => position.id));
    if (!documentOf({ receipts }) || !goodIds.every((goodId) => sold.has(goodId))) continue;
    const isHis = await askCashier({
      title: saleTxt('return.by-this-receipt'),
      text: saleTxt('return.compare-receipt'),
      details: `№ ${name}  ${format(at, 'dd.MM.yyyy HH:mm')}  ${formatPrice(sum)}`,
      yes: saleTxt('return.yes'),
      no: saleTxt('return.no-other-receipt'),
    });
    if (isHis !== false) return isHis ? id : undefined;
  }
  return undefined;
}

/** The sale that a return takes back, by its id. The goods alone don't tell whose card it was: the cashier does. */
export async function findSale(
  journal: Pick<Journal, 'recentCardSales'>,
  askCashier: (question: Question) => Promise<boolean | undefined>,
  goods: ReturnedGoods,
): Promise<string | undefined> {
  const operations = await journal.recentCardSales(REACH);
  for (const { id, at, paid, slip } of findPayments(operations, goods)) {
    const isHis = await askCashier({
      title: saleTxt('return.to-this-card'),
      text: saleTxt('return.compare'),
      // Not every terminal sends its slip.
      details: slip || `${format(at, 'dd.MM.yyyy HH:mm')}  ${formatPrice(paid)}`,
      yes: saleTxt('return.yes'),
      no: saleTxt('return.no'),
    });
    if (isHis !== false) return isHis ? id : undefined;
  }
  return undefined;
}
