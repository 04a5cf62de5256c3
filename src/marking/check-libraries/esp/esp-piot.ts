import type { MarkingCodeValidationResult } from '#shared/domain/check-results.ts';
import { readJson } from '#shared/utils/json.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { clearedFirstGSSymbol } from '../combined/identity-code.ts';
import { exchange, type Fetch, isSuccess, SharedPatience } from '../exchange.ts';
import {
  type ClientInfo,
  type PiotStatus,
  readError,
  readResultV1,
  readResultV2,
  readStatus,
  writeCheckRequest,
} from './records.ts';
import { describeError, describeFailure, mapCodeResponses, notChecked } from './verdict.ts';

export interface ESPConfiguration extends ClientInfo {
  /** Scheme, host and port. */
  host: string;
  /** The seller's taxpayer number. */
  inn?: string;
  /** Milliseconds for each request. */
  requestTimeout?: number;
}

/** The service answered a request for its status with another HTTP status than 200. */
export class HttpCodeException extends Error {
  override name = 'HttpCodeException';
  readonly code: number;

  constructor(code: number) {
    super(`HTTP ${code}`);
    this.code = code;
  }
}

const PROTOCOLS = {
  V1: { check: '/api/v1/codes/check', info: '/api/v1/info', readResult: readResultV1 },
  V2: { check: '/api/v2/codes/check', info: '/api/v2/info', readResult: readResultV2 },
};
type PiotApiVersion = keyof typeof PROTOCOLS;

const ESP_PIOT_TIMEOUT = 5000;

/** The marking system's service on the workstation, which gets one call after another. */
export class ESPPIoT {
  readonly #fetch: Fetch;
  readonly #configuration: ESPConfiguration;
  readonly #logInfo: (text: string) => void;
  #version: PiotApiVersion | undefined;
  readonly #inTurn = oneByOne();
  readonly #patience = new SharedPatience();

  constructor(fetch: Fetch, configuration: ESPConfiguration, logInfo: (text: string) => void) {
    this.#fetch = fetch;
    this.#configuration = configuration;
    this.#logInfo = logInfo;
  }

  /** A service that has hung before is asked again. */
  renewPatience(rest?: number): void {
    this.#patience.renew(rest);
  }

  /** A result for each code that the service speaks of, or for each that was asked about when it gives no answer. */
  checkMarks(marks: readonly string[]): Promise<MarkingCodeValidationResult[]> {
    return this.#ask(async (version) => {
      const codes = marks.map(clearedFirstGSSymbol);
      try {
        return await this.#check(version, codes);
      } catch (failure) {
        this.#logInfo(`ЕСП ПИоТ: ${failure}`);
        return codes.map((code) => notChecked(code, describeFailure(failure)));
      }
    });
  }

  status(): Promise<PiotStatus> {
    // Whoever asks for it wants to know how the service is now.
    this.#patience.renew();
    return this.#ask(async (version) => {
      try {
        const { status, text } = await this.#request('GET', PROTOCOLS[version].info);
        if (status !== 200) throw new HttpCodeException(status);
        return readJson(readStatus, text);
      } catch (failure) {
        this.#logInfo(`ЕСП ПИоТ: ${failure}`);
        throw failure;
      }
    });
  }

  #ask<T>(call: (version: PiotApiVersion) => Promise<T>): Promise<T> {
    return this.#inTurn(async () => call(await this.#chooseVersion()));
  }

  async #chooseVersion(): Promise<PiotApiVersion> {
    if (this.#version) return this.#version;
    try {
      const { status } = await this.#request('HEAD', PROTOCOLS.V2.check);
      // Whoever knows the path, but not this method, speaks the newer protocol.
      this.#version = status === 405 ? 'V2' : 'V1';
      this.#logInfo(`Для проверки КМ будет использован протокол ${this.#version}`);
      return this.#version;
    } catch (failure) {
      this.#logInfo(`При определении версии API произошла ошибка: ${failure}`);
      return 'V1';
    }
  }

  async #check(version: PiotApiVersion, codes: string[]): Promise<MarkingCodeValidationResult[]> {
    const { name, version: clientVersion, id, token, inn } = this.#configuration;
    const { check, readResult } = PROTOCOLS[version];
    const body = writeCheckRequest(codes, { name, version: clientVersion, id, token });
    const { status, text } = await this.#request('POST', check, body);
    // The request itself stays out of the log: it names the client's id and token.
    this.#logInfo(`ЕСП ПИоТ: ${check} ${JSON.stringify(codes)}: ${status} ${text}`);
    const result = isSuccess(status)
      ? readJson(readResult, text)
      : { kind: 'Error' as const, error: readJson(readError, text) };
    if (result.kind === 'Success') return mapCodeResponses(result.codesResponse, inn);
    return codes.map((code) => notChecked(code, describeError(result.error)));
  }

  #request(method: string, path: string, body?: string) {
    const { host, requestTimeout = ESP_PIOT_TIMEOUT } = this.#configuration;
    const request = { method, url: host + path, headers: {}, body, timeout: requestTimeout };
    return this.#patience.ask(() => exchange(this.#fetch, request));
  }
}
