import { logger } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { within } from '#shared/utils/within.ts';
import { wasNeverSent } from '#shell/http.ts';
import {
  asRefusal,
  asUnderWay,
  CUSTOMER_LIMIT,
  isRefusal,
  type OnSilence,
  type PinpadOperationResult,
} from './contract.ts';
import { inCashiersWords } from './exchange.ts';
import type { KeptRequests } from './kept-requests.ts';
import { pinpadDeviceTxt } from './texts.ts';

/** What runs on the terminal after a payment or a return was asked for. */
export interface TerminalProcess {
  /** Empty: none has begun. */
  readonly processId: string;
  /** `absent`: the terminal answers that it knows no such process, as after its own restart. */
  readonly state: 'running' | 'approved' | 'declined' | 'unknown' | 'absent';
  /** Why it was declined. */
  readonly message?: string;
  readonly result: PinpadOperationResult;
}

/** What runs on the terminal, and since when; an earlier version hasn't kept that. */
interface Begun {
  readonly processId: string;
  readonly at?: number;
}

/** What came of a request at first: the terminal's number for it, or its word why there is none. */
export type FollowedRequest = Begun | { readonly advice: string };

interface Terminal {
  readonly requests: KeptRequests<FollowedRequest>;
  status(processId: string): Promise<TerminalProcess>;
  /** Asked last, when the state stays unknown: where it can, the terminal asks the bank itself. */
  actualize(processId: string): Promise<TerminalProcess>;
  /** Where it is sought, for a cashier who can't reach it. */
  where(): string;
  readonly Failure: new (text: string) => Error;
}

const UNKNOWN: Pick<TerminalProcess, 'state' | 'message' | 'result'> = { state: 'unknown', result: {} };

const PAUSE = 1000;
/** A terminal that was silent for that long has gone. */
const SILENCE_LIMIT = 20_000;
/** A gap of the shop's wireless network: nobody need hear of it. */
const SHORT_GAP = 3000;
const ANSWER_LIMIT = 5000;

/** Payments and returns of a terminal that answers at once with a number, under which it is asked how they go on. */
export class FollowedRequests {
  readonly #terminal: Terminal;
  /** One that has been silent for long is asked just once more, and not waited for anew by each question. */
  #silentSince: number | undefined;

  constructor(terminal: Terminal) {
    this.#terminal = terminal;
  }

  /** Begins a process once and follows it to its end; `id` is the sale's own name for it. */
  async run(id: string, begin: () => Promise<TerminalProcess>, onSilence?: OnSilence): Promise<PinpadOperationResult> {
    // An answer that comes too late is kept all the same: whoever asks afterwards finds the process by it.
    const begun = begin().then(async ({ processId }) => {
      const request = { processId, at: Date.now() };
      if (processId) await this.#keep(id, request);
      return request;
    });
    const request = await within(CUSTOMER_LIMIT, begun).catch(async (error) => {
      const failure = this.#toFailure(error);
      if (!isRefusal(failure)) await this.#keep(id, { advice: failure.message });
      throw failure;
    });
    this.#silentSince = undefined;
    onSilence?.(false);
    // It may not be in the terminal's list yet.
    if (request.processId) return this.#resultOf(request, onSilence, SHORT_GAP);
    throw this.#failure(pinpadDeviceTxt('pinpad.look-at-terminal'));
  }

  /** What became of it, also after a restart. */
  async outcomeOf(id: string, onSilence?: OnSilence): Promise<PinpadOperationResult> {
    const request = await this.#terminal.requests.find(id);
    if (request && 'processId' in request) return this.#resultOf(request, onSilence);
    throw this.#failure(request?.advice ?? pinpadDeviceTxt('pinpad.look-at-terminal'));
  }

  readonly #failure = (text: string) => new this.#terminal.Failure(text);

  /** What a failed call means for money. An answer in the terminal's own words may still stand beside a payment that runs. */
  #toFailure(failure: Error) {
    const { Failure } = this.#terminal;
    const isTold = (isRefusal(failure) && !wasNeverSent(failure)) || (failure instanceof Failure && !failure.cause);
    return isTold ? failure : inCashiersWords(failure, Failure, this.#terminal.where());
  }

  /** What can't be written down must not stop the payment that runs already. */
  #keep(id: string, request: FollowedRequest) {
    const kept = this.#terminal.requests.keep(id, request);
    return kept.catch((error) => logger.error('Операция терминала не записана', error));
  }

  /** `patience`: how long it may be absent. */
  async #resultOf(request: Begun, onSilence?: OnSilence, patience = 0): Promise<PinpadOperationResult> {
    const { state, message, result } = await this.#endOf(request, patience, onSilence);
    if (state === 'approved') return result;
    if (state === 'declined') {
      throw asRefusal(this.#failure(message || pinpadDeviceTxt('response-codes.operation-declined')));
    }
    if (state === 'absent') throw this.#failure(pinpadDeviceTxt('pinpad.look-at-terminal'));
    throw asUnderWay(this.#failure(pinpadDeviceTxt('pinpad.unitodi-offline-error-text')));
  }

  /** The state after which nothing more is to be expected, or in which the customer has left it. */
  async #endOf(
    { processId, at = Date.now() }: Begun,
    patience: number,
    onSilence?: OnSilence,
  ): Promise<typeof UNKNOWN> {
    const { status, actualize } = this.#terminal;
    const begun = performance.now();
    // Whoever asks again, also after a restart, doesn't wait for him anew.
    const end = begun + CUSTOMER_LIMIT - Math.max(0, Date.now() - at);
    let isSilent = false;
    let isAbsent = false;
    for (let asked = begun; ; asked = performance.now()) {
      const known = await within(ANSWER_LIMIT, status(processId)).catch(() => undefined);
      this.#silentSince = known ? undefined : (this.#silentSince ?? asked);
      const silence = performance.now() - (this.#silentSince ?? performance.now());
      const wasSilent: boolean = isSilent;
      isSilent = silence >= SHORT_GAP;
      const isAwaitingCard = known?.state === 'running';
      if (isSilent !== wasSilent || isAwaitingCard) onSilence?.(isSilent, isAwaitingCard);
      isAbsent = known?.state === 'absent';
      if (known?.state === 'unknown' || (isAbsent && performance.now() - begun >= patience)) break;
      if (known && known.state !== 'running' && !isAbsent) return known;
      if (known && asked >= end) break;
      if (silence >= SILENCE_LIMIT) return UNKNOWN;
      await delay(PAUSE);
    }
    // Whatever fails here says nothing of the money: the process had begun.
    const last = await within(SILENCE_LIMIT, actualize(processId)).catch(() => UNKNOWN);
    // One that knows the process speaks of the bank.
    return last.state === 'absent' && !isAbsent ? UNKNOWN : last;
  }
}
