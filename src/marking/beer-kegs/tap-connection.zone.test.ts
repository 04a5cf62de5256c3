/*
 * Checks what is told of a keg put on a tap, and when a new keg takes the place of an earlier one.
 * The expected times are worked out so that they hold in whatever time zone the tests run.
 */
import { expect, test } from 'vitest';
import { MarkType } from '#shared/domain/goods.ts';
import { parseTypedDay } from '#shared/utils/dates.ts';
import { isOnTapOf, toTapConnection } from './tap-connection.ts';

const keg = {
  mark: '01',
  markType: MarkType.BEER_ALCOHOL,
  validationStatus: 'SUCCESS',
  volume: 30,
  note: '',
  open: '2024-03-05T09:30:00.000Z',
  expired: '20.03.2024',
  productId: 'beer',
};

test('the service hears of a keg in the time of Moscow, wherever it was opened', () => {
  // Three hours are added to the instant and its UTC digits read as Moscow's: a midnight in UTC
  // becomes 03:00:00 of the same day.
  const expired = parseTypedDay(keg.expired)!;
  // The instant of the local midnight, by a way of its own.
  const moscow = new Date(expired.getTime() + 3 * 3_600_000).toISOString();
  // 09:30 UTC is 12:30 in Moscow. The empty note makes the tap fall back to the general label.
  expect(toTapConnection(keg, expired).mark).toEqual({
    cis: '01',
    moment: '2024-03-05 12:30:00',
    bestBefore: `${moscow.slice(0, 10)} ${moscow.slice(11, 19)}`,
    tap: 'Кега',
    volume: 30,
  });
  expect(toTapConnection({ ...keg, note: 'Кран 2' }).mark).toMatchObject({ tap: 'Кран 2', bestBefore: undefined });
});

// Spaces and case don't count, so "Кран 1" equals " кран1" even for another beer; the product
// decides only when both notes are empty.
test.each([
  ['Кран 1', 'dark', ' кран1', true],
  ['Кран 1', 'beer', 'Кран 2', false],
  ['Кран 1', 'beer', '', false],
  ['', 'beer', '', true],
  ['', 'dark', '', false],
])(
  'a new keg of "beer" may take the place of the one at "%s" with %s, when it comes to "%s": %s',
  (note, productId, tap, is) => {
    expect(isOnTapOf({ note, productId }, { ...keg, note: tap })).toBe(is);
  },
);
