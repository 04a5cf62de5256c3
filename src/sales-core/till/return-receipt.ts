import {
  Cash,
  Mark,
  Marks,
  OfflinePosition,
  OfflineReceipt,
  Quantity,
  QuantityWithMark,
} from '#page/bridge/receipt.ts';
import type { Receipt } from '#receipt/receipts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { type KeptRow, priceOf } from './take-back.ts';

/** What of a sold row comes back. */
export interface BackRow {
  readonly row: KeptRow;
  readonly item: Item;
  readonly quantity: number;
  readonly marks: readonly string[];
}

interface Origin {
  readonly saleId: string;
  readonly counterparty?: DemandCounterparty;
  /** For goods that name no tax system of their own. */
  readonly taxSystem?: TaxSystem;
}

function counterOf(quantity: Decimal, codes: readonly string[]) {
  const marks = codes.map(Mark.from);
  if (marks.length === 0) return new Quantity(quantity);
  return quantity.eq(marks.length) ? new Marks(marks) : new QuantityWithMark(quantity, marks);
}

function toPosition({ row, item, quantity: part, marks }: BackRow, taxSystem: TaxSystem | undefined) {
  const quantity = new Decimal(part);
  const sum = fromKopecks(priceOf(row, part));
  const sold = fromKopecks(kopecks(row.price));
  // A price that was rounded down doesn't give the sum that was paid.
  const price = sold.times(quantity).round(2).lt(sum) ? sum.div(quantity).round(2, 3) : sold;
  const value = price.times(quantity).round(2).minus(sum);
  const discount: Discount = value.eq(0) ? ZeroDiscount : { type: 'ABSOLUTE', value };
  return new OfflinePosition({
    ...{ item, price, discount, counter: counterOf(quantity, marks) },
    taxSystem: item.taxSystem ?? taxSystem,
    countryFieldsUz: item.assortment.countryFieldsUz,
  });
}

/** The return of goods at what was paid for them, by the cashier who serves now. */
export const toReturnReceipt = (
  { cashier, isDefaultCashier }: Receipt,
  rows: readonly BackRow[],
  { saleId, counterparty, taxSystem }: Origin,
) =>
  new OfflineReceipt({
    ...{ cashier, isDefaultCashier, counterparty, isDemand: false, returnedSaleId: saleId },
    positions: rows.map((row) => toPosition(row, taxSystem)),
    discount: ZeroDiscount,
    reserved: new Map(),
    prepaidSum: new Cash(new Decimal(0)),
  });
