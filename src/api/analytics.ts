import { format } from 'date-fns';
import { logger } from '#shared/logger/logger.ts';
import type { SystemService } from '#shared/run/system-facts.ts';
import type { HttpClient } from './client.ts';

export const ANALYTICS_REQUEST_PATH = 'analytics';
export const SOFTWARE_VERSION_PREFIX = 'POS_DESKTOP_v';
export const DATE_TIME_FORMAT = 'yyyy-MM-dd HH:mm:ssxxx';

const SHORT_NAMES: Readonly<Record<string, string>> = { win32: 'win', darwin: 'macos' };

/** Takes an error to those who mend the system. */
export type ErrorReport = { captureException(error: unknown): void };

/** Tells the service what happens at the register. What can't be sent is lost; nobody waits for it. */
export class AnalyticsClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  readonly #system: SystemService;
  readonly #errorReport: ErrorReport;

  constructor(httpClient: Pick<HttpClient, 'fetch'>, system: SystemService, errorReport: ErrorReport) {
    this.#httpClient = httpClient;
    this.#system = system;
    this.#errorReport = errorReport;
  }

  getPlatform(): string {
    const { platform, release, arch } = this.#system;
    return `${SHORT_NAMES[platform] ?? 'linux'}_v${release}${arch}`;
  }

  /** Never fails. */
  async send(type: string, properties: Record<string, unknown> = {}): Promise<void> {
    try {
      await this.post(type, properties);
    } catch (error) {
      logger.error(`Error on sending analytics event: ${error}`);
      this.#errorReport.captureException(error);
    }
  }

  /** The same for a caller who sends it again after a failure. */
  async post(type: string, properties: Record<string, unknown>): Promise<void> {
    const { softwareVersion, now } = this.#system;
    const all = { OS: this.getPlatform(), softwareVersion: SOFTWARE_VERSION_PREFIX + softwareVersion };
    const body = {
      type,
      moment: format(now, DATE_TIME_FORMAT),
      properties: [...Object.entries(all), ...Object.entries(properties)]
        .filter(([, value]) => value !== undefined)
        .map(([key, value]) => ({ key, value })),
    };
    await this.#httpClient.fetch({ method: 'POST', path: ANALYTICS_REQUEST_PATH, body });
  }
}
