import { type CheckLoggers, type Fetch, SharedPatience } from '../exchange.ts';
import { PiotOnlineClient } from './check-client.ts';
import { ChestnyZnakTimeoutException, mapOnlineFailure } from './errors.ts';
import { HostList } from './host-list.ts';
import type { MarksCheckResultList } from './records.ts';
import { judgeAnswer, mapUnknown } from './verdict.ts';

export interface OnlineCheckConfiguration {
  /** Base address of the marking system's host-list service. */
  hostListAddress: string;
  /** The true API's token. */
  token?: string;
  /** The seller's taxpayer number. */
  inn?: string;
  /** Milliseconds that one host may take over a check. */
  timeoutMillis?: number;
}

/** Asks the marking system's online service. Fails only with a `PiotOnlineValidationThrowable`. */
export class PiotOnlineValidation {
  readonly #inn: string | undefined;
  readonly #hosts: HostList;
  readonly #client: PiotOnlineClient;
  readonly #loggers: CheckLoggers;
  readonly patience = new SharedPatience();

  constructor(fetch: Fetch, configuration: OnlineCheckConfiguration, loggers: CheckLoggers) {
    const { hostListAddress, token = '', inn, timeoutMillis } = configuration;
    this.#inn = inn;
    this.#hosts = new HostList(fetch, hostListAddress, token, loggers);
    this.#client = new PiotOnlineClient(fetch, this.#hosts, token, loggers, timeoutMillis);
    this.#loggers = loggers;
  }

  /** Gets the hosts ready, so that the first check needn't. */
  async initialization(): Promise<void> {
    this.#loggers.logInfo('PiotOnlineValidation initialization started');
    try {
      await this.#hosts.initializeCache();
    } catch (failure) {
      throw mapOnlineFailure(failure);
    }
  }

  async checkMarks(marks: readonly string[], fiscalDriveNumber?: string): Promise<MarksCheckResultList> {
    this.#loggers.logInfo('PiotOnlineValidation checkMarks');
    try {
      const answer = await this.patience.ask(() => this.#client.checkMarks(marks, fiscalDriveNumber));
      return judgeAnswer(answer, this.#inn);
    } catch (failure) {
      if (failure instanceof ChestnyZnakTimeoutException) return mapUnknown(marks);
      throw mapOnlineFailure(failure);
    }
  }
}
