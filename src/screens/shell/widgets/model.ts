import { format, parseISO } from 'date-fns';
import { createEffect } from 'effector';
import { convertToMoscowTZ } from '#shared/utils/dates.ts';
import { $loginData, type LoginData } from '../login/model.ts';
import { $selectedStore } from '../stores/model.ts';
import { warningTxt } from './texts.ts';

/** A register that was heard of so shortly ago may still be selling. */
export const MAX_PING_TIME = 15 * 60 * 1000;

/** The service speaks by the clocks of Moscow, the cashier reads his own; its clock may be a little ahead of ours. */
export function tellLastOnline(lastCheckMoment: unknown, now = new Date()): string {
  if (typeof lastCheckMoment !== 'string') return '';
  const passed = convertToMoscowTZ(now).getTime() - parseISO(lastCheckMoment).getTime();
  // A text that is no date compares as false.
  if (!(Math.abs(passed) < MAX_PING_TIME)) return '';
  return warningTxt('warning.last-online-date', { dateTime: format(now.getTime() - passed, 'dd.MM.yyyy HH:mm') });
}

export const $offline = $selectedStore.map((store) => tellLastOnline(store?.state?.lastCheckMoment));
export const $cheque = $selectedStore.map(
  (store) => store?.environment?.chequePrinter?.name ?? warningTxt('warning.no-data'),
);
export const $software = $selectedStore.map((store) => {
  const software = store?.environment?.software;
  return software ? `${software.name} ${software.version ?? ''}` : warningTxt('warning.no-data');
});

/** Leaves the warning; new login data take the place of the old. */
export const close = createEffect<void, LoginData | null>();
$loginData.on(close.doneData, (stores, next) => next ?? stores);
