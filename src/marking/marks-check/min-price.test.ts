/*
 * Runs the price rules for NCP and OTP over a table in which each row gives a record, a position
 * and whether the record stands. Small builders make both inputs with prices in kopecks, and the
 * test picks the rule by the position's mark type. A record that stands comes back as undefined,
 * while a replaced one must be INVALID and name the minimum.
 */
import { expect, test } from 'vitest';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { type CheckedPosition, overrideResultForNCP, overrideResultForOTP } from './min-price.ts';

const ok = (minPrice: bigint | null, quantity: number | null = null): ChzValidationData => ({
  mark: 'm',
  status: 'OK',
  productInfo: { minPrice, quantity },
});
const tobacco = (vrUnitPrice: number | null, pack?: number): CheckedPosition => ({
  assortment: { markType: 'OTP' },
  price: 1,
  vrUnitPrice,
  pack: pack === undefined ? null : { quantity: pack },
});
const vape = (price: number): CheckedPosition => ({ assortment: { markType: 'NCP' }, price });

// Worked shares: 10000n over 20 gives 500, but 10001n over 20 rounds up to 501, so 500 fails.
// 19900 / 17 is about 1170.59, under the rounded 1171, and passes only because the whole pack
// comes back to 19900.
test.each([
  ['a share of the pack', ok(10000n, 20), tobacco(500, 20), true],
  ['a kopeck below the share', ok(10000n, 20), tobacco(499, 20), false],
  ['a share rounded up', ok(10001n, 20), tobacco(500, 20), false],
  ['a pack at a minimum that its pieces don’t divide', ok(19900n, 17), tobacco(19900 / 17, 17), true],
  ['such a pack for a kopeck less', ok(10003n, 17), tobacco(10002 / 17, 17), false],
  ['the position’s own pack', ok(10000n, 0), tobacco(500, 20), true],
  ['a unit without a pack', ok(10000n, 20), tobacco(500), false],
  ['no minimum', ok(0n, 20), tobacco(1, 20), true],
  ['no unit price', ok(10000n), tobacco(null, 20), true],
  ['a refused code', { ...ok(10000n), status: 'INVALID' as const }, tobacco(1, 20), true],
  ['the minimum itself', ok(10000n), vape(10000), true],
  ['a kopeck below the minimum', ok(10000n), vape(9999), false],
  ['a code of no position', ok(10000n), null, true],
])('%s', (_name, record, position, stands) => {
  // A null position falls to the NCP rule, which leaves its record alone.
  const rule = position?.assortment.markType === 'OTP' ? overrideResultForOTP : overrideResultForNCP;
  const changed = rule(record, position);
  expect(changed?.status).toBe(stands ? undefined : 'INVALID');
  // The fragment fits each failing minimum, from 100,00 to 100,03.
  if (changed) expect(changed.description).toContain('100,0');
});
