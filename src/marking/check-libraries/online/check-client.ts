/*
 * Sends a check of marking codes to the online service, moving from host to host on failure.
 * `checkMarks` fills the host list, then loops: `#checkOn` makes one exchange and tells the shared
 * `HostList` how the host behaved, and `readAnswer` turns the reply into a result or an error. The
 * caller sees the first fitting answer or the last failure.
 */
import { tryReadJson } from '#shared/utils/json.ts';
import { findByMark } from '../combined/find-by-mark.ts';
import { type CheckLoggers, exchange, type Fetch, isSuccess, type TransportFailure } from '../exchange.ts';
import { ChestnyZnakTimeoutException, failureOfStatus, PiotOnlineValidationThrowable } from './errors.ts';
import type { HostList } from './host-list.ts';
import { type ChestnyZnakMarkingCodeResult, readCheckAnswer, writeCheckRequest } from './records.ts';

const CODES_CHECK_PATH = '/api/v4/true-api/codes/check';
const DEFAULT_TIMEOUT = 30_000;

/** Asks one host of the true API after another until one answers. */
export class PiotOnlineClient {
  readonly #fetch: Fetch;
  readonly #hosts: HostList;
  readonly #token: string;
  /**
   * Applies to each host anew: with 30 seconds, three silent hosts could cost 90.
   */
  readonly #timeout: number;
  readonly #loggers: CheckLoggers;

  constructor(fetch: Fetch, hosts: HostList, token: string, loggers: CheckLoggers, timeout = DEFAULT_TIMEOUT) {
    this.#fetch = fetch;
    this.#hosts = hosts;
    this.#token = token;
    this.#timeout = timeout;
    this.#loggers = loggers;
  }

  async checkMarks(codes: readonly string[], fiscalDriveNumber?: string): Promise<ChestnyZnakMarkingCodeResult> {
    // Written before the host list is loaded, because the log entry for a failed load needs it.
    const body = writeCheckRequest(codes, fiscalDriveNumber);
    try {
      await this.#hosts.initializeCache();
    } catch (failure) {
      // No host is known yet, so a placeholder address and status 0 stand in the log.
      this.#loggers.log('POST', 'https://unknown', body, 0, (failure as Error).message);
      throw failure;
    }
    const tried: string[] = [];
    for (let attempt = 1; ; attempt++) {
      try {
        // Inside the `try`, so a failure to name a host also ends in the `catch` and counts as an
        // attempt.
        const host = this.#hosts.getHost(tried);
        tried.push(host);
        const line = `PiotOnlineClient Starting attempt #${attempt} to validate marks using host: ${host}`;
        this.#loggers.logInfo(line);
        const answer = await this.#checkOn(host, body);
        // Thrown within the `try`, so a foreign answer sends the loop on to the next host.
        if (isOfOthers(answer, codes)) throw new PiotOnlineValidationThrowable('ChestnyUnknownError');
        return answer;
      } catch (failure) {
        // After a timeout, the loop stops early if the hosts not yet tried are known to be silent
        // too.
        const isHopeless = failure instanceof ChestnyZnakTimeoutException && this.#hosts.areOthersSilent(tried);
        // With three hosts, attempts 1 and 2 go on and the third throws; with none, the first
        // throws at once. An error status moves on just like a lost connection.
        if (attempt < this.#hosts.getHostCount() && !isHopeless) continue;
        this.#loggers.logInfo('PiotOnlineClient All available hosts have been exhausted.');
        throw failure;
      }
    }
  }

  async #checkOn(host: string, body: string): Promise<ChestnyZnakMarkingCodeResult> {
    const url = host + CODES_CHECK_PATH;
    const request = { method: 'POST', url, headers: { 'X-API-KEY': this.#token }, body, timeout: this.#timeout };
    const { status, text } = await exchange(this.#fetch, request).catch((failure: TransportFailure) => {
      this.#loggers.log('POST', url, body, 0, failure.message);
      // The loop recognises a timeout by this exception's class, so the plain `TransportFailure`
      // must be replaced here.
      if (failure.isOutOfTime) {
        this.#hosts.setSilent(host, true);
        throw new ChestnyZnakTimeoutException();
      }
      // Only now: the mark can last for hours, too long for a host that was merely slow.
      this.#hosts.markHostUnreachable(host);
      throw failure;
    });
    // Any HTTP answer ends the silence, even an error status, so this comes before the status is
    // judged.
    this.#hosts.setSilent(host, false);
    this.#loggers.log('POST', url, body, status, text);
    return readAnswer(status, text);
  }
}

/** The answer to another question, whose number must not be printed beside these codes. One may leave out some of them. */
const isOfOthers = ({ codes: told }: ChestnyZnakMarkingCodeResult, codes: readonly string[]) =>
  told.length > 0 && codes.every((code) => !findByMark(told, code, ({ cis }) => cis));

function readAnswer(status: number, text: string): ChestnyZnakMarkingCodeResult {
  if (!isSuccess(status)) throw failureOfStatus(status, text);
  // A success status with an unreadable body is a failure as well, and the next host gets its
  // turn.
  const answer = tryReadJson(readCheckAnswer, text);
  if (!answer) throw new PiotOnlineValidationThrowable('ChestnyUnknownError');
  return answer;
}
