/*
 * Pins down how a receipt position becomes document lines and what their sums in kopecks come to.
 * Fixed positions show the exact split, then generated prices, quantities and code counts check
 * that the split loses nothing. `marked` puts codes on the `milk` position for both; expenses have
 * a test of their own.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { Decimal, type DecimalSource } from '#shared/domain/decimal.ts';
import { MarkType } from '#shared/domain/goods.ts';
import type { ReceiptPosition } from '../../records.ts';
import { expenseLine, positionLines } from './lines.ts';

const milk: ReceiptPosition = {
  name: 'Молоко',
  price: '45.5',
  quantity: '2',
  uom: 'шт',
  paymentItemType: 'commodity',
  packagingType: { type: 'piece' },
};
const marked = (values: string[], change: Partial<ReceiptPosition> = {}): ReceiptPosition => ({
  ...milk,
  ...change,
  marks: { markType: MarkType.MILK, marks: values.map((value) => ({ value })) },
});

it('gives each code a line, and one line to what has none', () => {
  const told = (position: ReceiptPosition, type: Parameters<typeof positionLines>[1] = 'Sale') =>
    positionLines(position, type).map(({ quantity, sum, mark }) => [quantity.toFixed(), sum, mark?.value]);
  // Two codes take one piece each at 45.5, and the third piece is left without a code.
  expect(told(marked(['KM-1', 'KM-2'], { quantity: 3 }))).toEqual([
    ['1', 4550, 'KM-1'],
    ['1', 4550, 'KM-2'],
    ['1', 4550, undefined],
  ]);
  // The value "0" is no real code, so the position stays whole: 2 × 45.5 is 9100 kopecks.
  expect(told(marked(['0']))).toEqual([['2', 9100, undefined]]);
  // One unit at the price of the whole.
  expect(told(marked(['KM-1', 'KM-2']), 'PrepaymentDeposit')).toEqual([['1', 9100, undefined]]);
});

it('adds up to the position, whatever is marked', () => {
  const sumOf = (quantity: DecimalSource, price: DecimalSource) => new Decimal(quantity).times(price).round(2);
  // Compared by identity when the quantity is chosen, so the generator must hand out this very
  // object.
  const byWeight = { packagingType: { type: 'weight' as const }, uom: 'кг' };
  fc.assert(
    fc.property(
      fc.integer({ min: 1, max: 500_000 }),
      fc.integer({ min: 1, max: 6 }),
      fc.integer({ min: 200, max: 30_000 }),
      fc.constantFrom<Partial<ReceiptPosition>>(byWeight, { packSize: 20 }, {}),
      (kopecks, codes, thousandths, kind) => {
        const price = kopecks / 100;
        // Weights run from 0.2 to 30 and may be less than the number of codes; pieces number at
        // least one per code.
        const quantity = kind === byWeight ? thousandths / 1000 : codes + (thousandths % 5);
        const values = Array.from({ length: codes }, (_, index) => `KM-${index}`);
        const lines = positionLines(marked(values, { ...kind, price, quantity }), 'Sale');
        expect(lines.reduce((total, { sum }) => total + sum, 0)).toBe(sumOf(quantity, price).times(100).toNumber());
        expect(lines.filter(({ mark }) => mark)).toHaveLength(codes);
        expect(lines.every((line) => line.quantity.gt(0))).toBe(true);
      },
    ),
  );
});

it('takes an expense in kopecks, and no kind that it does not know', () => {
  const item = { name: 'Такси', quantity: new Decimal('0.333'), price: new Decimal(1001), uom: 'шт' };
  // 1001 kopecks are 10.01, times 0.333 is 3.33333, rounded to 333 kopecks.
  expect(expenseLine({ ...item, type: 'услуга' })).toMatchObject({ sum: 333, kind: 'service', vat: 'NoVat' });
  expect(() => expenseLine({ ...item, type: 'подарок' as 'товар' })).toThrow('расхода подарок');
});
