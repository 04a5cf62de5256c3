/*
 * Checks the Moscow clock, the wording of relative times and the day ranges. Relative times are
 * handed their own present moment, while the range check reads the system clock, which its test
 * therefore sets.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { backendDateFormat, convertToMoscowTZ, formatTimeSince, getTimeSince, isWithinDateRange } from './dates.ts';

afterEach(() => vi.useRealTimers());

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

test('Moscow clocks read the same on a machine in any zone', () => {
  const clock = (instant: string) => backendDateFormat(convertToMoscowTZ(new Date(instant)));
  // Three hours ahead of UTC, this instant is past midnight and in the next month; the 700
  // milliseconds are cut off.
  expect(clock('2022-01-31T21:00:05.700Z')).toBe('2022-02-01 00:00:05');
  expect(clock('2022-07-01T09:30:00Z')).toBe('2022-07-01 12:30:00');
});

test('relative time names whole units and, from a week on, the local date', () => {
  const now = new Date(2022, 1, 10, 12, 0).getTime();
  expect(getTimeSince(now - HOUR + 1, now)).toEqual({ unit: 'minutes', value: 59 });
  expect(getTimeSince(now - 7 * DAY, now)).toEqual({ unit: 'absolute', timestamp: now - 7 * DAY });
  // The keys are the time passed. A moment in the future counts as zero, and 11 takes another form
  // than 21, as Russian plurals demand.
  const texts = new Map<number, string>([
    [-5 * MINUTE, 'только что'],
    [MINUTE - 1, 'только что'],
    [MINUTE, '1 минуту назад'],
    [2 * MINUTE, '2 минуты назад'],
    [5 * MINUTE, '5 минут назад'],
    [11 * MINUTE, '11 минут назад'],
    [21 * MINUTE, '21 минуту назад'],
    [22 * MINUTE, '22 минуты назад'],
    [HOUR, '1 час назад'],
    [3 * HOUR, '3 часа назад'],
    [5 * HOUR, '5 часов назад'],
    [23 * HOUR, '23 часа назад'],
    [DAY, '1 день назад'],
    [2 * DAY, '2 дня назад'],
    [6 * DAY, '6 дней назад'],
    [7 * DAY, '03.02.2022 12:00'],
  ]);
  expect([...texts.keys()].map((passed) => formatTimeSince(now - passed, now))).toEqual([...texts.values()]);
  expect(formatTimeSince('2022-02-10T11:00:00', now)).toBe('1 час назад');
  expect([undefined, null, '', 'вчера', Number.NaN, new Date('')].map((from) => formatTimeSince(from, now))).toEqual(
    Array(6).fill(undefined),
  );
});

// The end day counts when both sides are given, but not when the start is empty. A text that is no
// date, such as the thirtieth of February, makes the answer false.
test.each([
  ['', '', false],
  ['not a date', '30.02.2022', false],
  ['', '10.02.2022', false],
  ['', '11.02.2022', true],
  ['10.02.2022', '', true],
  ['11.02.2022', '', false],
  ['10.02.2022', '10.02.2022', true],
  ['01.03.2021', '02.01.2023', true],
  ['11.01.2022', '09.02.2022', false],
])('the tenth of February lies between "%s" and "%s": %s', (start, end, expected) => {
  // The first and the last minute must agree, since the time of day is dropped before comparing.
  for (const time of [
    [0, 0],
    [23, 59],
  ] as const) {
    vi.setSystemTime(new Date(2022, 1, 10, ...time));
    expect(isWithinDateRange(start, end)).toBe(expected);
  }
});
