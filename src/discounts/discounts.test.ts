/*
 * Checks the discount engine from the outside, through its JSON text, and the cutting of amounts
 * that it relies on. Random checks are built first and recomputed with Decimal, apart from the
 * engine's integer kopecks, so that both ways must agree to the kopeck. Fixed cases then pin what
 * random ones would hardly show: the written form of amounts, binary rounding, the order of lines,
 * and the code and text of errors. A failure comes back as an answer and isn't thrown, so the
 * tests read it like a result.
 */
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { Allocate, kopecks } from '#shared/domain/money.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { type CheckLine, type CheckPosition, discountLib2 } from './index.ts';

const calculate = (check: object) => JSON.parse(discountLib2.calculate(JSON.stringify(check)));

/** What the register computes for a row. */
const rowSum = ({ Price, Count }: CheckLine | CheckPosition) => new Decimal(Price).times(Count).round(2);

/**
 * A position's own discount may exceed its row: 1.00 less 1.10 counts as 0, not as -0.10 taken
 * from the other rows.
 */
function sumOf(position: CheckPosition): Decimal {
  const sum = rowSum(position).minus(position.Discount);
  return sum.lt(0) ? new Decimal(0) : sum;
}

const thousandths = (max: number) => fc.integer({ min: 0, max: max * 1000 }).map((value) => value / 1000);

/**
 * Prices are drawn in kopecks, half of the draws from 0 to 300, where rounding weighs most. A
 * count is whole or has up to three decimals, the precision the engine counts in; a finer one
 * would not come back unchanged. An own share up to 1.1 also gives discounts above the row's sum.
 */
const anyPosition = fc
  .record({
    price: fc.oneof(fc.integer({ min: 0, max: 300 }), fc.integer({ min: 0, max: 5_000_000 })),
    Count: fc.oneof(
      fc.integer({ min: 1, max: 60 }),
      thousandths(9).filter((count) => count > 0),
    ),
    ownShare: fc.oneof(fc.constant(0), thousandths(1.1)),
    IsDiscountProhibited: fc.boolean(),
  })
  .map(({ price, Count, ownShare, IsDiscountProhibited }) => ({
    Price: price / 100,
    Count,
    Discount: Math.round(price * Count * ownShare) / 100,
    IsDiscountProhibited,
  }));

const anyCheck = fc
  .record({
    rows: fc.array(anyPosition, { minLength: 1, maxLength: 12 }),
    part: fc.oneof(fc.constantFrom(0, 1), thousandths(1)),
    short: fc.constantFrom(0, 0.01),
  })
  .map(({ rows, part, short }) => {
    // Separate Ids let the test gather the lines of one position again after a split.
    const Positions = rows.map((row, index) => ({ Id: `${index}`, ...row }));
    const open = sumBy(
      Positions.filter((position) => !position.IsDiscountProhibited),
      sumOf,
    );
    // The discount stays within what the open positions can bear, or the engine would answer with
    // an error. One kopeck short of the whole forces the spreading at its tightest; with nothing
    // open, 0 - 0.01 is lifted to 0.
    return { Positions, Discount: Math.max(0, open.times(part).round(2).minus(short).toNumber()) };
  });

test('a discount is spread to the kopeck over lines that the register computes alike', () => {
  fc.assert(
    fc.property(anyCheck, (check) => {
      const result = calculate(check);
      const lines: CheckLine[] = result.Lines;
      const total = sumBy(check.Positions, sumOf);
      expect(result.SumBeforeDiscount).toBe(total.toNumber());
      expect(result.Sum).toBe(total.minus(check.Discount).toNumber());
      expect(sumBy(lines, (line) => line.Amount).toNumber()).toBe(result.Sum);
      for (const line of lines) {
        expect(line.Count).toBeGreaterThan(0);
        // The register multiplies price by count itself, so a line whose amount differs from that
        // product could not be printed to the same sum.
        expect(rowSum(line).toNumber()).toBe(line.Amount);
      }
      for (const position of check.Positions) {
        const own = lines.filter((line) => line.Id === position.Id);
        expect(sumBy(own, (line) => line.Count).toNumber()).toBe(position.Count);
        const left = sumBy(own, (line) => line.Amount);
        expect(left.gte(0) && left.lte(sumOf(position))).toBe(true);
        if (position.IsDiscountProhibited) expect(left.toNumber()).toBe(sumOf(position).toNumber());
      }
    }),
    { seed: 20220201, numRuns: 3000 },
  );
});

test('an amount is cut into parts that add up to it', () => {
  const parts = (amount: number, ...ratios: number[]) => Allocate(kopecks(amount), ratios);
  expect(parts(100, 1, 1, 1)).toEqual([34, 33, 33]);
  expect(parts(-100, 1, 1, 1)).toEqual([-34, -33, -33]);
  expect(parts(100, 1, 3)).toEqual([25, 75]);
  // Amount times ratio is far beyond 2^53 here, so a plain number product would lose the last
  // kopeck.
  expect(parts(9_000_000_000_000, 3_000_000_000_001, 6_000_000_000_000)).toEqual([
    3_000_000_000_001, 5_999_999_999_999,
  ]);
});

const milk = { Id: 'milk', Price: 100, Count: 3, Discount: 0 };
/**
 * The quotes in the Id would break the answer's JSON if they were written unescaped.
 */
const salt = { Id: 'salt "coarse"', Price: 50, Count: 1, Discount: 0, IsDiscountProhibited: true };

test('a check comes back as text that keeps its kopecks', () => {
  // Compared as text, because parsing would turn 12.50 into 12.5. The mixed case of the field
  // names is part of the case.
  expect(discountLib2.calculate('{"positions":[{"id":"a","PRICE":12.5,"count":1,"discount":0}],"discount":0}')).toBe(
    '{"Lines":[{"Id":"a","Price":12.50,"Count":1,"Amount":12.50,"Extra":0,"IsDiscountProhibited":false}],' +
      '"Sum":12.50,"SumBeforeDiscount":12.50,"DiscountRatio":0}',
  );
  // Amounts are read as the binary numbers that they are.
  const read = [1.005, 0.125, 0.285, 19.99].map((Price) => calculate({ Positions: [{ ...milk, Price }], Discount: 0 }));
  // 1.005 and 0.285 are stored slightly below their decimal form and go down; 0.125 is exact and
  // goes up.
  expect(read.map(({ Lines }) => Lines[0].Price)).toEqual([1, 0.13, 0.28, 19.99]);
});

// First row: 200.00 over 3 pieces has no single price, since 66.67 × 3 = 200.01, so two pieces
// cost 66.67 and one 66.66. In the last row the discount is half a thousandth of 100.00, but 1 -
// 0.9995 falls just below that in binary, and the ratio is 0.
test.each([
  [{ Positions: [milk], Discount: 100 }, [66.67, 66.66], 0.333],
  [{ Positions: [milk], Discount: 300 }, [0], 1],
  [{ Positions: [milk, salt], Discount: 300 }, [0, 50], 0.857],
  // The lines of one position come together.
  [{ Positions: [milk, salt, milk], Discount: 0 }, [100, 100, 50], 0],
  [{ Positions: [{ ...milk, Count: 0.9 }], Discount: 0.01 }, [99.99], 0],
  [{ Positions: [{ ...milk, Price: 199.99, Count: 0.3333, Discount: 0 }], Discount: 0 }, [199.99], 0],
  [{ Positions: [{ ...milk, Price: 33.34, Discount: 0.02 }], Discount: 0.05 }, [33.32, 33.31], 0],
])('%j gives the prices %j', (check, prices, ratio) => {
  const { Lines, DiscountRatio } = calculate(check);
  expect(Lines.map((line: CheckLine) => line.Price)).toEqual(prices);
  expect(DiscountRatio).toBe(ratio);
});

// Reading fails with the first code, computing with the second. Salt's 50.00 bears no discount, so
// 300.01 is already too much for a check of 350.00.
test.each([
  ['INVALID_CHECK', { Positions: [{ ...milk, Price: '100' }], Discount: 0 }, 'Position 0: Price must be a number'],
  ['INVALID_CHECK', { Positions: [milk] }, 'Check: Discount must be a number'],
  ['CALCULATION_ERROR', { Positions: [], Discount: 0 }, "positions count can't be zero"],
  ['CALCULATION_ERROR', { Positions: [milk], Discount: -1 }, "Discount=-1.00 can't be negative"],
  [
    'CALCULATION_ERROR',
    { Positions: [milk, salt], Discount: 300.01 },
    "Discount=300.01 can't be greater when total sum=300.00",
  ],
])('%s: %j', (code, check, message) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(calculate(check)).toEqual({ error: { code, message } });
  expect(log).toHaveBeenCalledExactlyOnceWith(message);
  log.mockRestore();
});

test('an unreadable text gives an error that can be read', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The text stops inside an escape. Only the code is compared, as the message is the JSON
  // parser's own.
  expect(JSON.parse(discountLib2.calculate('{"a":"\\')).error.code).toBe('INVALID_CHECK');
  log.mockRestore();
});

test('a check as it stands keeps its quantities and has no discount', () => {
  // Here 0.3333 comes back whole, while the amount is still computed from 333 thousandths: 33.30.
  // The check's discount of 5 is left out.
  const answer = discountLib2.mapToCheck(JSON.stringify({ Positions: [{ ...milk, Count: 0.3333 }], Discount: 5 }));
  expect(JSON.parse(answer)).toMatchObject({
    Lines: [{ Price: 100, Count: 0.3333, Amount: 33.3 }],
    Sum: 33.3,
    SumBeforeDiscount: 33.3,
    DiscountRatio: 0,
  });
});
