/*
 * Checks which notices and blocks a fresh manager picks for given versions and countries, with one
 * config for all the expectations.
 */
import { expect, it } from 'vitest';
import { createVersionNotificationManager } from './version-notifications.ts';

it('tells a version what concerns it, past rules that nobody can read', () => {
  const manager = createVersionNotificationManager();
  const notice = (versions: string, endDate: string, ...countries: string[]) => ({
    versions,
    type: 'info',
    text: versions,
    startDate: '01.01.2020',
    endDate,
    countries,
  });
  manager.updateConfig({
    notifications: [
      notice('no range', '', 'ru'),
      notice('<4.300', '01.01.2021', 'ru'),
      notice('<4.300', '', 'ru', 'kz'),
    ],
    forceUpdate: { blockedVersions: [{ versions: '=4.100.0', countries: ['ru'], blockReason: '' }] },
  });
  // The rule before the last also covers 4.200.0 in ru, but it ended on 01.01.2021, so the search
  // goes on to the open-ended one.
  expect(manager.checkNotifications('4.200.0', 'ru')).toMatchObject({ endDate: '' });
  expect(manager.checkNotifications('0.0-SNAPSHOT', 'kz')).toBeDefined();
  expect(manager.checkNotifications('4.200.0', 'uz')).toBeUndefined();
  // The bound itself is outside `<4.300`.
  expect(manager.checkNotifications('4.300', 'ru')).toBeUndefined();
  // A missing third number counts as zero: 4.100 meets `=4.100.0`.
  expect([manager.checkForceUpdate('4.100', 'ru'), manager.checkForceUpdate('4.101', 'ru')]).toEqual([
    expect.anything(),
    undefined,
  ]);
});
