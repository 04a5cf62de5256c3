import { logger } from '#shared/logger/logger.ts';
import { setAsyncInterval } from '#shared/utils/async-interval.ts';
import { having, list, type Reader, readJson, record, text } from '#shared/utils/json.ts';
import type { BlockRule, NoticeRule, NotificationConfig } from './config.ts';

const notice: Reader<NoticeRule> = having<NoticeRule>({
  versions: text,
  type: text,
  text,
  startDate: text,
  endDate: text,
  countries: list(text),
});
const block: Reader<BlockRule> = having<BlockRule>({ versions: text, countries: list(text) });
const notificationConfig: Reader<NotificationConfig> = record({
  notifications: list(notice),
  forceUpdate: record({ blockedVersions: list(block) }),
});

export type NotificationConfigEdges = {
  /** The text of the service's file. */
  load(): Promise<string>;
  /** What this register finds out by itself. */
  prepareLocal(): NotificationConfig;
  notify(config: NotificationConfig): void;
  /** In milliseconds. */
  getInterval(): number;
};

/** Looks from time to time for what the service tells versions of the register. */
export function createNotificationConfigClient({ load, prepareLocal, notify, getInterval }: NotificationConfigEdges) {
  let remote: NotificationConfig | undefined;
  let stop: (() => void) | undefined;

  /** Both at once: each configuration replaces the one before, and the local one must lift no block of the service. */
  function tell() {
    const configs = [...(remote ? [remote] : []), prepareLocal()];
    notify({
      notifications: configs.flatMap(({ notifications }) => notifications),
      forceUpdate: { blockedVersions: configs.flatMap(({ forceUpdate }) => forceUpdate.blockedVersions) },
    });
  }

  async function poll() {
    try {
      remote = readJson(notificationConfig, await load());
    } catch (failure) {
      // What it said before stays in force.
      logger.info(`Файл оповещений не прочитан: ${failure}`);
    }
    tell();
  }

  const stopPolling = () => stop?.();

  return {
    async initConfigPolling(): Promise<void> {
      stopPolling();
      const pollOn = () => poll().catch((failure) => logger.error('Оповещения не показаны', failure));
      stop = setAsyncInterval(pollOn, getInterval());
      await poll();
    },
    stopPolling,
    /** What this register knows has changed. */
    tellAgain: () => stop && tell(),
  };
}
