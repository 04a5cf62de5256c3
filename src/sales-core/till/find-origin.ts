import { format } from 'date-fns';
import { numberOf, type PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { Question } from '../ask-cashier.ts';
import type { CoreDatabase } from '../journal/journal.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { TillSale } from './plan-sale.ts';

/** How far back we look, in sales and returns by card. */
const REACH = 1000;

interface ReturnedGoods {
  readonly goodIds: readonly string[];
  /** What is to go back to the card. */
  readonly sum: Kopecks;
  readonly shiftId: string;
}

/** The payments by card that may have paid for these goods and still hold the sum, the newest first. */
function findPayments(operations: readonly TillSale[], { goodIds, sum, shiftId }: ReturnedGoods) {
  const returned = new Map<string | undefined, number>();
  for (const { payments } of operations) {
    for (const { origin, sum } of payments) {
      if (origin) returned.set(numberOf(origin), (returned.get(numberOf(origin)) ?? 0) + sum);
    }
  }
  return operations
    .filter(({ direction, body }) => {
      const sold = new Set(body.document.positions.map(({ id }) => id));
      return direction === 'sale' && goodIds.every((id) => sold.has(id));
    })
    .flatMap((sale) =>
      sale.payments.flatMap((payment) => {
        const slip = payment.state.kind === 'moved' ? payment.state.slip : undefined;
        const left = payment.sum - (returned.get(numberOf(slip)) ?? 0);
        if (!numberOf(slip) || left < sum) return [];
        const origin: PaymentOrigin = { ...slip, isSameShift: sale.shiftId === shiftId };
        return { origin, at: sale.at, paid: payment.sum };
      }),
    );
}

/** The payment that a return goes back to. The goods alone don't tell whose card it was: the cashier does. */
export async function findOrigin(
  database: CoreDatabase,
  askCashier: (question: Question) => Promise<boolean | undefined>,
  goods: ReturnedGoods,
): Promise<PaymentOrigin | undefined> {
  const rows = await database.all(
    `SELECT obj FROM operation WHERE state = 'done' AND noncash != 0 AND kind IN ('sale', 'return')
      ORDER BY at DESC LIMIT ?`,
    [REACH],
  );
  const operations = rows.map((row) => JSON.parse((row as { obj: string }).obj) as TillSale);
  for (const { origin, at, paid } of findPayments(operations, goods)) {
    const isHis = await askCashier({
      title: saleTxt('return.to-this-card'),
      text: saleTxt('return.compare'),
      // Not every terminal sends its slip.
      details: origin.receiptData || `${format(at, 'dd.MM.yyyy HH:mm')}  ${formatPrice(paid)}`,
      yes: saleTxt('return.yes'),
      no: saleTxt('return.no'),
    });
    if (isHis !== false) return isHis ? origin : undefined;
  }
  return undefined;
}
