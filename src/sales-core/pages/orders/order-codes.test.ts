/*
 * Checks that collectCodes spreads 25 ordered pieces over packs of 20 by what is left in each,
 * with a scanner that goes on after a refusal.
 */
import { expect, it, vi } from 'vitest';
import { decimal, pack, product } from '#receipt/test-shop.fixture.ts';
import { collectCodes } from './order-codes.ts';

// No product is found by any code, so collectCodes takes each as belonging to the product that
// waits for one.
vi.mock('../../desk/goods-source.ts', () => ({ findByCode: async () => [] }));

it('takes ordered pieces from whole packs, and the rest from one that still holds as many', async () => {
  const cigarillos = product({ markType: 'OTP', partialDisposal: true, packs: [pack(20)] });
  const left = new Map([
    ['full', 20],
    ['opened', 14],
  ]);
  // 25 / 20 = 1.25 asks for two codes. The first stands for a whole pack, and 'opened' has 14 of
  // 20; after 'full' only 5 remain, which 'opened' can give.
  const scans = ['opened', 'full', 'opened'];
  const refused: string[] = [];
  const counter = await collectCodes(cigarillos, decimal(25), {
    operations: { validatePositionWithMark: () => {} },
    canOpenPacks: true,
    async refuseTooMuch(_, { kind, quantity, marks }) {
      if ((kind === 'Marks' ? 20 : quantity.toNumber()) > left.get(marks[0]!.value)!) throw new Error('too much');
    },
    async askCode({ check }) {
      for (;;) {
        const code = scans.shift()!;
        const isRefused = await check(code).then(
          () => false,
          () => refused.push(code),
        );
        if (!isRefused) return code;
      }
    },
  });
  expect(refused).toEqual(['opened']);
  expect(counter?.marks.map(({ value }) => value)).toEqual(['full', 'opened']);
  expect(counter?.quantity.toNumber()).toBe(25);
});
