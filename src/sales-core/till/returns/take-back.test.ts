import { describe, expect, it } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import type { Payment, Sale } from '../../journal/sale.ts';
import { exceeds, keptRows, moneyBack, priceOf } from './take-back.ts';

type Position = Sale['body']['document']['positions'][number];

const row = (id: string, quantity: number, sum: number, marks?: string[]): Position => ({
  ...{ id, quantity, sum, marks },
  price: Math.round(sum / quantity),
});
const sold = (positions: Position[], payments: Partial<Payment>[] = []) =>
  ({ payments, shiftId: '1', body: { document: { positions } } }) as unknown as Sale;
const shown = (rows: readonly Position[]) => rows.map(({ id, quantity, sum }) => `${quantity} ${id} = ${sum}`);

describe('what the customer still has', () => {
  it.each([
    ['nothing came back', [row('a', 3, 1000)], [], ['3 a = 1000']],
    ['a third', [row('a', 3, 1000)], [row('a', 1, 333)], ['2 a = 667']],
    ['the rest after two thirds', [row('a', 3, 1000)], [row('a', 1, 333), row('a', 1, 333)], ['1 a = 334']],
    ['a part by weight', [row('a', 0.3, 100)], [row('a', 0.1, 33)], ['0.2 a = 67']],
    ['the dearer of two', [row('a', 1, 500), row('a', 1, 900)], [row('a', 1, 900)], ['1 a = 500', '0 a = 0']],
    ['a free one for money', [row('a', 1, 0), row('b', 1, 900)], [row('a', 1, 200)], ['0 a = 0', '1 b = 700']],
    ['over two rows', [row('a', 1, 500), row('a', 2, 1000)], [row('a', 3, 1500)], ['0 a = 0', '0 a = 0']],
  ])('%s', (_, positions, back, expected) => {
    const returns = back.map((position) => sold([position]));
    expect(shown(keptRows(sold(positions), returns))).toEqual(expected);
  });

  it('never gives a kopeck more than was paid, however many parts come back', () => {
    const sale = sold([row('a', 7, 1000)]);
    const returns: Sale[] = [];
    for (let piece = 0; piece < 7; piece += 1) {
      const [kept] = keptRows(sale, returns);
      returns.push(sold([row('a', 1, priceOf(kept!, 1))]));
    }
    expect(returns.reduce((sum, { body }) => sum + body.document.positions[0]!.sum, 0)).toBe(1000);
    expect(exceeds([row('a', 1, 1)], keptRows(sale, returns))).toBe(true);
  });

  it('knows which codes came back', () => {
    const kept = keptRows(sold([row('a', 2, 200, ['x', 'y'])]), [sold([row('a', 1, 100, ['x'])])]);
    expect(kept[0]!.marks).toEqual(['y']);
  });
});

describe('how the money goes back', () => {
  const state = { kind: 'moved', slip: { referenceNumber: '7', filename: 'unitodi' } } as const;
  const pay = (way: Payment['way'], sum: number) => ({ way, sum: kopecks(sum), state });
  const terminal = { filename: 'unitodi', allowsPart: true };
  const card = [pay('card', 1000)];
  it.each([
    ['cash as cash', [pay('cash', 1000)], [], 400, terminal, 'cash 400'],
    ['a part to its card', card, [], 400, terminal, 'cash 0, card 400'],
    [
      'a part in cash where the terminal takes back only all',
      card,
      [],
      400,
      { ...terminal, allowsPart: false },
      'cash 400, part',
    ],
    ['all to its card with every terminal', card, [], 1000, { ...terminal, allowsPart: false }, 'cash 0, card 1000'],
    [
      'the card gets no more than it paid',
      [...card, pay('cash', 500)],
      [pay('card', 800)],
      700,
      terminal,
      'cash 500, card 200',
    ],
    [
      'of another terminal',
      card,
      [],
      1000,
      { ...terminal, filename: 'kaspi' },
      'cash 0, recorded 1000, other-terminal',
    ],
    ['to the application', [pay('eps', 1000)], [], 400, { allowsPart: true }, 'cash 0, app 400'],
    ['without a terminal', [pay('recorded-card', 1000)], [], 400, { allowsPart: true }, 'cash 0, recorded 400'],
  ])('%s', (_, payments, back, sum, connected, expected) => {
    const answer = moneyBack(
      sold([], payments),
      back.map((one) => sold([], [one])),
      kopecks(sum),
      connected,
    );
    const way = (answer.isByApp && 'app') || (answer.isCardRecorded && 'recorded') || 'card';
    const toCard = answer.card > 0 && `${way} ${answer.card}`;
    expect([`cash ${answer.cash}`, toCard, answer.obstacle].filter(Boolean).join(', ')).toBe(expected);
  });
});
