import { readJson } from '#shared/utils/json.ts';
import { delay } from '#shared/utils/retry.ts';
import { within } from '#shared/utils/within.ts';
import { type CheckLoggers, exchange, type Fetch, isSuccess, TransportFailure } from '../exchange.ts';
import { failureOfStatus, NoAvailableHostThrowable, PiotOnlineValidationThrowable } from './errors.ts';
import { readHosts } from './records.ts';

const HOST_LIST_PATH = '/api/v4/true-api/cdn/info';
const TIME_TO_LIVE = 6 * 60 * 60_000;
const RETRY_COUNT = 3;
const RETRY_DELAY = 100;
const RESPONSE_TIMEOUT = 10_000;
/** How long a host that has kept silent lets the others go first. */
const REST = 5 * 60_000;
/** How long a check waits for a new list while it knows an old one, or that there may be none to be had. */
const REFRESH_PATIENCE = 1500;

/** The marking system has answered: its hosts would say the same. */
const isVerdict = (failure: unknown) =>
  failure instanceof PiotOnlineValidationThrowable &&
  (failure.kind === 'Unauthorized' || failure.kind === 'ChestnyZnakEmergencyModeException');

/** The hosts of the true API, as the marking system's host-list service gives them. */
export class HostList {
  readonly #fetch: Fetch;
  readonly #address: string;
  readonly #token: string;
  readonly #loggers: CheckLoggers;
  #hosts: string[] = [];
  #unreachable = new Set<string>();
  /** When hosts have kept silent. */
  readonly #silent = new Map<string, number>();
  #refreshedAt = 0;
  #refreshing: Promise<void> | undefined;
  #hasFailed = false;

  constructor(fetch: Fetch, address: string, token: string, loggers: CheckLoggers) {
    this.#fetch = fetch;
    this.#address = address.replace(/\/+$/, '');
    this.#token = token;
    this.#loggers = loggers;
  }

  /** Asks for the hosts again when there is none to use or the list is too old. */
  async initializeCache(): Promise<void> {
    const available = this.#available();
    const age = performance.now() - this.#refreshedAt;
    const seconds = `${Math.floor(age / 1000)}s old)`;
    if (available.length === 0) {
      this.#loggers.logInfo('CDNCacheService no available hosts → fetching CDN hosts');
    } else if (age > TIME_TO_LIVE) {
      this.#loggers.logInfo(`CDNCacheService cache expired (${seconds} → refreshing`);
    } else {
      const counts = `${this.#hosts.length} hosts, [${available.join(', ')}] available`;
      this.#loggers.logInfo(`CDNCacheService cache still valid (${counts}, ${seconds}`);
      return;
    }
    const hasHosts = this.#hosts.length > 0;
    try {
      // It goes on after that, so that the next check finds the list.
      await within(hasHosts || this.#hasFailed ? REFRESH_PATIENCE : RESPONSE_TIMEOUT, this.#refresh());
    } catch (failure) {
      this.#hasFailed = true;
      if (!hasHosts || isVerdict(failure)) throw failure;
      this.#loggers.logInfo(`CDNCacheService refresh failed (${failure}) → going on with the known hosts`);
      if (available.length === 0) this.#unreachable.clear();
    }
  }

  /** All hosts, also those that can't be reached. */
  getHostCount(): number {
    const available = this.#available().length;
    this.#loggers.logInfo(`CDNCacheService current host count = ${this.#hosts.length} - available = ${available}`);
    return this.#hosts.length;
  }

  /** One of the hosts by chance, so that the shops spread over them. */
  getHost(excluded: readonly string[]): string {
    const available = this.#available();
    const left = available.filter((host) => !excluded.includes(host));
    const awake = left.filter((host) => !this.#rests(host));
    const choice = awake.length > 0 ? awake : left;
    const host = choice[Math.floor(Math.random() * choice.length)];
    if (host) {
      this.#loggers.logInfo(`CDNCacheService selected host = ${host}`);
      return host;
    }
    this.#loggers.logInfo(
      available.length === 0
        ? 'CDNCacheService host list empty → cannot select host'
        : 'FullRandomHostStrategy no available hosts left after filtering — all excluded',
    );
    throw new NoAvailableHostThrowable('CDN host cache is empty');
  }

  /** Leaves the host out until the next refresh. */
  markHostUnreachable(host: string): void {
    this.#loggers.logInfo(`CDNCacheService mark ${host} as unreachable`);
    this.#unreachable.add(host);
  }

  /** Lets the host go last for a while; one that answers is as good as the others again. */
  setSilent(host: string, isSilent: boolean): void {
    if (isSilent) this.#silent.set(host, performance.now());
    else this.#silent.delete(host);
  }

  /** Whether all the others that could still be asked have kept silent lately: they would cost the customer as long again. */
  areOthersSilent(excluded: readonly string[]): boolean {
    const left = this.#available().filter((host) => !excluded.includes(host));
    return left.length > 0 && left.every((host) => this.#rests(host));
  }

  #rests(host: string): boolean {
    return performance.now() - (this.#silent.get(host) ?? -Infinity) < REST;
  }

  /** Checks that come together share one. */
  #refresh(): Promise<void> {
    this.#refreshing ??= this.#fetchHosts()
      .then((hosts) => {
        this.#hosts = hosts;
        this.#unreachable.clear();
        this.#refreshedAt = performance.now();
      })
      .finally(() => {
        this.#refreshing = undefined;
      });
    return this.#refreshing;
  }

  #available(): string[] {
    return this.#hosts.filter((host) => !this.#unreachable.has(host));
  }

  async #fetchHosts(): Promise<string[]> {
    if (!this.#address) {
      this.#loggers.logInfo('PiotOnlineCDNClient has no address of the host list in the settings');
      throw new NoAvailableHostThrowable('The settings name no host-list service');
    }
    // Such a token fits into no header; without this it would pass for a missing network, and goods would sell unchecked.
    if (!/^[ -~]*$/.test(this.#token)) throw new PiotOnlineValidationThrowable('Unauthorized');
    for (let retry = 0; ; retry++) {
      if (retry > 0) {
        await delay(RETRY_DELAY);
        this.#loggers.logInfo(`PiotOnlineCDNClient Retrying request to Chestny Znak for the ${retry} time`);
      }
      try {
        return await this.#requestHosts();
      } catch (failure) {
        if (retry < RETRY_COUNT) continue;
        const isOutOfTime = failure instanceof TransportFailure && failure.isOutOfTime;
        if (isOutOfTime) this.#loggers.logInfo('PiotOnlineCDNClient Connection timed out');
        throw failure;
      }
    }
  }

  async #requestHosts(): Promise<string[]> {
    const { status, text } = await exchange(this.#fetch, {
      method: 'GET',
      url: this.#address + HOST_LIST_PATH,
      headers: { 'X-API-KEY': this.#token },
      timeout: RESPONSE_TIMEOUT,
    });
    // A success by its number, but the list isn't to be used.
    if (status === 203) throw new PiotOnlineValidationThrowable('ChestnyZnakEmergencyModeException');
    if (!isSuccess(status)) throw failureOfStatus(status, text);
    const { hosts } = readJson(readHosts, text);
    return (hosts ?? []).flatMap(({ host }) => (host ? [host.replace(/\/$/, '')] : []));
  }
}
