/*
 * Finds the first notice and the first block that concern a version in a country. Both lookups
 * share one match and read the config when called, so a new one counts from the next call. Until a
 * config arrives, they find nothing.
 */
import type { BlockRule, NoticeRule, NotificationConfig } from '#maintenance/notifications/page/config.ts';
import type { Managers } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';
import { isWithinDateRange } from '#shared/utils/dates.ts';
import { semverCheck } from '#shared/utils/versions.ts';

/**
 * The country goes first: a range meant for other countries is neither read nor logged.
 */
function concerns({ versions, countries }: BlockRule | NoticeRule, version: string, country: string): boolean {
  try {
    return countries.includes(country) && semverCheck(versions, version);
  } catch (failure) {
    // One mistyped range must not hide the other notices.
    logger.error('Непонятный диапазон версий в оповещении', failure);
    return false;
  }
}

/** Knows what there is to tell the running version. */
export function createVersionNotificationManager(): Managers['versionNotificationManager'] {
  let config: NotificationConfig = { notifications: [], forceUpdate: { blockedVersions: [] } };
  return {
    updateConfig(next) {
      config = next as NotificationConfig;
    },
    checkForceUpdate: (version, country) =>
      config.forceUpdate.blockedVersions.find((block) => concerns(block, version, country)),
    // The order in the config decides: of several notices that fit and are within their dates, the
    // first is returned.
    checkNotifications: (version, country) =>
      config.notifications.find(
        (notice) => concerns(notice, version, country) && isWithinDateRange(notice.startDate, notice.endDate),
      ),
  };
}
