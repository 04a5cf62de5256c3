/*
 * Runs positions through the rules for each kind of receipt and compares what would be printed,
 * then builds the industry requisite with and without its optional parts.
 */
import { expect, test } from 'vitest';
import { positionDataByReceiptType, TAG_VALUES } from './receipt-rules.ts';

const milk = { name: 'Молоко', price: '50', quantity: '2', uom: 'л', positionDetails: { priceWithoutDiscount: 60 } };

// In the deposit row the price is 60 × 2 = 120 before discounts, and the prepayment 50 × 2 = 100.
// A price of 0.004 rounds to zero before it is multiplied, so 1000 pieces still print price 0,
// while the prepayment rounds only the product and gives 4.
test.each([
  ['Sale', milk, { name: 'Молоко', quantity: 2, price: 50, prepayment: undefined }],
  ['PrepaymentDeposit', milk, { name: 'Предоплата за Молоко 2 л', quantity: 1, price: 120, prepayment: 100 }],
  ['FullPrepaymentDeposit', milk, { name: 'Предоплата за Молоко 2 л', quantity: 1, price: 100, prepayment: undefined }],
  [
    'PrepaymentWithdrawal',
    { ...milk, uom: undefined, positionDetails: undefined },
    { name: 'Предоплата за Молоко 2 шт', price: 100, prepayment: 100 },
  ],
  ['PrepaymentDeposit', { ...milk, price: 0.004, quantity: 1 }, { price: 0 }],
  ['PrepaymentDeposit', { ...milk, price: 0.004, quantity: 1000 }, { price: 0, prepayment: 4 }],
  ['PrepaymentDeposit', { ...milk, price: 0.01, quantity: 0.4 }, { price: 0, prepayment: 0 }],
  ['FullPrepaymentDeposit', { ...milk, price: 0.125, quantity: 1 }, { price: 0.13 }],
])('what a register prints for a position: %s %#', (receiptType, position, printed) => {
  // Only the listed fields are compared, so a row may leave out the rest.
  expect(positionDataByReceiptType(position, receiptType)).toMatchObject(printed);
});

test('the industry requisite leaves out what the check did not give', () => {
  const check = { reqId: 'r', reqTimestamp: 5, inst: '', version: '2' };
  expect(TAG_VALUES.getIndustryAttribute(check)).toBe('UUID=r&Time=5&Ver=2');
  expect(TAG_VALUES.getIndustryAttribute({ ...check, inst: 'i' })).toBe('UUID=r&Time=5&Inst=i&Ver=2');
});
