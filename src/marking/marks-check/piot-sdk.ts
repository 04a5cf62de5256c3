/*
 * Checks codes through an ESPPIoT instance that is built from the current settings and the build's
 * version. Configuring has to come before the first check, and it replaces the instance only when
 * the host or INN differs from the last call. Checks and patience renewals are then handed to that
 * instance, and its answers are mapped into the records that the other checkers give too.
 */
import { mapPioTSDKResult } from '#shared/domain/check-record.ts';
import { logger } from '#shared/logger/logger.ts';
import { build } from '#shared/run/build.ts';
import { normalizeHost } from '#shared/utils/addresses.ts';
import { simpleStringHash } from '#shared/utils/hash.ts';
import { ESPPIoT } from '../check-libraries/esp/esp-piot.ts';
import type { Fetch } from '../check-libraries/exchange.ts';
import { MARKS_CHECKER_META, type MarksChecker } from './marks-checker.ts';
import { marksCheckTxt } from './texts.ts';

const PIOT_SDK_NAME = 'Вармео-ПОС';
const PIOT_PMSR_VERSION = build.VERSION.replace('-SNAPSHOT', '');
export const ESP_DEFAULT_HOST = 'https://localhost:51401';

export interface PIoTSDKNeighbours {
  fetch: Fetch;
  /**
   * Asked anew at each check, so switching the checker on or off needs no new configuration.
   */
  getIsClientEnabled(): boolean;
  /** Under which id the marking system knows this application. */
  getSdkId(): string;
}

/** The checker over the marking system's service on the workstation. */
export class PIoTSDK implements MarksChecker {
  readonly meta = MARKS_CHECKER_META.ESP;
  readonly #neighbours: PIoTSDKNeighbours;
  /**
   * Undefined until the first configuration.
   */
  #instance: ESPPIoT | undefined;
  #configuredFor: string | undefined;

  constructor(neighbours: PIoTSDKNeighbours) {
    this.#neighbours = neighbours;
  }

  /** Without a host: the service on this workstation. */
  configure(settings: { host: string | undefined; inn: string | undefined }): void {
    // One that stays keeps its calls in turn, and remembers how the service speaks.
    const wanted = JSON.stringify([settings.host, settings.inn]);
    // Before the first call the stored key is undefined, which equals no JSON string, so that call
    // does build an instance.
    if (wanted === this.#configuredFor) return;
    this.#configuredFor = wanted;
    // An empty host takes the default just as a missing one does, because the fallback tests for
    // truthiness.
    const configuration = {
      id: this.#neighbours.getSdkId(),
      token: simpleStringHash(PIOT_PMSR_VERSION),
      inn: settings.inn,
      host: normalizeHost(settings.host || ESP_DEFAULT_HOST, 'https'),
      name: PIOT_SDK_NAME,
      version: PIOT_PMSR_VERSION,
    };
    this.#instance = new ESPPIoT(this.#neighbours.fetch, configuration, logger.info);
  }

  renewPatience(rest?: number): void {
    this.#instance?.renewPatience(rest);
  }

  /**
   * The switch is tested first: a disabled checker answers undefined even when it was never
   * configured, while an enabled one without an instance rejects.
   */
  async checkMarks(marks: string[]) {
    if (!this.#neighbours.getIsClientEnabled()) return undefined;
    if (!this.#instance) throw new Error(marksCheckTxt('vr-piot-client.initialization-error'));
    return (await this.#instance.checkMarks(marks)).map(mapPioTSDKResult);
  }
}
