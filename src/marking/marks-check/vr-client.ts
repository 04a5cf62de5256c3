import { mapToChzValidationData } from '#shared/domain/check-record.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { PiotValidation } from '../check-libraries/combined/combined-check.ts';
import type { CheckLoggers, Fetch } from '../check-libraries/exchange.ts';
import { MARKS_CHECKER_META, type MarksChecker } from './marks-checker.ts';
import { type ChestnyZnakLogClient, type MarksLogRequestType, sendRemoteLog } from './remote-log.ts';
import { marksCheckTxt } from './texts.ts';

export const MARKS_CHECK_REQUEST_TIMEOUT_MILLIS = 1500;

/** Every key stands in each configuration: one that is left out would keep its old value in use. */
export interface VRPiotConfiguration {
  /** The marking system's host-list service. */
  hostListAddress: string;
  /** The true API's token. */
  token: string | undefined;
  /** The seller's taxpayer number. */
  inn: string | undefined;
  /** The local module's address. */
  host: string | undefined;
  /** The local module's Basic authorisation: the module is asked exactly when there is one. */
  authorization: string | undefined;
}

export interface VRPiotClientNeighbours {
  fetch: Fetch;
  chestnyZnakLogClient: ChestnyZnakLogClient;
  /** The fiscal drive number of the connected register. */
  getFrNumber(): string | undefined;
  getIsClientEnabled(): boolean;
}

/** The checker over the online service and the local module. */
export class VRPiotClient implements MarksChecker {
  readonly meta = MARKS_CHECKER_META.CHZ;
  readonly #neighbours: VRPiotClientNeighbours;
  #instance: PiotValidation | undefined;
  #initialization = Promise.resolve();
  #configuration: VRPiotConfiguration | undefined;

  constructor(neighbours: VRPiotClientNeighbours) {
    this.#neighbours = neighbours;
  }

  /** The library as it is configured now; its caches go with it. */
  get instance(): PiotValidation | undefined {
    return this.#instance;
  }

  configure(next: VRPiotConfiguration): void {
    if (!this.#neighbours.getIsClientEnabled()) return;
    const keys = Object.keys(next) as (keyof VRPiotConfiguration)[];
    if (keys.every((key) => this.#configuration && next[key] === this.#configuration[key])) return;
    this.#configuration = { ...next };

    const instance = new PiotValidation(
      this.#neighbours.fetch,
      {
        ...next,
        timeoutMillis: MARKS_CHECK_REQUEST_TIMEOUT_MILLIS,
        isOfflineValidationRequired: Boolean(next.authorization),
      },
      {
        online: this.#loggers('CHESTNY_ZNAK_CODES_CHECK'),
        localModule: this.#loggers('MARKS_CODES_CHECK_LOCAL_MODULE'),
      },
    );
    this.#instance = instance;
    this.#initialization = instance.online
      .initialization()
      .catch((error) => logger.error(`Ошибка инициализации клиента ПИоТ: ${error}`));
  }

  renewPatience(rest?: number): void {
    this.#instance?.renewPatience(rest);
  }

  async checkMarks(marks: string[]) {
    if (!this.#neighbours.getIsClientEnabled()) return undefined;
    if (!this.#instance) throw new Error(marksCheckTxt('vr-piot-client.initialization-error'));
    await this.#initialization;
    // A configuration that came meanwhile serves this check already.
    const results = await this.#instance.checkMarks(marks, this.#neighbours.getFrNumber());
    return results.map(mapToChzValidationData);
  }

  #loggers(requestType: MarksLogRequestType): CheckLoggers {
    const remoteLogger = this.#neighbours.chestnyZnakLogClient;
    return {
      logInfo: logger.info,
      log: (method, url, body, status, response) =>
        runInBackground(
          sendRemoteLog({ remoteLogger, requestType, method, url, body, status, response }),
          'rpc/marks/log',
        ),
    };
  }
}
