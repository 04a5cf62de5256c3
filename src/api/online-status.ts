import { logger } from '#shared/logger/logger.ts';
import { setAsyncInterval } from '#shared/utils/async-interval.ts';
import type { HttpClient } from './client.ts';
import { DravikError } from './errors.ts';

const CHECK_INTERVAL = 60_000;
const CHECK_PATH = 'cheque/fiscal-api-definition';

type StatusListener = (isOnline: boolean) => void;

/** Asks every minute whether the service can be reached. */
export class OnlineStatusService {
  isOnline = false;
  /** The last check was answered, and asked for a new sign-in. */
  isSignInExpired = false;
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  readonly #timeLimit: () => number;
  readonly #listeners = new Set<StatusListener>();
  readonly #periodic = new Map<StatusListener, ReturnType<typeof setInterval>>();
  #stopChecks: (() => void) | undefined;

  constructor(httpClient: Pick<HttpClient, 'fetch'>, timeLimit: () => number) {
    this.#httpClient = httpClient;
    this.#timeLimit = timeLimit;
  }

  /** One question, of which no listener hears; fails while the service can't be reached. */
  async ask(signal?: AbortSignal) {
    // With the general limit of minutes a silent service would gather checks.
    await this.#httpClient.fetch({ method: 'HEAD', path: CHECK_PATH }, { signal, limit: this.#timeLimit() });
  }

  async checkStatus() {
    try {
      await this.ask();
      this.isOnline = true;
      this.isSignInExpired = false;
    } catch (failure) {
      this.isOnline = false;
      this.isSignInExpired = failure instanceof DravikError && failure.kind === 'auth-error';
    }
    for (const listener of [...this.#listeners]) this.#tell(listener);
  }

  #tell(listener: StatusListener) {
    try {
      listener(this.isOnline);
    } catch (failure) {
      logger.error('Ошибка в обработчике связи с сервисом', failure);
    }
  }

  /** Calls back after every check. */
  addOnlineStatusListener(callback: StatusListener) {
    this.#listeners.add(callback);
  }

  /** Calls back once every period with the last result, also while the checks are stopped. */
  addOnlineStatusInterval(callback: StatusListener, period: number) {
    clearInterval(this.#periodic.get(callback));
    this.#periodic.set(
      callback,
      setInterval(() => this.#tell(callback), period),
    );
  }

  removeOnlineStatusListener(callback: StatusListener) {
    this.#listeners.delete(callback);
    clearInterval(this.#periodic.get(callback));
    this.#periodic.delete(callback);
  }

  removeAll() {
    for (const callback of [...this.#listeners, ...this.#periodic.keys()]) this.removeOnlineStatusListener(callback);
  }

  start() {
    if (this.#stopChecks) return;
    // It never fails.
    const check = () => this.checkStatus();
    this.#stopChecks = setAsyncInterval(check, CHECK_INTERVAL);
    void check();
  }

  stop() {
    this.#stopChecks?.();
    this.#stopChecks = undefined;
  }
}
