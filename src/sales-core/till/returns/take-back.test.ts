/*
 * Pins down the arithmetic of returns: what is left of a sale after earlier returns, what a part
 * of it costs, and how money and points go back. A return has the same shape as a sale, so `sold`
 * builds both, and the rows of one are subtracted from those of the other. The first group covers
 * rows, codes and prices, the second the ways of payment, the refusals and the points. Sums are
 * whole kopecks, and the parts together must not exceed what was paid.
 */
import { describe, expect, it, vi } from 'vitest';
import type { Receipt } from '#receipt/receipts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { Payment, Sale } from '../../journal/sale.ts';
import { noticeText } from './find-sale.ts';
import { findParts, type Known, planReturn, pointsBack } from './plan-return.ts';
import { toReturnReceipt } from './return-receipt.ts';
import { findReturnTerms } from './return-terms.ts';
import { exceeds, keptRows, paidForOne, priceOf, returnableRows } from './take-back.ts';

type Position = Sale['body']['document']['positions'][number];

/**
 * The price is derived and may lose a fraction, as 1000 / 3 gives 333, so the sum is the exact
 * figure of a row.
 */
const row = (id: string, quantity: number, sum: number, marks?: string[]): Position => ({
  ...{ id, quantity, sum, marks },
  price: Math.round(sum / quantity),
});
const sold = (positions: Position[], payments: Partial<Payment>[] = []) =>
  ({ payments, receipts: [], shiftId: '1', body: { document: { positions, giftCards: [] } } }) as unknown as Sale;
/**
 * With no repayments in the journal, `findKnown` hands a sale on credit back as it is.
 */
const journalOf = (known: Known) => ({ saleWithReturns: async () => known, repaymentsAfter: async () => [] });
const shown = (rows: readonly Position[]) => rows.map(({ id, quantity, sum }) => `${quantity} ${id} = ${sum}`);

describe('what the customer still has', () => {
  // Money leaves rows of the same product first. Where `a` was free but came back for 200, the 200
  // are taken from `b`, which keeps 700. With a kopeck too much, `a` keeps 91 + 364 − 110 = 345
  // and `b` its 900. The weight 0.3 − 0.1 must come out as 0.2, which plain floating-point
  // subtraction misses.
  it.each([
    ['nothing came back', [row('a', 3, 1000)], [], ['3 a = 1000']],
    ['a third', [row('a', 3, 1000)], [row('a', 1, 333)], ['2 a = 667']],
    ['the rest after two thirds', [row('a', 3, 1000)], [row('a', 1, 333), row('a', 1, 333)], ['1 a = 334']],
    ['a part by weight', [row('a', 0.3, 100)], [row('a', 0.1, 33)], ['0.2 a = 67']],
    ['the dearer of two', [row('a', 1, 500), row('a', 1, 900)], [row('a', 1, 900)], ['1 a = 500', '0 a = 0']],
    ['a free one for money', [row('a', 1, 0), row('b', 1, 900)], [row('a', 1, 200)], ['0 a = 0', '1 b = 700']],
    [
      'a kopeck too much for one of two rows',
      [row('b', 1, 900), row('a', 0.5, 91), row('a', 2, 364)],
      [row('a', 0.6, 110)],
      ['1 b = 900', '0 a = 0', '1.9 a = 345'],
    ],
    ['over two rows', [row('a', 1, 500), row('a', 2, 1000)], [row('a', 3, 1500)], ['0 a = 0', '0 a = 0']],
  ])('%s', (_, positions, back, expected) => {
    // Each row comes back in a return of its own, so two thirds are two returns of 333 and leave
    // 334.
    const returns = back.map((position) => sold([position]));
    expect(shown(keptRows(sold(positions), returns))).toEqual(expected);
  });

  it('never gives a kopeck more than was paid, however many parts come back', () => {
    const sale = sold([row('a', 7, 1000)]);
    const returns: Sale[] = [];
    for (let piece = 0; piece < 7; piece += 1) {
      // What is kept has to be worked out anew for each piece. Seven pieces at 1000 / 7 = 142.86,
      // each rounded to 143, would come to 1001; priced out of what is still left, they end at
      // exactly 1000.
      const [kept] = keptRows(sale, returns);
      returns.push(sold([row('a', 1, priceOf(kept!, 1))]));
    }
    expect(returns.reduce((sum, { body }) => sum + body.document.positions[0]!.sum, 0)).toBe(1000);
    expect(exceeds([row('a', 1, 1)], keptRows(sale, returns))).toBe(true);
  });

  // A rounded sum doesn't give the price back: 4907 / 0.353 is about 13,901, while the shelf price
  // is 13,900. The price of the row stands where the sum of a weight is within a kopeck of it, as
  // 1491 is of 0.1 × 14,900. With a discount the sum decides: 4416 / 0.353 gives 12,510, and a
  // whole piece sold for 99 has cost 99.
  it.each([
    ['a weight at the price on the shelf', 0.353, 13_900, 4907, 13_900],
    ['what is left of it', 0.1, 14_900, 1491, 14_900],
    ['a weight with a discount', 0.353, 13_900, 4416, 12_510],
    ['a piece a kopeck cheaper', 1, 100, 99, 99],
  ])('knows what was paid for one: %s', (_, quantity, price, sum, paid) => {
    expect(Math.round(paidForOne({ quantity, price, sum }))).toBe(paid);
  });

  it('knows which codes came back, and takes no other ones', () => {
    const kept = keptRows(sold([row('a', 2, 200, ['x', 'y']), row('a', 1, 90, ['z'])]), [
      sold([row('a', 1, 100, ['z'])]),
    ]);
    // `z` was sold for 90 and came back for 100, which is the price of the other row. The code
    // still decides which row it leaves.
    expect(kept.map(({ marks }) => marks)).toEqual([['x', 'y'], []]);
    const isTaken = (mark: string) => !exceeds([row('a', 1, 80, [mark])], kept);
    expect(['x', 'z', 'another'].map(isTaken)).toEqual([true, false, false]);
  });

  it('pays no more for a product than it has cost, whatever the others were', () => {
    const kept = keptRows(sold([row('a', 2, 160), row('b', 1, 500)]), []);
    // The 180 would fit into the 660 of the whole sale but exceed the 160 paid for `a`. A new
    // return may not draw on the money of another product, though `keptRows` accepts that of an
    // earlier one.
    expect([180, 160].map((sum) => exceeds([row('a', 2, sum)], kept))).toEqual([true, false]);
  });

  it('makes one row again of what was cut into two prices', () => {
    // The first row is the one that came back. If the two were joined, the rest stands in the
    // first place; if not, it stays in the second.
    const joined = (...positions: Position[]) => shown(returnableRows(sold(positions), [sold([positions[0]!])]));
    const piece = row('a', 78, 18_564, ['x']);
    // 78 pieces at 238 and 79 at 237 are a kopeck apart and share a code, so they are one row.
    // With another code in the next case they stay two.
    expect(joined(piece, row('a', 79, 18_723, ['x']))).toEqual(['79 a = 18723', '0 a = 0']);
    expect(joined(piece, row('a', 79, 18_723, ['y']))).toEqual(['0 a = 0', '79 a = 18723']);
    // Rows without codes are joined as well when their prices are a kopeck apart: 71 at 4875 and
    // 29 at 4874.
    expect(joined(row('a', 71, 346_125), row('a', 29, 141_346))).toEqual(['29 a = 141346', '0 a = 0']);
    // Pieces of cheese without codes.
    expect(joined(row('a', 0.3, 300), row('a', 0.5, 500))).toEqual(['0 a = 0', '0.5 a = 500']);
    expect(joined(row('a', 1, 1000), row('a', 0.5, 500))).toEqual(['0 a = 0', '0.5 a = 500']);
    // Out of one keg.
    expect(joined(row('a', 1, 20_000, ['x']), row('a', 1, 18_000, ['x']))).toEqual(['0 a = 0', '1 a = 18000']);
  });

  it('leaves its code to an opened pack', () => {
    expect(keptRows(sold([row('a', 20, 200, ['x'])]), [sold([row('a', 5, 50, ['x'])])])).toMatchObject([
      { quantity: 15, marks: ['x'] },
    ]);
  });

  it('knows which glasses of one keg came back', () => {
    const poured = (packIds: string[], ...positions: Position[]) => {
      const sale = sold(positions);
      // `packIds` runs parallel to the rows, so the second row was poured into the small glass.
      return { ...sale, body: { ...sale.body, packIds } };
    };
    const sale = poured(['large', 'small'], row('a', 0.5, 100, ['x']), row('a', 0.6, 120, ['x']));
    // Both rows cost 200 for one and share their code. Only the glass tells that the 0.3 leaves
    // the second row.
    expect(shown(keptRows(sale, [poured(['small'], row('a', 0.3, 60, ['x']))]))).toEqual(['0.5 a = 100', '0.3 a = 60']);

    // Kegs without a code are told apart by their tap alone.
    const from = (ids: string[], ...positions: Position[]) => {
      const { body, ...other } = sold(positions);
      return { ...other, body: { ...body, kegs: ids.map((id) => ({ id, note: `Кран ${id}` })) } };
    };
    const ofTwo = from(['3', '4'], row('a', 1, 200, ['0']), row('a', 1, 200, ['0']));
    // Product, price and code are equal in both rows, so the id of the keg alone picks the second.
    expect(shown(keptRows(ofTwo, [from(['4'], row('a', 0.5, 100, ['0']))]))).toEqual(['1 a = 200', '0.5 a = 100']);
  });

  it('finds goods by their codes, others over the rows, and none that was not sold', () => {
    const kept = [row('a', 1, 100, ['x']), row('a', 1, 90, ['y']), row('b', 2, 20), row('b', 3, 27)];
    const find = (...goods: Position[]) => findParts(kept, goods)?.map((part) => [part.row.sum, part.quantity]);
    // The code finds the row at 90 although it comes second. The 4 of `b` use up the row of 2 and
    // take 2 from the next.
    expect(find(row('a', 1, 0, ['y']), row('b', 4, 0))).toEqual([
      [90, 1],
      [20, 2],
      [27, 2],
    ]);
    // One product that can't be covered makes the whole answer undefined: a code that wasn't sold,
    // 6 where 5 were, or a product missing from the sale.
    expect([find(row('a', 1, 0, ['z'])), find(row('b', 6, 0)), find(row('c', 1, 0))]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
    // Two glasses out of one keg.
    const glasses = [row('a', 0.5, 100, ['x']), row('a', 1, 190, ['x'])];
    // Scanned one by one.
    const bags = findParts([row('a', 2, 26_467)], [row('a', 1, 0), row('a', 1, 0)]);
    // Two scans must become one part of 2. As 26,467 is odd, two halves rounded up would give a
    // kopeck too much.
    expect(bags?.map((part) => priceOf(part.row, part.quantity))).toEqual([26_467]);
    // The 0.7 is more than the first glass, so the missing 0.2 comes from the second.
    expect(findParts(glasses, [row('a', 0.7, 0, ['x'])])?.map(({ quantity }) => quantity)).toEqual([0.5, 0.2]);
    // Sold twice, the dearer one stands on the return.
    expect(findParts([row('a', 1, 90), row('a', 2, 200)], [{ id: 'a', quantity: 1, amount: 100 }])).toMatchObject([
      { row: { sum: 200 }, quantity: 1 },
    ]);
  });
});

describe('how the money goes back', () => {
  // The slip names the same terminal as `terminal` below; the cases that change or omit that name
  // can't use it for the card.
  const state = { kind: 'moved', slip: { referenceNumber: '7', filename: 'unitodi' } } as const;
  const pay = (way: Payment['way'], sum: number) => ({ way, sum: kopecks(sum), state });
  const terminal = { filename: 'unitodi', allowsPart: true };
  const card = [pay('card', 1000)];
  // Earlier returns lower what each way can still get. Of 500 in cash, 100 are back, which leaves
  // just the 400 that are asked for; of 1000 by card, 800 are back, so a return of 700 splits into
  // 200 by card and 500 in cash.
  it.each([
    ['cash as cash', [pay('cash', 1000)], [], 400, terminal, 'cash 400'],
    ['a part to its card', card, [], 400, terminal, 'cash 0, card 400'],
    [
      'a part in the menu of a terminal that takes back only all',
      card,
      [],
      400,
      { ...terminal, allowsPart: false },
      'cash 0, recorded-card 400, part',
    ],
    [
      'a part in cash as far as cash was paid, where the terminal takes back only all',
      [...card, pay('cash', 500)],
      [pay('cash', 100)],
      400,
      { ...terminal, allowsPart: false },
      'cash 400',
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
      'cash 0, recorded-card 1000, other-terminal',
    ],
    ['to the application', [pay('eps', 1000)], [], 400, { allowsPart: true }, 'cash 0, eps 400'],
    ['by QR code at the bank', [pay('qr', 1000)], [], 400, terminal, 'cash 0, recorded-qr 400, bank'],
    [
      'without a terminal',
      [pay('recorded-card', 1000)],
      [],
      400,
      { allowsPart: true },
      'cash 0, recorded-card 400, other-terminal',
    ],
  ])('%s', (_, payments, back, sum, connected, expected) => {
    const known = { sale: sold([], payments), returns: back.map((one) => sold([], [one])) };
    const answer = planReturn(known, [{ row: row('a', 1, sum), quantity: 1, marks: [] }], connected);
    const toCard = answer.noncash > 0 && `${answer.way} ${answer.noncash}`;
    // `filter(Boolean)` drops the `false` of a return without a noncash part and an absent
    // obstacle.
    expect([`cash ${answer.cash}`, toCard, answer.obstacle].filter(Boolean).join(', ')).toBe(expected);
  });

  it('names only the money that this return gives out of what a gift card or a prepayment has paid', () => {
    // The card is filled first: 1000 fit on it, and 1190 leave 190 for the prepayment. Once an
    // earlier return has used up the card, all 149 come out of the prepayment.
    const sale = sold([], [...card, pay('prepaid', 339)]);
    const tell = (sum: number, returns: Sale[] = []) =>
      noticeText(planReturn({ sale, returns }, [{ row: row('a', 1, sum), quantity: 1, marks: [] }], terminal));
    expect([tell(1000), tell(1190), tell(149, [sold([], card)])]).toEqual([
      undefined,
      'Предоплата заказа возвращается наличными: выдайте 1,90.',
      'Предоплата заказа возвращается наличными: выдайте 1,49.',
    ]);
  });

  it.each([
    ['cash', true, true],
    ['debt', false, false],
    // The module takes back only what it has sold.
    ['debt', true, true],
  ] as const)(
    'of a sale without a fiscal receipt, paid by %s, in the module: %s',
    async (way, isInModule, isNonFiscal) => {
      const known = { sale: { ...sold([row('a', 1, 1000)], [pay(way, 1000)]), id: 'sale' }, returns: [] };
      // An empty object is enough here, as `toReturnReceipt` reads nothing but the two cashier
      // fields from it.
      const receipt = toReturnReceipt({} as Receipt, [], known);
      const attempt = {
        receipt,
        toCard: kopecks(0),
        noncash: kopecks(0),
        shiftId: '1',
        way: 'cash',
        isInModule,
      } as const;
      // `toEqual` ignores the undefined `module`. With `toCard` at zero the terms are returned
      // before a payment is looked for.
      expect(await findReturnTerms(journalOf(known), attempt)).toEqual({ known, isNonFiscal });
    },
  );

  it('gives back no more without cash than was paid so; a debt may have been repaid elsewhere', async () => {
    const terms = (ways: ReturnType<typeof pay>[]) => {
      const known = { sale: { ...sold([row('a', 1, 1000)], ways), id: 'sale' }, returns: [] };
      const attempt = {
        toCard: kopecks(0),
        noncash: kopecks(500),
        shiftId: '1',
        way: 'card',
        isInModule: false,
      } as const;
      const receipt = toReturnReceipt({} as Receipt, [], known);
      return findReturnTerms(journalOf(known), { ...attempt, receipt });
    };
    // 500 without cash exceed the 400 paid by card, so a text comes back instead of terms. On
    // credit the same 500 pass, although this journal knows of no repayment.
    expect(await terms([pay('cash', 600), pay('card', 400)])).toMatch('не больше 4,00');
    for (const ways of [card, [pay('debt', 1000)]]) expect(await terms(ways)).toMatchObject({ known: {} });
  });

  it.each([
    ['eps', { num: '7' }, ['cash', 'app']],
    // The module's own program gives it back.
    ['eps', undefined, ['app']],
    ['recorded-card', undefined, ['cash', 'card']],
  ] as const)(
    'in Uzbekistan what was paid by %s, with the receipt %o, goes back by %j',
    async (paid, lastdoc, ways) => {
      const record = { positions: [], receiptDetails: { payType: paid === 'eps' ? 0 : undefined } };
      const receipts = [{ record, state: { kind: 'printed', fiscal: { lastdoc } } }] as unknown as Sale['receipts'];
      const known = { sale: { ...sold([row('a', 1, 1000)], [pay(paid, 1000)]), id: 'sale', receipts }, returns: [] };
      const receipt = toReturnReceipt({} as Receipt, [], known);
      // A return without rows amounts to zero, and `appObstacle` refuses cash for an unnamed
      // receipt only when there is money to give. Without the mock, cash would wrongly be taken in
      // the second case.
      vi.spyOn(receipt, 'amount').mockReturnValue(new Decimal(10));
      const attempt = { receipt, toCard: kopecks(0), noncash: kopecks(0), shiftId: '1', isInModule: true };
      const terms = async (way: 'cash' | 'card' | 'app') => findReturnTerms(journalOf(known), { ...attempt, way });
      const taken = [];
      // A refusal is a string, so an object means that the money may go this way.
      for (const way of ['cash', 'card', 'app'] as const) if (typeof (await terms(way)) === 'object') taken.push(way);
      expect(taken).toEqual(ways);
    },
  );

  it('takes the points of the sale back, and gives back the spent ones', () => {
    const withPoints = (positions: Position[], earned: number, spent: number) => {
      const sale = sold(positions);
      return { ...sale, body: { ...sale.body, document: { ...sale.body.document, bonus: { earned, spent } } } };
    };
    const sale = withPoints([row('a', 3, 1000), row('b', 1, 0)], 50, 200);
    // A third of the money moves a third of the points: 50 × 0.333 = 16.65 becomes 17, and 200 ×
    // 0.333 = 66.6 becomes 67. The last return gets the remaining 33 and 133, so rounding neither
    // loses nor adds a point.
    const first = pointsBack({ sale, returns: [] }, [row('a', 1, 333)])!;
    const returns = [withPoints([row('a', 1, 333)], first.earned, first.spent)];
    expect([first, pointsBack({ sale, returns }, [row('a', 2, 667), row('b', 1, 0)])]).toEqual([
      { earned: 17, spent: 67 },
      { earned: 33, spent: 133 },
    ]);
  });
});
