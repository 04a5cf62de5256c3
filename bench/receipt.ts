/*
 * Times the receipt's logic without a browser: spreading a discount over rows, and adding or
 * changing one row of a long receipt. `milliseconds` does all the timing, while `spreadDiscount`
 * and `editReceipt` build their data beforehand, so that the building isn't counted. The same work
 * on a smaller receipt gives the ratios that show how time grows with the rows.
 */
import { discountLib2 } from '#discounts/index.ts';
import { Quantity } from '#receipt/counters.ts';
import { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import type { Figure } from './figure.ts';
import { LIMITS } from './limits.ts';

/**
 * What a run takes in milliseconds when the machine has nothing else to do: the fastest tenth of many. `prepare` goes
 * before each and isn't counted.
 */
async function milliseconds(run: () => unknown, prepare?: () => unknown): Promise<number> {
  const times: number[] = [];
  while (times.length < 100) {
    await prepare?.();
    const start = performance.now();
    await run();
    times.push(performance.now() - start);
  }
  // Of 100 sorted times this is the eleventh smallest, so a few lucky runs and many disturbed ones
  // don't move it.
  return times.sort((a, b) => a - b)[10]!;
}

function spreadDiscount(rows: number): () => void {
  // The rows mix whole and fractional counts, own discounts and rows closed to discounts. Row 0
  // has a count of 0.355, a discount of 1.5 and the prohibition; row 1 has a count of 2 and
  // neither.
  const Positions = Array.from({ length: rows }, (_, index) => ({
    Id: `row-${index}`,
    Price: 19.99 + (index % 100),
    Count: index % 3 ? 1 + (index % 5) : 0.355 + (index % 100) / 1000,
    Discount: index % 4 ? 0 : 1.5,
    IsDiscountProhibited: index % 10 === 0,
  }));
  const check = JSON.stringify({ Positions, Discount: rows * 7.77 });
  return () => {
    // A refusal comes back as text rather than as an exception; unchecked, it would be timed as if
    // it were a calculation.
    if (discountLib2.calculate(check).startsWith('{"error"')) throw new Error('The discount was refused');
  };
}

/** Adds a row to a receipt of so many, and changes one in it; the new sum counts as part of both. */
async function editReceipt(rows: number): Promise<{ adding: number; changing: number }> {
  const shop = openShop();
  const one = new Quantity(decimal(1));
  const positions = Array.from({ length: rows }, (_, index) => {
    const item = product({ isDiscountProhibited: index % 10 === 0 });
    const discount = index % 4 ? ZeroDiscount : { type: 'PERCENT' as const, value: decimal(7) };
    return new OfflinePosition({ item, counter: one, price: decimal(index).plus(0.99), discount });
  });
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(5) });
  // Taken after the discount is selected, so every restored receipt carries the 5 percent as well.
  const full = withFields(shop.receipt(), { positions });
  // Without this reset before each run, additions would pile up, and the last of 100 runs would
  // start from 1098 rows instead of 999.
  const putBack = () => shop.host.setState(full);
  const item = product();
  const adding = await milliseconds(async () => {
    await shop.addPosition(item, one);
    shop.receipt().amount();
  }, putBack);
  const changing = await milliseconds(async () => {
    // Replaces the last row with a copy of the first at a new price; indexes start at 0, hence
    // `rows - 1`.
    await shop.updatePosition(rows - 1, withFields(positions[0]!, { price: decimal(5) }));
    shop.receipt().amount();
  }, putBack);
  return { adding, changing };
}

export default async function receipt(): Promise<Figure[]> {
  // 600 rows are four times 150, so growth in step with the rows gives about 4, under the limit of
  // 5.2.
  const few = await milliseconds(spreadDiscount(150));
  const many = await milliseconds(spreadDiscount(600));
  const thousand = await milliseconds(spreadDiscount(1000));

  // Writing the log on the console would cover the figures.
  const { info } = console;
  console.info = () => {};
  const short = await editReceipt(250);
  const long = await editReceipt(999);
  console.info = info;
  return [
    { name: 'a row added to a receipt of 999', measured: long.adding, limit: LIMITS.receipt.adding, unit: 'ms' },
    {
      name: 'the same against a receipt of 250',
      measured: long.adding / short.adding,
      limit: LIMITS.receipt.addingToMore,
      unit: 'times',
    },
    { name: 'a row changed in a receipt of 999', measured: long.changing, limit: LIMITS.receipt.changing, unit: 'ms' },
    {
      name: 'the same against a receipt of 250',
      measured: long.changing / short.changing,
      limit: LIMITS.receipt.changingInMore,
      unit: 'times',
    },
    { name: 'a discount spread over 1000 rows', measured: thousand, limit: LIMITS.receipt.discount, unit: 'ms' },
    {
      name: 'the same over 600 rows against 150',
      measured: many / few,
      limit: LIMITS.receipt.discountOverMore,
      unit: 'times',
    },
  ];
}
