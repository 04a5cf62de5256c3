/*
 * Gives the tests one cashier and one cash sale whose numbers agree: 2 × 75.25 = 150.5, paid with
 * 200.
 */
import type { Cashier, FiscalReceiptRecord } from '#fiscal/records.ts';

export const cashier: Cashier = { name: 'Иванова И.' };

/**
 * A changed field replaces the old one whole: a payment given without its sum has none.
 */
export function saleOf(change: Partial<FiscalReceiptRecord> = {}): FiscalReceiptRecord {
  return {
    receiptType: 'Sale',
    name: '00001',
    cashier,
    payment: { cash: '200', sum: '200' },
    amount: '150.5',
    positions: [
      {
        name: 'Молоко',
        price: '75.25',
        quantity: '2',
        uom: 'шт',
        vat: 'Vat10',
        paymentItemType: 'commodity',
        packagingType: { type: 'piece' },
      },
    ],
    ...change,
  };
}
