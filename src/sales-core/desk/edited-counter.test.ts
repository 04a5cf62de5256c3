/*
 * Checks, case by case, what remains of a row's counter after its codes were edited, comparing
 * quantity, kind and the status of each code as one line of text.
 */
import { expect, test } from 'vitest';
import { type Counter, Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { editedCounter } from './edited-counter.ts';

const checked = (...codes: string[]) => codes.map((value) => new Mark({ value, status: 'SUCCESS' }));
const shown = ({ kind, quantity, marks }: Counter) =>
  `${quantity.toFixed()} ${kind}: ${marks.map(({ value, status }) => `${value} ${status}`).join(', ')}`;

// In the third case "b" was there at the opening and is gone from the codes, so it is dropped,
// while "c" is in neither list and stays. In the fourth, one of two uncoded pieces takes the new
// code, leaving 1 + 1 = 2.
test.each<[what: string, now: Counter, codes: string[], quantity: number | undefined, after: string]>([
  ['a code goes', new Marks(checked('a', 'b')), ['b'], undefined, '1 Marks: b SUCCESS'],
  ['a code comes', new Marks(checked('a')), ['a', 'b'], undefined, '2 Marks: a SUCCESS, b INITIAL'],
  ['one was scanned meanwhile', new Marks(checked('a', 'b', 'c')), ['a'], undefined, '2 Marks: a SUCCESS, c SUCCESS'],
  ['a piece gets its code', new Marks([], new Decimal(2)), ['a'], undefined, '2 Marks: a INITIAL'],
  ['a pack is opened', new Marks(checked('a')), ['a'], 5, '5 QuantityWithMark: a SUCCESS'],
  ['it is sold whole', new QuantityWithMark(new Decimal(5), checked('a')), ['a'], undefined, '1 Marks: a SUCCESS'],
])('%s', (_, now, codes, quantity, after) => {
  const opened = ['a', 'b'];
  const edited = editedCounter(now, { opened, codes, quantity: quantity ? new Decimal(quantity) : undefined });
  expect(shown(edited)).toBe(after);
});
