/*
 * Pins down how receipt rows are summed, checked, turned into text and compared with an empty
 * form. Prices are in kopecks throughout.
 */
import { expect, test } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { DEFAULT_EXPENSE_RECEIPT_FORM_DATA as EMPTY, type ExpenseReceiptFormItem } from './constants.ts';
import { checkFormDirty, checkFormHasChanges, formatFormData, getReceiptSum } from './form-data.ts';

/**
 * A complete, valid row in which a test spoils single fields; the cast lets values of a wrong type
 * through.
 */
const row = (change: object = {}) =>
  ({
    ...{ name: 'Окна', type: 'услуга', price: new Decimal(123456), quantity: new Decimal(1), uom: 'шт' },
    ...change,
  }) as ExpenseReceiptFormItem;
const priced = (price: string, quantity: string) => row({ price: new Decimal(price), quantity: new Decimal(quantity) });

// 1001 × 0.5 = 500.5 gives 500, and 333 × 0.333 = 110.889 gives 110. Two rows of half a kopeck
// make 0, not 1, as each is cut before adding. A missing row or a price that is a plain number
// adds nothing.
test.each([
  [[], 0],
  [[priced('1001', '0.5')], 500],
  [[priced('333', '0.333')], 110],
  [[priced('1', '0.5'), priced('1', '0.5')], 0],
  [[undefined, row({ price: 100 }), priced('7', '3')], 21],
])('%# fractions of a kopeck are dropped in each row, and what is no exact decimal counts nothing', (rows, sum) => {
  expect(getReceiptSum(rows).toNumber()).toBe(sum);
});

// The order of checks is name, type, price, quantity, unit. The third row is faulty too, but the
// second is the one named.
test.each([
  [{ name: '', type: '' }, 'Название позиции 2 не может быть пустым'],
  [{ type: '', price: 5 }, 'Тип позиции 2 не может отсутствовать'],
  [{ price: 5, quantity: '1' }, 'Цена позиции 2 не может отсутствовать'],
  [{ quantity: 1, uom: '' }, 'Количество позиции 2 не может отсутствовать'],
  [{ uom: 'фут' }, 'Единица измерения позиции 2 не может отсутствовать'],
])('names what the first faulty row lacks first: %o', (change, message) => {
  expect(() => formatFormData({ receiptItems: [row(), row(change), row({ name: '' })] })).toThrow(message);
});

test('tells two rows and a comment as text', () => {
  const apples = { ...priced('5', '0.25'), name: 'Яблоки', type: 'товар', uom: 'кг' } as const;
  const { description, amount } = formatFormData({ comment: ' Для офиса', receiptItems: [row(), apples] });
  expect(description).toBe(
    ' Для офиса\nОкна, Услуга, 1 234,56, 1, шт, 1 234,56\nЯблоки, Товар, 0,05, 0,250, кг, 0,01\n',
  );
  // 123456 for the windows plus 5 × 0.25 = 1.25, cut to 1, for the apples.
  expect(amount.toNumber()).toBe(123457);
});

// Even a comment of one blank counts as a change, since it isn't trimmed.
test('a comment alone is a change, but no row', () => {
  const commented = { ...EMPTY, comment: ' ' };
  expect([EMPTY, commented].map((data) => [checkFormDirty(data), checkFormHasChanges(data)])).toEqual([
    [false, false],
    [false, true],
  ]);
});
