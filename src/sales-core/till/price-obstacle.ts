import { PRICE_RULES } from '#marking/marks-check/min-price.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import { Cash } from '#receipt/paid-sum.ts';
import type { FinalPosition, OnlineRecalcPosition, ReceiptPosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { mirrorPosition } from '#screens/sale/receipt-editor/state/mirror.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { sumBy } from '#shared/format/decimal.ts';

/** The rows at the prices that the customer pays. */
export function pricedRows(receipt: Receipt): readonly (FinalPosition | OnlineRecalcPosition)[] {
  if (receipt.kind === 'OnlineRecalcReceipt') return receipt.recalcPositions;
  if (receipt.kind !== 'OfflineReceipt') return [];
  const prices = withFields(receipt, { prepaidSum: new Cash(new Decimal(0)) });
  const amount = receipt.amount();
  return recalcOfflineReceipt(prices, new Cash(amount), amount).flatMap(({ positions }) => positions);
}

const ruleOf = ({ assortment, counter }: ReceiptPosition) =>
  counter.marks.length > 0 && assortment.markType ? PRICE_RULES[assortment.markType] : undefined;

/** Where no single price gives the sum of a pack, its row has become two, and one of them is a kopeck cheaper. */
const isPartOf = ({ id }: ReceiptPosition, other: ReceiptPosition) =>
  `${other.id}-`.startsWith(`${id}-`) || `${id}-`.startsWith(`${other.id}-`);

/**
 * A nicotine product that all discounts together have brought below its legal minimum: its code was checked at the price
 * before them.
 */
export function findTooCheap(receipt: Receipt): { name: string; description?: string } | undefined {
  if (!receipt.positions.some(ruleOf)) return undefined;
  const rows = pricedRows(receipt);
  for (const row of rows) {
    for (const { value, chzCheckResult } of row.counter.marks) {
      const parts = rows.filter(
        (other) => isPartOf(row, other) && other.counter.marks.some((mark) => mark.value === value),
      );
      const price = sumBy(parts, ({ amount }) => amount).div(sumBy(parts, ({ quantity }) => quantity));
      const position = mirrorPosition(withFields<ReceiptPosition>(row, { price }));
      const refused = chzCheckResult && ruleOf(row)?.(chzCheckResult, position);
      if (refused) return { name: row.assortment.name, description: refused.description };
    }
  }
  return undefined;
}
