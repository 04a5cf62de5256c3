import { format, isValid, parseISO, startOfDay } from 'date-fns';
import { failUnknownValue } from './objects.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** The local date and time as the service expects it. */
export function backendDateFormat(date: Date): string {
  return format(date, 'yyyy-MM-dd HH:mm:ss');
}

/** The day that a person has typed as day.month.year; nothing when there is no such day. */
export function parseTypedDay(text: string): Date | undefined {
  const [, day, month, year] = /^(\d\d)\.(\d\d)\.(?!0000)(\d{4})$/.exec(text) ?? [];
  const found = parseISO(`${year}-${month}-${day}`);
  return isValid(found) ? found : undefined;
}

let moscowClock: Intl.DateTimeFormat | undefined;

const readMoscowClock = (date: Date) => {
  // Making one takes a good part of the register's start.
  moscowClock ??= new Intl.DateTimeFormat('en-US', {
    timeZone: 'Europe/Moscow',
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  });
  return moscowClock.formatToParts(date);
};

/** A date whose local clock reads what the clocks in Moscow show at this instant. */
export function convertToMoscowTZ(date: Date): Date {
  const parts = Object.fromEntries(readMoscowClock(date).map(({ type, value }) => [type, Number(value)]));
  const { year, month, day, hour, minute, second } = parts as Record<string, number>;
  return new Date(year!, month! - 1, day, hour, minute, second);
}

/** A moment as most of the service reads it: by the clocks in Moscow, wherever the shop is. */
export const moscowTime = (moment: Date | number) => backendDateFormat(convertToMoscowTZ(new Date(moment)));

export type TimeSince = { unit: 'minutes' | 'hours' | 'days'; value: number } | { unit: 'absolute'; timestamp: number };

type Instant = number | Date | string | null | undefined;

function toTimestamp(from: Instant): number {
  if (typeof from === 'number') return from;
  if (typeof from === 'string') return parseISO(from).getTime();
  return from?.getTime() ?? Number.NaN;
}

export function getTimeSince(from: Instant, now: number | Date = Date.now()): TimeSince | undefined {
  const timestamp = toTimestamp(from);
  if (!Number.isFinite(timestamp)) return undefined;
  const passed = Math.max(0, Number(now) - timestamp);
  if (passed < HOUR) return { unit: 'minutes', value: Math.floor(passed / MINUTE) };
  if (passed < DAY) return { unit: 'hours', value: Math.floor(passed / HOUR) };
  if (passed < 7 * DAY) return { unit: 'days', value: Math.floor(passed / DAY) };
  return { unit: 'absolute', timestamp };
}

const russianPlural = new Intl.PluralRules('ru');
const UNIT_FORMS = {
  minutes: { one: 'минуту', few: 'минуты', many: 'минут' },
  hours: { one: 'час', few: 'часа', many: 'часов' },
  days: { one: 'день', few: 'дня', many: 'дней' },
};

export function formatTimeSince(from: Instant, now?: number | Date): string | undefined {
  const since = getTimeSince(from, now);
  if (!since) return undefined;
  switch (since.unit) {
    case 'absolute':
      return format(since.timestamp, 'dd.MM.yyyy HH:mm');
    case 'minutes':
    case 'hours':
    case 'days': {
      if (since.value === 0) return 'только что';
      const form = russianPlural.select(since.value) as 'one' | 'few' | 'many';
      return `${since.value} ${UNIT_FORMS[since.unit][form]} назад`;
    }
    default:
      return failUnknownValue(since, 'Неизвестный формат давности');
  }
}

/** Whether today lies between two days "dd.MM.yyyy"; an empty text leaves that side open. */
export function isWithinDateRange(startDate: string, endDate: string): boolean {
  const today = startOfDay(new Date());
  // A text that is no date compares as false on either side.
  const [start, end] = [startDate, endDate].map((text) => parseTypedDay(text) ?? Number.NaN) as [Date, Date];
  if (!startDate) return today < end;
  if (!endDate) return today >= start;
  return today >= start && today <= end;
}
