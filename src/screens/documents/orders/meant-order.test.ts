/*
 * Checks findMeant case by case: the typed text, the numbers of the orders, and the place that
 * must come back, where undefined means that Enter opens nothing.
 */
import { expect, it } from 'vitest';
import { findMeant } from './meant-order.ts';

it.each([
  ['its own number, whoever has it in his telephone', '00123', ['00500', '00123'], 1],
  ['the number without what stands before it', '123', ['A-00123', 'A-01230'], 0],
  ['the end of another number', '123', ['01123'], undefined],
  ['a telephone', '9161234567', ['00007'], undefined],
  ['the same number twice', '7', ['A-00007', 'B-00007'], undefined],
  ['the only order of a buyer', 'анна', ['00007'], 0],
  ['one of his orders', 'анна', ['00007', '00008'], undefined],
  ['a part of a number with letters', 'A-0012', ['A-00120'], undefined],
])('by Enter opens only what was meant: %s', (_, typed, names, place) => {
  // Only name is read, so an order needs no other fields here.
  const orders = names.map((name) => ({ name }));
  expect(findMeant(orders, typed)).toBe(place);
});
