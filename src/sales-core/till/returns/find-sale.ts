import { format } from 'date-fns';
import { numberOf } from '#payments/terminals/sale-terminal.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { AskCashier, Question } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import { DEALS, type Sale } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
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
    .filter((sale) => DEALS[sale.direction].money === 'take' && hasSold(sale, goodIds))
    .flatMap((sale) =>
      sale.payments.flatMap((payment) => {
        const slip = payment.state.kind === 'moved' ? payment.state.slip : undefined;
        const left = payment.sum - (returned.get(numberOf(slip)) ?? 0);
        if (!numberOf(slip) || left < sum) return [];
        // Not every terminal sends its slip.
        const details = slip?.receiptData || `${dateOf(sale.at)}  ${formatPrice(payment.sum)}`;
        return { id: sale.id, details };
      }),
    );
}

const hasSold = ({ body }: Sale, goodIds: readonly string[]) => {
  const sold = new Set(body.document.positions.map(({ id }) => id));
  return goodIds.every((id) => sold.has(id));
};

/** The goods alone don't tell whose sale it was: the cashier says yes to one, or leaves. */
async function choose(
  candidates: readonly { readonly id: string; readonly details: string }[],
  askCashier: AskCashier,
  question: Omit<Question, 'details' | 'yes'>,
): Promise<string | undefined> {
  for (const { id, details } of candidates) {
    const isHis = await askCashier({ ...question, details, yes: saleTxt('return.yes') });
    if (isHis !== false) return isHis ? id : undefined;
  }
  return undefined;
}

const dateOf = (at: number) => format(at, 'dd.MM.yyyy HH:mm');

/**
 * The sale that a return takes back in Uzbekistan, by its id: the fiscal module gives nothing back without its document.
 */
export async function findReceipt(
  journal: Pick<Journal, 'recentSales'>,
  askCashier: AskCashier,
  goodIds: readonly string[],
): Promise<string | undefined> {
  const sales = await journal.recentSales(REACH);
  const candidates = sales
    .filter((sale) => documentOf(sale) && hasSold(sale, goodIds))
    .map(({ id, at, body }) => {
      const { name, sum } = body.document;
      return { id, details: `№ ${name}  ${dateOf(at)}  ${formatPrice(sum)}` };
    });
  return choose(candidates, askCashier, {
    title: saleTxt('return.by-this-receipt'),
    text: saleTxt('return.compare-receipt'),
    no: saleTxt('return.no-other-receipt'),
  });
}

/** The sale that a return to a card takes back, by its id. */
export async function findSale(
  journal: Pick<Journal, 'recentCardSales'>,
  askCashier: AskCashier,
  goods: ReturnedGoods,
): Promise<string | undefined> {
  return choose(findPayments(await journal.recentCardSales(REACH), goods), askCashier, {
    title: saleTxt('return.to-this-card'),
    text: saleTxt('return.compare'),
    no: saleTxt('return.no'),
  });
}
