import { expect, test } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { tellOfUnneededMoney } from './notices.ts';
import type { Payment, Sale } from './sale.ts';

test.each<[Sale['direction'], cash: number, change: number, told: number[]]>([
  ['sale', 0, 0, [3000]],
  ['sale', 2000, 400, [600]],
  ['sale', 2000, 1000, []],
  // What it pays out comes on top.
  ['return', 10_000, 0, [3000]],
])('of the cash that lay there before a %s it tells what goes back, with %i in cash and %i of change', (...row) => {
  const [direction, cash, change, told] = row;
  const payment = { id: '1', way: 'cash', sum: kopecks(cash), state: { kind: 'planned' } } satisfies Payment;
  const sale = { direction, at: 0, cashTaken: kopecks(3000), payments: [payment], receipts: [] };
  const body = { change: kopecks(change), document: { description: 'Хлеб' } };
  const statements = tellOfUnneededMoney({ ...sale, body } as unknown as Sale);
  expect(statements.map(({ params }) => JSON.parse(String(params.at(-1))).sum)).toEqual(told);
});
