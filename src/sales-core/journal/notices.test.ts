/*
 * Checks the sums that notices carry. The first test reads them straight from the unsaved
 * statements; the second commits statements to a test database, since there SQL does the counting.
 */
import { expect, test } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createJournal } from './journal.ts';
import { doubt, leaveToTotals, tellOfFinished, tellOfUnneededMoney } from './notices.ts';
import type { Payment, Sale } from './sale.ts';

// With 3000 in the drawer, a sale of 2000 with 400 of change leaves 600; a debt of 4000 with 500
// still needs 1500.
test.each<[Sale['direction'], cash: number, change: number, back: number[], due: number]>([
  ['sale', 0, 0, [3000], 0],
  ['sale', 2000, 400, [600], 0],
  ['sale', 2000, 1000, [], 0],
  ['debt', 2000, 0, [1000], 0],
  ['debt', 4000, 500, [], 1500],
  // What it pays out comes on top.
  ['return', 10_000, 0, [3000], 10_000],
])('counts the cash that lay there before a %s, with %i in cash and %i of change', (...row) => {
  const [direction, cash, change, back, due] = row;
  const payment = { id: '1', way: 'cash', sum: kopecks(cash), state: { kind: 'planned' } } satisfies Payment;
  const sale = { direction, at: 0, cashTaken: kopecks(3000), payments: [payment], receipts: [] };
  const body = { change: kopecks(change), document: { description: 'Хлеб', sum: 10_000, prepaid: 0 } };
  const ended = { ...sale, body } as unknown as Sale;
  const statements = [...tellOfUnneededMoney(ended, false), tellOfFinished(ended)];
  const notices = statements.map(({ params }) => JSON.parse(String(params.at(-1))));
  // Both arrays must match in length, so an empty `back` also proves that no cash-left notice is
  // made.
  expect(notices).toMatchObject([...back.map((sum) => ({ kind: 'cash-left', sum })), { kind: 'finished', cash: due }]);
});

test.each<[string, state: Payment['state'], ours: number]>([
  ['has gone back', { kind: 'undone' }, -3000],
  ['has stayed', { kind: 'moved', deniedUndo: { id: '2' } }, 0],
])('counts in the next totals that a payment of the last ones %s by the cashier’s word', async (_, state, ours) => {
  using database = openTestDatabase();
  const journal = createJournal(database);
  // This comparison at 2 becomes the lower bound of the next one.
  await journal.commit(...leaveToTotals({ at: 2 }));
  // Asked at 1, the payment belongs to the earlier totals; only its going back, noted at 3, brings
  // -3000. A denied undo carries an `origin`, and so counts nothing.
  const payments = [{ id: '1', way: 'card', sum: kopecks(3000), askedAt: 1, state }];
  const sale = { direction: 'sale', at: 3, shiftId: '', payments, receipts: [], body: { document: {} } };
  await journal.commit(...doubt(sale as unknown as Sale), ...leaveToTotals({ at: 4 }));
  expect(await journal.notices()).toMatchObject([{ totals: { ours } }]);
});
