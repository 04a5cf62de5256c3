/*
 * Asks the two local services over HTTP and turns everything but a usable answer into a rejection.
 * The base client loads, logs and parses; the subclasses add the address and the paths of their
 * service. A bad status rejects with the `Response` itself, while a network failure, a timeout or
 * broken JSON rejects with the error that was caught. Callers therefore have to handle both kinds.
 */
import { logger } from '#shared/logger/logger.ts';
import { normalizeHost } from '#shared/utils/addresses.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import type { EsmInfo, OrchestratorData } from '../result.ts';

const DIAGNOSTIC_REQUEST_TIMEOUT_MS = 5000;
/**
 * Replaces whatever port the configured host has, because that one belongs to the other service.
 */
const ORCHESTRATOR_PORT = '51077';
/** The orchestrator knows no such register. */
const INSTANCE_NOT_FOUND_STATUS = 204;

/** Asks a service of the workstation, and writes down each of its answers. Fails with the answer itself when that is none. */
export class DiagnosticHttpClient {
  readonly #baseUrl: string;
  readonly #fetch: typeof shellFetch;
  /**
   * Statuses that `fetch` takes for a success but that carry no usable answer here.
   */
  readonly #invalidSuccessResponses: readonly number[];

  constructor(baseUrl: string, fetch = shellFetch, invalidSuccessResponses: readonly number[] = []) {
    this.#baseUrl = baseUrl.replace(/\/+$/, '');
    this.#fetch = fetch;
    this.#invalidSuccessResponses = invalidSuccessResponses;
  }

  async get<T>(path: string): Promise<T> {
    const url = this.#baseUrl + path;
    const about = { method: 'GET', url };
    // Catches failures of the request and of reading its body; they are logged and passed on
    // unchanged.
    const { response, body } = await this.#load(url).catch((failure) => {
      logger.error(`Ошибка запроса диагностики ПИоТ - ${url}`, { ...about, error: String(failure) });
      throw failure;
    });
    const { ok, status } = response;
    // A 204 is `ok` for `fetch`, yet for the orchestrator it is listed as invalid and becomes a
    // failure.
    const isSuccess = ok && !this.#invalidSuccessResponses.includes(status);
    logger[isSuccess ? 'info' : 'error'](`Запрос диагностики ПИоТ - ${url}`, { ...about, status, body });
    // Must come before the parsing: an error page need not be JSON, and its status would be lost
    // in a parse error.
    if (!isSuccess) throw response;
    try {
      return JSON.parse(body);
    } catch (failure) {
      logger.error(`Не удалось разобрать ответ диагностики ПИоТ - ${url}`, { ...about, error: String(failure) });
      throw failure;
    }
  }

  async #load(url: string) {
    // A new signal for each request, since its five seconds start running on creation.
    const signal = AbortSignal.timeout(DIAGNOSTIC_REQUEST_TIMEOUT_MS);
    const response = await this.#fetch(url, { headers: { Accept: 'application/json' }, signal });
    // From a copy: whoever gets the answer as a failure reads it too.
    return { response, body: await response.clone().text() };
  }
}

export class EsmDiagnosticHttpClient extends DiagnosticHttpClient {
  constructor(host: string, fetch = shellFetch) {
    super(normalizeHost(host, 'https'), fetch);
  }

  getInfo = () => this.get<EsmInfo>('/api/v2/info');
}

export function toOrchestratorBaseUrl(host: string): string {
  const url = new URL(normalizeHost(host, 'http'));
  url.port = ORCHESTRATOR_PORT;
  return url.origin;
}

/**
 * An answer of null is replaced by {} so that it can be taken apart; only an object under `error`
 * counts, not a string or null.
 */
const isOrchestratorErrorBody = (answer: unknown) => {
  const { error } = (answer ?? {}) as { error?: unknown };
  return typeof error === 'object' && error !== null;
};

export class OrchestratorDiagnosticHttpClient extends DiagnosticHttpClient {
  constructor(host: string, fetch = shellFetch) {
    super(toOrchestratorBaseUrl(host), fetch, [INSTANCE_NOT_FOUND_STATUS]);
  }

  /**
   * The id is encoded so that it stays one segment of the path: 'a/b' is sent as 'a%2Fb'.
   */
  getStatus = (id: string) => this.getDto<OrchestratorData['status']>(`/api/v1/status/${encodeURIComponent(id)}`);
  getInstanceInfo = (id: string) =>
    this.getDto<OrchestratorData['instanceInfo']>(`/api/v1/instances/info/${encodeURIComponent(id)}`);
  getLmInfo = (id: string) => this.getDto<OrchestratorData['lm']>(`/api/v1/instances/lm/${encodeURIComponent(id)}`);
  getSettings = (id: string) => this.getDto<OrchestratorData['settings']>(`/api/v1/settings/${encodeURIComponent(id)}`);
  /**
   * Takes no id: it lists all registers, and the caller picks its own.
   */
  getDkktList = () => this.getDto<{ kkt: NonNullable<OrchestratorData['dkkt']>[] }>('/api/v1/dkktList');

  /** Errors also come as successes: they fail like the others. */
  async getDto<T>(path: string): Promise<T> {
    const answer = await this.get<T>(path);
    // Wrapped in a `Response`, so that callers can read the error body just as they do after a bad
    // status.
    if (isOrchestratorErrorBody(answer)) throw new Response(JSON.stringify(answer), { status: 200 });
    return answer;
  }
}
