/*
 * Checks how the moment of last contact is worded, and that leaving the warning doesn't lose the
 * list of stores.
 */
import { allSettled, fork } from 'effector';
import { expect, it } from 'vitest';
import { backendDateFormat, convertToMoscowTZ } from '#shared/utils/dates.ts';
import { $loginData } from '../login/model.ts';
import { $selectedStore } from '../stores/model.ts';
import { $cheque, $software, close, tellLastOnline } from './model.ts';

/**
 * Months count from zero, so 4 is May. The parts are local time, so the expected texts hold in any
 * time zone.
 */
const now = new Date(2026, 4, 5, 12, 30);
/**
 * Writes the moment as the service would, by the clocks of Moscow; a negative number gives one in
 * the future.
 */
const minutesAgo = (minutes: number) =>
  backendDateFormat(convertToMoscowTZ(new Date(now.getTime() - minutes * 60_000)));

// From 12:30, 14 minutes back is 12:16 and -2 is 12:32. The limit is 15 minutes either way, so 16
// gives an empty text.
it.each<[string, unknown, string]>([
  ['minutes ago, by the local clock', minutesAgo(14), 'Была на связи 05.05.2026 12:16'],
  ['with milliseconds', `${minutesAgo(5)}.123`, 'Была на связи 05.05.2026 12:25'],
  ['by a clock that is ahead', minutesAgo(-2), 'Была на связи 05.05.2026 12:32'],
  ['too long ago', minutesAgo(16), ''],
  ['no date', 'вчера', ''],
  ['none', undefined, ''],
])('a store last heard of: %s', (_, moment, text) => {
  expect(tellLastOnline(moment, now)).toBe(text);
});

it('keeps the stores when the service can no longer name them', async () => {
  const stores = [{ id: '1', name: 'Лавка' } as never];
  const scope = fork({ values: [[$loginData, stores]], handlers: [[close, () => null]] });
  await allSettled(close, { scope });
  // The effect answers null, so `next ?? stores` returns the old list; toBe asks for the very same
  // array.
  expect(scope.getState($loginData)).toBe(stores);
  expect([scope.getState($selectedStore), scope.getState($cheque), scope.getState($software)]).toEqual([
    null,
    'нет данных',
    'нет данных',
  ]);
});
