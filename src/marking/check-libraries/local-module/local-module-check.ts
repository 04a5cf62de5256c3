import { readJson, tryReadJson } from '#shared/utils/json.ts';
import { type CheckLoggers, exchange, type Fetch, isSuccess, SharedPatience } from '../exchange.ts';
import { HttpCodeIsNotSuccess, Unknown } from './errors.ts';
import { correctHostIfNeeded } from './host.ts';
import { readErrorCode, readStatusV1, readStatusV2, readValidation } from './records.ts';
import { mapStatusV1, mapStatusV2, type PiotOfflineModuleStatusDetails } from './status.ts';

/** Where a verdict comes from. */
interface Source {
  reqId: string;
  reqTimestamp: string;
  inst: string;
  ver: string;
}

/** A code that the module has checked, or one that it has left out. */
export type PiotOfflineValidationResult =
  | (Source & {
      kind: 'Validated';
      cis: string;
      isBlocked: boolean;
      gtin: string;
      sold: boolean;
      /** The maximum retail price in kopecks, in decimal digits. */
      mrp: string | null;
      description: string;
    })
  | { kind: 'NotValidated'; cisCode: string };

/** The module's word on one code. */
export type PiotOfflineValidationResultLegacy =
  (Source & { kind: 'IsBlocked' | 'IsNotBlocked'; gtin: string; cis: string }) | { kind: 'IsNotChecked' };

interface Operation {
  method: 'GET' | 'POST';
  path: string;
  /** Told to the service's log of code checks. The others stay out of every log: one of them carries the token. */
  isCheck?: boolean;
}

interface Protocol {
  initialize: Operation;
  status: Operation;
  validate: Operation;
  stats: Operation;
  config: Operation;
  readStatus(text: string): PiotOfflineModuleStatusDetails;
  /** A code as the check's request lists it. */
  cisItem(cis: string): unknown;
}

const operations = (version: 'v1' | 'v2'): Omit<Protocol, 'readStatus' | 'cisItem'> => ({
  initialize: { method: 'POST', path: `/api/${version}/init` },
  status: { method: 'GET', path: `/api/${version}/status` },
  validate: { method: 'POST', path: `/api/${version}/cis/check`, isCheck: true },
  stats: { method: 'GET', path: `/api/${version}/stats` },
  config: { method: 'GET', path: `/api/${version}/config` },
});

const PROTOCOLS = {
  V1: {
    ...operations('v1'),
    readStatus: (text) => mapStatusV1(readJson(readStatusV1, text)),
    cisItem: (cis) => cis,
  },
  V2: {
    ...operations('v2'),
    readStatus: (text) => mapStatusV2(readJson(readStatusV2, text)),
    cisItem: (cis) => ({ cis }),
  },
} satisfies Record<string, Protocol>;

/** The online verdict waits for the module's, so it gets little time. */
const CHECK_TIMEOUT = 3000;
const SERVICE_TIMEOUT = 10_000;
/** A module that hangs would cost each customer both of its limits. It is asked sooner once it tells its status. */
const REST = 60_000;

export interface LocalModuleConfiguration {
  host?: string;
  /** The true API's token, with which the module is initialised. */
  token?: string;
  /** The Basic authorisation, ready for the header. */
  authorization?: string;
}

/** The marking system's service on the shop's network. Fails only with a `PiotOfflineValidationThrowable`. */
export class PiotOfflineValidation {
  readonly #fetch: Fetch;
  readonly #host: string;
  readonly #token: string;
  readonly #authorization: string;
  readonly #loggers: CheckLoggers;
  readonly patience = new SharedPatience(REST);
  #protocol: Protocol | undefined;
  /** Why it couldn't be reached last, and what was asked last: its state is asked every few seconds. */
  #trouble = '';
  #lastOperation = '';

  constructor(fetch: Fetch, { host, token = '', authorization = '' }: LocalModuleConfiguration, loggers: CheckLoggers) {
    this.#fetch = fetch;
    this.#host = correctHostIfNeeded(host, loggers.logInfo);
    this.#token = token;
    this.#authorization = authorization;
    this.#loggers = loggers;
  }

  async initialization(): Promise<void> {
    const { initialize } = await this.#begin('initialization');
    await this.#request(initialize, JSON.stringify({ token: this.#token }));
  }

  async getStatus(): Promise<PiotOfflineModuleStatusDetails> {
    const { status, readStatus } = await this.#begin('getStatus');
    const answer = await this.#request(status);
    this.patience.endSilence();
    return readOrFail(readStatus, answer);
  }

  async getStatusJson(): Promise<string> {
    const { status } = await this.#begin('getStatusJson');
    return this.#request(status);
  }

  async statsJson(): Promise<string> {
    const { stats } = await this.#begin('statsJson');
    return this.#request(stats);
  }

  async configJson(): Promise<string> {
    const { config } = await this.#begin('configJson');
    return this.#request(config);
  }

  /** The codes that the module has checked, as it answered, then those that it has left out. */
  async validateList(codes: readonly string[]): Promise<PiotOfflineValidationResult[]> {
    const validated = (await this.patience.ask(() => this.#check(codes))).flatMap(({ source, description, first }) => {
      if (!first) return [];
      const { isBlocked, cis, mrp } = first;
      this.#tell(`code validation ${isBlocked ? 'IsBlocked' : 'IsNotBlocked'} (cis: [${cis}])`);
      const price = mrp === null ? null : String(mrp);
      return [{ kind: 'Validated' as const, ...source, ...first, mrp: price, description }];
    });
    const leftOut = codes.filter((code) => !validated.some(({ cis }) => cis === code));
    return [
      ...validated,
      ...leftOut.map((cisCode) => {
        this.#tell(`validation IsNotChecked (cis: [${cisCode}])`);
        return { kind: 'NotValidated' as const, cisCode };
      }),
    ];
  }

  /** The verdict on the first code alone. */
  async validate(codes: readonly string[]): Promise<PiotOfflineValidationResultLegacy> {
    const [result] = await this.#check(codes);
    if (!result) throw new Error('The local module has answered without results');
    const { source, first } = result;
    const kind = first?.isBlocked ? 'IsBlocked' : 'IsNotBlocked';
    this.#tell(`validation ${first ? kind : 'IsNotChecked'}`);
    return first ? { kind, ...source, gtin: first.gtin, cis: first.cis } : { kind: 'IsNotChecked' };
  }

  /** The module's results, each with the code that it has checked, if any. */
  async #check(codes: readonly string[]) {
    const { validate, cisItem } = await this.#begin(`validation codes [${codes.join(', ')}]`);
    const answer = await this.#request(validate, JSON.stringify({ cis_list: codes.map(cisItem) }), CHECK_TIMEOUT);
    const { results } = readOrFail((text) => readJson(readValidation, text), answer);
    return results.map(({ code, codes: checked, reqId, reqTimestamp, inst, version, description }) => {
      this.#tell(`validation result ${code}`);
      const source: Source = { reqId, reqTimestamp: String(reqTimestamp), inst, ver: version };
      return { source, description, first: code === 0 ? checked?.[0] : undefined };
    });
  }

  #tell(text: string): void {
    this.#loggers.logInfo(`[PiotOfflineValidation] ${text}`);
  }

  /** Every operation asks first which protocol the module speaks, until it has answered that once. */
  async #begin(operation: string): Promise<Protocol> {
    const protocol = this.#protocol ?? (await this.#findProtocol());
    if (operation !== 'getStatus' || operation !== this.#lastOperation) this.#tell(operation);
    this.#lastOperation = operation;
    return protocol;
  }

  async #findProtocol(): Promise<Protocol> {
    try {
      const { status } = await this.#exchange(PROTOCOLS.V2.status, undefined, CHECK_TIMEOUT);
      const version = isSuccess(status) ? 'V2' : 'V1';
      this.#loggers.logInfo(`Для проверки КМ будет использован протокол ${version}`);
      this.#protocol = PROTOCOLS[version];
      return this.#protocol;
    } catch (failure) {
      const trouble = String(failure);
      if (trouble !== this.#trouble) this.#loggers.logInfo(`При определении версии API произошла ошибка: ${trouble}`);
      this.#trouble = trouble;
      return PROTOCOLS.V1;
    }
  }

  async #request(operation: Operation, body?: string, timeout = SERVICE_TIMEOUT): Promise<string> {
    const log = (status: number, response: string) => {
      if (operation.isCheck) {
        this.#loggers.log(operation.method, this.#host + operation.path, body ?? '', status, response);
      }
    };
    const { status, text } = await this.#exchange(operation, body, timeout).catch((failure: Error) => {
      log(0, failure.message);
      throw new Unknown(failure);
    });
    log(status, text);
    if (isSuccess(status)) return text;
    throw new HttpCodeIsNotSuccess(status, tryReadJson(readErrorCode, text)?.errorCode ?? 0, text);
  }

  #exchange({ method, path }: Operation, body: string | undefined, timeout: number) {
    const headers = { Authorization: `Basic ${this.#authorization}` };
    return exchange(this.#fetch, { method, url: this.#host + path, headers, body, timeout });
  }
}

function readOrFail<T>(read: (text: string) => T, text: string): T {
  try {
    return read(text);
  } catch (failure) {
    throw new Unknown(failure);
  }
}
