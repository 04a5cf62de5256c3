import { logger } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { within } from '#shared/utils/within.ts';
import { asRefusal, CUSTOMER_LIMIT, isRefusal, type PinpadOperationResult } from './contract.ts';
import { inCashiersWords } from './exchange.ts';
import type { KeptRequests } from './kept-requests.ts';
import { pinpadDeviceTxt } from './texts.ts';

/** What runs on the terminal after a payment or a return was asked for. */
export interface TerminalProcess {
  /** Empty: none has begun. */
  readonly processId: string;
  readonly state: 'running' | 'approved' | 'declined' | 'unknown';
  /** Why it was declined. */
  readonly message?: string;
  readonly result: PinpadOperationResult;
}

/** What came of a request at first: the terminal's number for it, or its word why there is none. */
export type FollowedRequest = { readonly processId: string } | { readonly advice: string };

interface Terminal {
  readonly requests: KeptRequests<FollowedRequest>;
  status(processId: string): Promise<TerminalProcess>;
  /** Asked last, when the state stays unknown: where it can, the terminal asks the bank itself. */
  actualize(processId: string): Promise<TerminalProcess>;
  readonly Failure: new (text: string) => Error;
}

const PAUSE = 1000;
/** A terminal that was silent for that long has gone; a shorter gap is the shop's wireless network. */
const SILENCE_LIMIT = 20_000;
const ANSWER_LIMIT = 5000;

/** Payments and returns of a terminal that answers at once with a number, under which it is asked how they go on. */
export class FollowedRequests {
  readonly #terminal: Terminal;

  constructor(terminal: Terminal) {
    this.#terminal = terminal;
  }

  /** Begins a process once and follows it to its end; `id` is the sale's own name for it. */
  async run(id: string, begin: () => Promise<TerminalProcess>): Promise<PinpadOperationResult> {
    // An answer that comes too late is kept all the same: whoever asks afterwards finds the process by it.
    const begun = begin().then(async ({ processId }) => {
      if (processId) await this.#keep(id, { processId });
      return processId;
    });
    const processId = await within(CUSTOMER_LIMIT, begun).catch(async (error) => {
      const failure = this.#toFailure(error);
      if (!isRefusal(failure)) await this.#keep(id, { advice: failure.message });
      throw failure;
    });
    if (processId) return this.#resultOf(processId);
    throw this.#failure(pinpadDeviceTxt('pinpad.look-at-terminal'));
  }

  /** What became of it, also after a restart. */
  async outcomeOf(id: string): Promise<PinpadOperationResult> {
    const request = await this.#terminal.requests.find(id);
    if (request && 'processId' in request) return this.#resultOf(request.processId);
    throw this.#failure(request?.advice ?? pinpadDeviceTxt('pinpad.look-at-terminal'));
  }

  readonly #failure = (text: string) => new this.#terminal.Failure(text);

  /** What a failed call means for money. An answer in the terminal's own words may still stand beside a payment that runs. */
  #toFailure(failure: Error) {
    const { Failure } = this.#terminal;
    const isTold = isRefusal(failure) || (failure instanceof Failure && !failure.cause);
    return isTold ? failure : inCashiersWords(failure, Failure);
  }

  /** What can't be written down must not stop the payment that runs already. */
  #keep(id: string, request: FollowedRequest) {
    const kept = this.#terminal.requests.keep(id, request);
    return kept.catch((error) => logger.error('Операция терминала не записана', error));
  }

  async #resultOf(processId: string): Promise<PinpadOperationResult> {
    const { state, message, result } = await this.#endOf(processId);
    if (state === 'approved') return result;
    if (state === 'declined') {
      throw asRefusal(this.#failure(message || pinpadDeviceTxt('response-codes.operation-declined')));
    }
    throw this.#failure(pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
  }

  /** The state after which nothing more is to be expected. */
  async #endOf(processId: string): Promise<Pick<TerminalProcess, 'state' | 'message' | 'result'>> {
    const { status, actualize } = this.#terminal;
    const begun = performance.now();
    for (
      let heard = begun;
      performance.now() - begun < CUSTOMER_LIMIT && performance.now() - heard < SILENCE_LIMIT;
      await delay(PAUSE)
    ) {
      const known = await within(ANSWER_LIMIT, status(processId)).catch(() => undefined);
      if (known) heard = performance.now();
      if (known?.state === 'unknown') break;
      if (known && known.state !== 'running') return known;
    }
    // Whatever fails here says nothing of the money: the process had begun.
    return within(SILENCE_LIMIT, actualize(processId)).catch(() => ({ state: 'unknown', result: {} }));
  }
}
