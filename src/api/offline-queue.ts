import { logger } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { combinePathAndParams } from '#shared/utils/query.ts';
import type { HttpClient, RequestConfig } from './client.ts';
import { ServicePath } from './contract.ts';
import { DravikError } from './errors.ts';
import type { OfflineRequest, OfflineRequestDao } from './offline-requests.ts';

const MARKS_CHECK = 'rpc/marks/check';
const MARKS_LOG = 'rpc/marks/log';
const AT_ONCE = 4;
const MOST_LOG_LINES = 200;
/** Requests that are read at a time. */
const PORTION = 200;
/** In milliseconds. A request that isn't answered by then is given up, and sent again later. */
export const SENDING_LIMIT = 20_000;

/** Nobody has refused the request as such: the service is away, troubled, or wants a new sign-in. */
export const mayPassLater = (failure: unknown) =>
  failure instanceof DravikError && ['network-error', 'service-error', 'auth-error'].includes(failure.kind);

/** What is put, not posted: the path of a kept request tells its method. */
const PUT_PATHS: readonly string[] = [ServicePath.tapConnect];

type Sending = { url: string; body: unknown; ids: string[] };

/**
 * Sends what must arrive: a request stands in the account's database before it goes out, and until the service has
 * answered it.
 */
export class HttpClientWithOfflineMode {
  isSending = false;
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  readonly #requests: OfflineRequestDao;
  readonly #openAccount: () => string | undefined;
  /** Refused or unreadable: kept for whoever looks into it, and tried again at the next start. */
  readonly #setAside = new Set<string>();
  /** Their callers wait for the answer. */
  readonly #underWay = new Set<string>();

  constructor(
    httpClient: Pick<HttpClient, 'fetch'>,
    offlineRequestsDao: OfflineRequestDao,
    /** Names the account whose database is open. */
    openAccount: () => string | undefined,
  ) {
    this.#httpClient = httpClient;
    this.#requests = offlineRequestsDao;
    this.#openAccount = openAccount;
  }

  /** The service's answer, or nothing when the request was kept. A refusal reaches the caller and is not repeated. */
  async post<Answer = unknown>(config: Omit<RequestConfig, 'method'>): Promise<Answer | undefined> {
    return (await this.#deliver<Answer>({ ...config, method: 'POST' }))?.answer;
  }

  /** The same for one of `PUT_PATHS`; false when the request was kept. */
  async put(config: Omit<RequestConfig, 'method'>): Promise<boolean> {
    return (await this.#deliver({ ...config, method: 'PUT' })) !== undefined;
  }

  async #deliver<Answer>(config: RequestConfig): Promise<{ answer: Answer } | undefined> {
    const { path, params, options, body } = config;
    const isCheck = path.includes(MARKS_CHECK);
    const kept = isCheck ? { ...(body as object), isOffline: true } : body;
    const id = appRandomUUID();
    this.#underWay.add(id);
    try {
      const url = combinePathAndParams(path, params, options);
      await this.#requests.write({ id, url, body: JSON.stringify(kept ?? null) });
      const outcome = await this.#httpClient.fetch<Answer>(config, { limit: SENDING_LIMIT }).then(
        (answer) => ({ answer }),
        (failure: unknown) => ({ failure }),
      );
      const isKept = 'failure' in outcome && mayPassLater(outcome.failure);
      if (!isKept) await this.#requests.deleteById(id);
      if ('answer' in outcome) return outcome;
      if (isKept) logger.info('Сервис не ответил, запрос уйдёт позже', { url, id }, outcome.failure);
      if (!isKept || isCheck) throw outcome.failure;
    } finally {
      this.#underWay.delete(id);
    }
  }

  /** Sends everything kept, unless that is under way. A row goes only once the service has taken it. */
  async retrySend() {
    if (this.isSending) return;
    this.isSending = true;
    try {
      const account = this.#openAccount();
      let isAnswered = true;
      // Under another account's sign-in these requests would become that account's.
      const goesOn = () => isAnswered && account === this.#openAccount();
      for (let last = 0, isMore = true; isMore && goesOn(); ) {
        const rows = await this.#requests.next(last, PORTION);
        last = rows.at(-1)?.rowid ?? last;
        isMore = rows.length === PORTION;
        const waiting = this.#join(rows.filter(({ id }) => !this.#setAside.has(id) && !this.#underWay.has(id)));
        const sendInTurn = async () => {
          while (goesOn() && waiting.length > 0) isAnswered = (await this.#send(waiting.shift()!)) && isAnswered;
        };
        await Promise.all(Array.from({ length: AT_ONCE }, sendInTurn));
      }
    } finally {
      this.isSending = false;
    }
  }

  /** Log lines travel together, every other request by itself. */
  #join(rows: readonly OfflineRequest[]): Sending[] {
    const sendings: Sending[] = [];
    const logs = new Map<string, Sending & { body: { rows: unknown[] } }>();
    for (const { id, url, body: text } of rows) {
      const body = this.#read(id, url, text);
      if (body === undefined) continue;
      const lines = url.includes(MARKS_LOG) ? (body as { rows?: unknown[] } | null)?.rows : undefined;
      if (!lines) {
        sendings.push({ url, body, ids: [id] });
        continue;
      }
      const log = logs.get(url);
      if (log && log.body.rows.length + lines.length <= MOST_LOG_LINES) {
        log.body.rows.push(...lines);
        log.ids.push(id);
      } else {
        const next = { url, body: { rows: [...lines] }, ids: [id] };
        logs.set(url, next);
        sendings.push(next);
      }
    }
    return sendings;
  }

  #read(id: string, url: string, text: string): unknown {
    try {
      return JSON.parse(text);
    } catch {
      this.#setAside.add(id);
      logger.error('Сохранённый запрос не читается и отложен', { id, url });
    }
  }

  /** False when the service is away: the others would fail too. */
  async #send({ url, body, ids }: Sending): Promise<boolean> {
    const method = PUT_PATHS.includes(url) ? 'PUT' : 'POST';
    try {
      await this.#httpClient.fetch({ method, path: url, body }, { limit: SENDING_LIMIT });
    } catch (failure) {
      if (mayPassLater(failure)) return false;
      for (const id of ids) this.#setAside.add(id);
      logger.error('Сервис отклонил сохранённый запрос, он отложен', { url, ids }, failure);
      return true;
    }
    for (const id of ids) await this.#requests.deleteById(id);
    return true;
  }
}
