/*
 * Checks how doubted card moves are judged by setting a terminal's totals slip against the till's
 * own sum. `findWrongAnswers` gives the moves whose recorded answer the slip contradicts, an empty
 * list where the answers hold, and undefined where the slip can't decide. `findHidden` and
 * `isOtherSum` are tried on moves for which it gives undefined, or on totals without a slip. Slips
 * tell roubles as text, while moves and books are in kopecks, so 4000 stands against "40.00".
 */
import { expect, test } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { type ComparedMove, findHidden, findWrongAnswers, isOtherSum } from './wrong-answers.ts';

/**
 * The total isn't worked out here: pass a negative `back`, and a `total` that equals `taken` plus
 * `back`, as 90.00, -40.00 and 50.00 do.
 */
const report = (taken: string, back: string, total: string) =>
  `СВЕРКА ИТОГОВ\nОплаты: ${taken}\nВозвраты: ${back}\nИтого: ${total}`;

// Of 50.00 in the till's books and 40.00 in doubt; where two stories fit the slip, the cashier compares.
test.each([
  ['a payment that the cashier has denied has come', 'take', undefined, report('90.00', '0.00', '90.00'), 'wrong'],
  ['it has not', 'take', undefined, report('50.00', '0.00', '50.00'), 'right'],
  ['a cancelled payment is told nowhere', 'undo', true, 'ИТОГО 50.00', 'right'],
  ['it was not cancelled', 'undo', true, report('90.00', '0.00', '90.00'), 'wrong'],
  ['it stands on both sides', 'undo', true, report('90.00', '-40.00', '50.00'), 'right'],
  ['the slip may tell either', 'undo', true, 'ОПЛАТЫ 90.00\nИТОГО 50.00', 'unclear'],
  ['a return that the cashier has denied has come', 'give', undefined, report('50.00', '-40.00', '10.00'), 'wrong'],
  ['that return has not', 'give', undefined, report('50.00', '0.00', '50.00'), 'right'],
] as const)('%s', (_, direction, isBelieved, slip, outcome) => {
  // Without `isBelieved` the move counts as denied: a denied 40.00 on top of the books' 50.00 must
  // be missing from the slip, so 90.00 proves the denial wrong.
  const move: ComparedMove = {
    ...{ id: 'move', kind: 'doubted', at: 0, name: '', isBelieved },
    request: { id: 'move', sum: kopecks(4000), direction },
    totals: { slip, ours: kopecks(5000) },
  };
  // An empty list and undefined are different results: "right" clears the answer, "unclear" leaves
  // it open.
  expect(findWrongAnswers([move])).toEqual({ wrong: [move], right: [], unclear: undefined }[outcome]);
});

test('a return that is only recorded has not gone back where the slip tells of none, though it was all that was paid', () => {
  // The books come to 0 because 40.00 came and 40.00 is recorded as returned; the slip's total is
  // still 40.00, so only the return's answer is wrong.
  const totals = { slip: report('40.00', '0.00', '40.00'), ours: kopecks(0), back: kopecks(4000) };
  const [paid, back] = (['take', 'give'] as const).map((direction) => ({
    ...({ id: direction, kind: 'doubted', at: 0, name: '', isBelieved: true, totals } as const),
    request: { id: direction, sum: kopecks(4000), direction },
  }));
  expect(findWrongAnswers([paid!, back!])).toEqual([back]);
});

test('a payment and a return that were both denied are known by a slip that tells them apart', () => {
  // Nothing that was denied would leave 89.00 on it, too.
  const totals = { slip: report('268.00', '-89.00', '179.00'), ours: kopecks(8900) };
  const of = (id: string, direction: 'take' | 'give', sum: number): ComparedMove => ({
    ...{ id, kind: 'doubted', at: 0, name: '', totals },
    request: { id, sum: kopecks(sum), direction },
  });
  // 89.00 and the denied 179.00 make the 268.00 paid, and the denied return of 89.00 leaves
  // 179.00. The third move would raise the payments to 347.00, so its denial stands.
  const [paid, back, other] = [of('a', 'take', 17_900), of('b', 'give', 8900), of('c', 'take', 7900)];
  expect(findWrongAnswers([paid, back, other])).toEqual([paid, back]);
});

test('what the cashier has told of only after its own totals is told by no later ones', () => {
  // The move was asked about at 1, before these totals begin at 2, so even a slip that equals the
  // books settles nothing.
  const move: ComparedMove = {
    ...{ id: 'move', kind: 'doubted', at: 0, name: '' },
    request: { id: 'move', sum: kopecks(4000), direction: 'take', askedAt: 1 },
    totals: { slip: 'ИТОГО 50.00', ours: kopecks(5000), since: 2 },
  };
  expect([findWrongAnswers([move]), findHidden([move])]).toEqual([undefined, [move]]);
});

test('a cancelled payment on both sides is no sign that it was not cancelled, where nothing else was paid', () => {
  const move: ComparedMove = {
    ...{ id: 'move', kind: 'doubted', at: 0, name: '', isBelieved: true },
    request: { id: 'move', sum: kopecks(4000), direction: 'undo' },
    totals: { slip: report('40.00', '-40.00', '0.00'), ours: kopecks(0) },
  };
  // Undefined, not an empty list: the table's slip with 90.00 and -40.00 clears such an answer,
  // but this one doesn't.
  expect(findWrongAnswers([move])).toBeUndefined();
});

test('where the totals are the till’s, only a yes and a no of one sum are looked up', () => {
  const of = (id: string, sum: number, isBelieved?: true): ComparedMove => ({
    ...{ id, kind: 'doubted', at: 0, name: '', isBelieved, totals: { slip: null, ours: kopecks(0) } },
    request: { id, sum: kopecks(sum), direction: 'take' },
  });
  // Swapping the yes and the no of 49.00 would leave the sum unchanged, so both are listed; the
  // 89.00 has no denied twin.
  const [yes, no, other] = [of('yes', 4900, true), of('no', 4900), of('other', 8900, true)];
  expect(findHidden([yes, no, other])).toEqual([yes, no]);
});

// Two customers' payments of 79.00, both denied; the till has taken nothing by card.
test.each([
  ['one of them has come', 'Итого (руб): 79.00', true],
  ['none has', 'Итого (руб): 0.00', false],
  ['the slip tells something else', 'Итого (руб): 12.00', false],
  ['there is no slip', null, false],
])('knows from the slip alone that the sums differ: %s', (_, slip, isOther) => {
  const moves = ['Круассан', 'Паштет'].map(
    (name): ComparedMove => ({
      ...{ id: name, kind: 'doubted', at: 0, name, totals: { slip, ours: kopecks(0) } },
      request: { id: name, sum: kopecks(7900), direction: 'take' },
    }),
  );
  // A slip of 79.00 shows that one payment came but not whose, so no move can be named.
  expect([findWrongAnswers(moves), isOtherSum(moves)]).toEqual([undefined, isOther]);
});
