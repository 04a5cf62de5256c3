import { discountLib2 } from '#discounts/index.ts';
import type { Figure } from './figure.ts';

/** What a run takes in milliseconds when the machine has nothing else to do: the fastest tenth of many. */
function milliseconds(run: () => void): number {
  const times = Array.from({ length: 100 }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[10]!;
}

function spreadDiscount(rows: number): () => void {
  const Positions = Array.from({ length: rows }, (_, index) => ({
    Id: `row-${index}`,
    Price: 19.99 + (index % 100),
    Count: index % 3 ? 1 + (index % 5) : 0.355 + (index % 100) / 1000,
    Discount: index % 4 ? 0 : 1.5,
    IsDiscountProhibited: index % 10 === 0,
  }));
  const check = JSON.stringify({ Positions, Discount: rows * 7.77 });
  return () => {
    if (discountLib2.calculate(check).startsWith('{"error"')) throw new Error('The discount was refused');
  };
}

export default async function receipt(): Promise<Figure[]> {
  const few = milliseconds(spreadDiscount(150));
  const many = milliseconds(spreadDiscount(600));
  return [
    { name: 'a discount spread over 1000 rows', measured: milliseconds(spreadDiscount(1000)), limit: 5, unit: 'ms' },
    { name: 'the same over 600 rows against 150', measured: many / few, limit: 5, unit: 'times' },
  ];
}
