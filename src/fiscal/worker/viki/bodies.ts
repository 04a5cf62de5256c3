/*
 * Builds request bodies for cash movements and expense receipts in the field names of the Viki
 * service. Nothing is sent from here: both functions turn a record into a plain object, with the
 * tax system and measure translated by the shared tables. An expense becomes an OUTFLOW whose cash
 * payment is worked out from its positions.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import type { ExpenseReceipt } from '../../operations.ts';
import type { CashRecord, ExpenseReceiptItem } from '../../records.ts';
import { mapCashier, type VikiPayment, type VikiReceiptLine } from './receipt.ts';
import { mapMeasure, mapTaxationType } from './tables.ts';

export function mapCashToDrawerOperationBody(
  { value, cashier, isOutcome }: CashRecord,
  taxationType: FiscalTaxationType,
) {
  return {
    amount: toNumber(value),
    banknote_name: ' ',
    cashier: mapCashier(cashier),
    sno: mapTaxationType(taxationType),
    type: isOutcome ? 'RESERVE' : 'INSERTION',
  };
}

const GOODS_TYPES: Record<ExpenseReceiptItem<Decimal>['type'], string> = {
  товар: 'GOODS',
  услуга: 'SERVICE',
  работа: 'JOB',
};

export function mapExpenseReceiptToPurchaseBody(
  { receiptItems, comment }: ExpenseReceipt,
  cashierName: string,
  taxationType: FiscalTaxationType,
) {
  const positions = receiptItems.map((item): VikiReceiptLine => {
    const goodsType = GOODS_TYPES[item.type];
    // The type covers the three known names, but a record from outside may hold another; it is
    // refused here rather than sent without goods_type.
    if (!goodsType) throw new Error(`Неизвестный тип позиции расхода ${item.type}`);
    return {
      name: item.name,
      quantity: item.quantity.toNumber(),
      unit_price: item.price.div(100).toNumber(),
      nds: 'NDS_NO',
      measure: mapMeasure(item.uom),
      goods_type: goodsType,
      clc_type: 'PAYMENT_FULL',
    };
  });
  // Each position is rounded before it is added. Two of 0.333 × 10.55 give 3.51 + 3.51 = 7.02,
  // while rounding the sum at the end would give 7.03. No positions give 0.
  const sum = positions.reduce(
    (total, { unit_price, quantity }) => total.plus(new Decimal(unit_price).times(quantity).round(2)),
    new Decimal(0),
  );
  const payments: VikiPayment[] = [{ type: 'CASH', sum: sum.toNumber() }];
  // A comment of nothing but spaces counts as none.
  return {
    cashier: { name: cashierName },
    payments,
    type: 'OUTFLOW',
    sno: mapTaxationType(taxationType),
    positions,
    add_requisite: comment?.trim() || undefined,
  };
}
