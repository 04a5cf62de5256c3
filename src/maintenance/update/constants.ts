import type { NotificationConfig } from '../notifications/page/config.ts';
import { updateAppTxt } from './texts.ts';

/** How many releases behind the newest one a version is told of it, warned, and stopped. */
export const AUTO_NOTIFY_ON_UPDATE_RULES = {
  INFO_BEHIND_RELEASES: 3,
  WARNING_BEHIND_RELEASES: 4,
  BLOCK_BEHIND_RELEASES: 5,
} as const;

export const DEFAULT_NOTIFICATION_CONFIG: NotificationConfig = {
  notifications: [],
  forceUpdate: { blockedVersions: [] },
};

export const DEFAULT_CHECK_FOR_UPDATES_ERROR_MESSAGE = updateAppTxt(
  'update-app-checker.default-check-for-updates-error-message',
);
export const DEFAULT_DOWNLOAD_UPDATE_ERROR_MESSAGE = updateAppTxt(
  'update-app-checker.default-download-update-error-message',
);
