import { parseISO } from 'date-fns';

const MOSCOW = '+03:00';

/** A date of the marking system in milliseconds since 1970; a day without a time lasts to its end in Moscow. */
export function parseISODateToMillis(text: string): number | undefined {
  const hasZone = /(?:Z|[+-]\d\d:?\d\d)$/i.test(text);
  const instant = /^\d{4}-\d\d-\d\d$/.test(text)
    ? `${text}T23:59:59.999${MOSCOW}`
    : text.replace(' ', 'T') + (hasZone ? '' : MOSCOW);
  const millis = parseISO(instant).getTime();
  return Number.isNaN(millis) ? undefined : millis;
}

/** Goods may be sold on their last day; a date that can't be read expires nothing. */
export function isExpired(expireDate: string | null, now: number): boolean {
  const expires = expireDate === null ? undefined : parseISODateToMillis(expireDate);
  return expires !== undefined && expires < now;
}
