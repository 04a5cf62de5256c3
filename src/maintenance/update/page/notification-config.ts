import { format } from 'date-fns';
import semver from 'semver';
import type { NotificationConfig } from '../../notifications/page/config.ts';
import { AUTO_NOTIFY_ON_UPDATE_RULES, DEFAULT_NOTIFICATION_CONFIG } from '../constants.ts';
import { updateAppTxt } from '../texts.ts';

export const LocalNotificationConfigType = { INFO: 'info', WARNING: 'warning', BLOCK: 'block' } as const;
export type LocalNotificationConfigType =
  (typeof LocalNotificationConfigType)[keyof typeof LocalNotificationConfigType];

const COUNTRIES = ['ru', 'kz', 'uz'];

function normalise(version: string) {
  const found = semver.coerce(version);
  if (!found) throw new Error('Указана невалидная версия');
  return found;
}

export function getReleasesBehind(currentVersion: string, newestVersion: string): number {
  const [current, newest] = [normalise(currentVersion), normalise(newestVersion)];
  if (current.major !== newest.major) return AUTO_NOTIFY_ON_UPDATE_RULES.WARNING_BEHIND_RELEASES;
  return Math.max(0, newest.minor - current.minor);
}

/** What tells the running version of a newer one, or stops it. */
export function createNotificationConfig(
  configType: LocalNotificationConfigType,
  currentVersion: string,
  availableVersion: string,
  type = 'info',
): NotificationConfig {
  const concerned = { versions: `=${normalise(currentVersion)}`, countries: [...COUNTRIES] };
  if (configType === 'block') {
    return { notifications: [], forceUpdate: { blockedVersions: [{ ...concerned, blockReason: '' }] } };
  }
  const notice = {
    ...concerned,
    type,
    text: updateAppTxt('update-app.new-version-available', { version: availableVersion }),
    startDate: format(new Date(), 'dd.MM.yyyy'),
    endDate: '',
    buttonText: updateAppTxt('update-app.install-button'),
    onUpdateAction: 'update',
  };
  return { notifications: [notice], forceUpdate: { blockedVersions: [] } };
}

/** The notices for a register that lies behind the newest version. */
export function prepareNotificationConfig(currentVersion: string, newestVersion: string): NotificationConfig {
  const behind = getReleasesBehind(currentVersion, newestVersion);
  const { INFO_BEHIND_RELEASES, WARNING_BEHIND_RELEASES, BLOCK_BEHIND_RELEASES } = AUTO_NOTIFY_ON_UPDATE_RULES;
  if (behind >= BLOCK_BEHIND_RELEASES) return createNotificationConfig('block', currentVersion, newestVersion);
  if (behind === WARNING_BEHIND_RELEASES) {
    return createNotificationConfig('warning', currentVersion, newestVersion, 'error');
  }
  if (behind === INFO_BEHIND_RELEASES) return createNotificationConfig('info', currentVersion, newestVersion);
  return DEFAULT_NOTIFICATION_CONFIG;
}
