import type { VersionNotice } from '#shared/domain/context.ts';

/** A notice for some versions; the days are "dd.MM.yyyy", an empty one sets no limit. */
export type NoticeRule = VersionNotice & {
  versions: string;
  startDate: string;
  endDate: string;
  countries: string[];
};

/** Versions that may not be used any more. */
export type BlockRule = { versions: string; countries: string[]; blockReason: string };

/** What the service, or the page itself, tells versions of the register. */
export type NotificationConfig = {
  notifications: NoticeRule[];
  forceUpdate: { blockedVersions: BlockRule[] };
};
