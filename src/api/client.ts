import { logger } from '#shared/logger/logger.ts';
import type { Reader } from '#shared/utils/json.ts';
import { combinePathAndParams, type QueryOptions } from '#shared/utils/query.ts';
import { limitedFetch } from '#shell/limited-fetch.ts';
import { DravikError, ErrorMessage, handleParsedResponseError, handleResponseStatusError } from './errors.ts';

/** Milliseconds that a customer at the counter waits for what the register can also do without. */
export const COUNTER_LIMIT = 5000;

/** Milliseconds within which an answer begins; from then on the general time counts, for a long one over a slow line. */
export const SILENCE_LIMIT = 20_000;

/** Milliseconds for which a busy service is left alone when it doesn't say, and at most. */
const USUAL_REST = 10_000;
const LONGEST_REST = 60_000;

export type RequestConfig = {
  method: 'GET' | 'POST' | 'PUT' | 'HEAD';
  /** Relative to the API's base address, without a leading slash. */
  path: string;
  params?: object;
  options?: QueryOptions;
  /** Sent as JSON. */
  body?: unknown;
  headers?: Record<string, string>;
};

export type RequestExtra<Result = unknown> = {
  signal?: AbortSignal;
  /** How long to wait for the answer, in milliseconds, where the general time is longer. */
  limit?: number;
  /** Gets the answer before the result does, for its headers. */
  onResponse?: (response: Response) => void;
  /** Reads the answer. One that holds something else counts as trouble at the service. */
  read?: Reader<Result>;
};

export type ApiSettings = { readonly posApiUrl: string; readonly httpTimeout: number };

/** How the clients of one process reach the service, and as whom: all of them look here at each request. */
export type ApiConnection = {
  send: (url: string, init: RequestInit) => Promise<Response>;
  /** The header of the signed-in account, such as "Bearer …"; absent before the sign-in and after the sign-out. */
  authorization?: string;
};
export const apiConnection: ApiConnection = { send: limitedFetch };

/** Set by the cashier's "work without the network". */
export const isMarkedOffline = () => (globalThis as { isOffline?: boolean }).isOffline === true;

/** The client of the service's API. Every failure of a request is a `DravikError`; the caller's own abort stays what it is. */
export class HttpClient {
  readonly settings: ApiSettings;
  readonly #connection: ApiConnection;

  constructor(settings: ApiSettings, connection = apiConnection) {
    this.settings = settings;
    this.#connection = connection;
  }

  async fetch<Result = unknown>(config: RequestConfig, extra: RequestExtra<Result> = {}): Promise<Result> {
    const { method, path, params, options, body, headers } = config;
    const url = `${this.settings.posApiUrl}/${combinePathAndParams(path, params, options)}`;
    const { response, text } = await this.#exchange(url, extra, {
      method,
      headers: { ...this.getFetchHeaders(), ...headers },
      body: body === undefined ? undefined : JSON.stringify(body),
    });
    const result = parse(text);
    try {
      handleParsedResponseError(result, url, response.status);
      handleResponseStatusError(response);
    } catch (failure) {
      throw Object.assign(failure as DravikError, { retryAfter: restOf(response) });
    }
    // A page of some gateway in place of the service's answer: the service has not seen the request.
    if (result === undefined && text !== '') throw DravikError.fromString(ErrorMessage.NetworkError);
    extra.onResponse?.(response);
    return extra.read ? readAnswer(extra.read, result, `${method} ${path}`) : (result as Result);
  }

  /** One request to a full address with just these headers; its status is the caller's business. */
  makeRequest(request: { method: string; url: string; headers: Record<string, string>; timeout: number }) {
    const { method, url, headers, timeout } = request;
    return this.#connection.send(url, { method, headers, signal: AbortSignal.timeout(timeout) });
  }

  getFetchHeaders(): Record<string, string> {
    const { authorization } = this.#connection;
    return { 'Content-Type': 'application/json', ...(authorization && { Authorization: authorization }) };
  }

  async #exchange(url: string, { signal, limit: time }: Pick<RequestExtra, 'signal' | 'limit'>, init: RequestInit) {
    const silence = new AbortController();
    const silent = setTimeout(() => silence.abort(new Error('Сервис молчит')), SILENCE_LIMIT);
    const limit = AbortSignal.timeout(Math.min(time ?? Infinity, this.settings.httpTimeout));
    const end = AbortSignal.any([limit, silence.signal, ...(signal ? [signal] : [])]);
    const start = performance.now();
    const log = (outcome: unknown) =>
      logger.debug(`POS API: ${init.method} ${url}: ${outcome}, ${Math.round(performance.now() - start)} мс`);
    try {
      if (isMarkedOffline()) throw new Error('OfflineMode');
      const response = await this.#connection.send(url, { ...init, signal: end });
      clearTimeout(silent);
      const text = await response.text();
      log(response.status);
      return { response, text };
    } catch (failure) {
      // Named here, or Node may collect the limits before they fire.
      log(end.aborted ? end.reason : failure);
      if (signal?.aborted) throw failure;
      throw DravikError.fromString(isStranger(failure) ? ErrorMessage.CertificateError : ErrorMessage.NetworkError);
    } finally {
      clearTimeout(silent);
    }
  }
}

/** True when the other side is there and its certificate is not the service's, by the system's word for it. */
function isStranger(failure: unknown): boolean {
  const { code, cause } = Object(failure) as { code?: string; cause?: { code?: string } };
  return /CERT|LEAF_SIGNATURE/.test(code ?? cause?.code ?? '');
}

/** How long a busy service wants to be left alone, in seconds or until a date; not for long, whatever its clock says. */
function restOf({ status, headers }: Response): number | undefined {
  if (status !== 429) return undefined;
  const told = headers.get('Retry-After') ?? '';
  const rest = Number(told) * 1000 || Date.parse(told) - Date.now();
  return rest > 0 ? Math.min(rest, LONGEST_REST) : USUAL_REST;
}

function readAnswer<Result>(read: Reader<Result>, answer: unknown, name: string): Result {
  try {
    return read(answer, name);
  } catch (failure) {
    logger.error('Ответ сервиса не читается', failure);
    throw DravikError.fromString(ErrorMessage.ServiceError);
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
