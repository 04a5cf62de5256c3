import { KaspiError } from '#shared/errors/application-exceptions.ts';
import { logger } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { delay } from '#shared/utils/retry.ts';
import { within } from '#shared/utils/within.ts';
import {
  asRefusal,
  isRefusal,
  notImplemented,
  type PinpadCancellation,
  type PinpadDriver,
  type PinpadOperationResult,
  type PinpadPaymentRequest,
  type PinpadReturn,
} from '../contract.ts';
import { inCashiersWords } from '../exchange-failure.ts';
import type { KeptRequests } from '../kept-requests.ts';
import { pinpadDeviceTxt } from '../texts.ts';
import type { KaspiClient } from './client.ts';
import { type KaspiProcess, readProcess } from './process.ts';
import type { KaspiStorage } from './storage.ts';

const PAUSE = 1000;
/** A customer may look for his card or his phone that long. */
const TIME_LIMIT = 180_000;
/** A terminal that was silent for that long has gone; a shorter gap is the shop's wireless network. */
const SILENCE_LIMIT = 20_000;
const ANSWER_LIMIT = 5000;

const missing = (operation: string) => () => Promise.reject(notImplemented('KaspiDriver', operation));

/** What came of a request at first: the terminal's number for it, or its word why there is none. */
export type KaspiRequest = { readonly processId: string } | { readonly advice: string };

/** What a failed call means for money. An answer in the terminal's own words may still stand beside a payment that runs. */
const toFailure = (failure: Error) =>
  isRefusal(failure) || (failure instanceof KaspiError && !failure.cause)
    ? failure
    : inCashiersWords(failure, KaspiError);

/** A Kaspi terminal: a payment or a return runs there as a process, whose state is asked for until it ends. */
export class KaspiDriver implements PinpadDriver {
  readonly kaspiStorage: KaspiStorage;
  readonly #client: KaspiClient;
  readonly #requests: KeptRequests<KaspiRequest>;

  constructor(client: KaspiClient, kaspiStorage: KaspiStorage, requests: KeptRequests<KaspiRequest>) {
    this.#client = client;
    this.kaspiStorage = kaspiStorage;
    this.#requests = requests;
  }

  payment({ id, amount }: PinpadPaymentRequest) {
    return this.#run(id, () => this.#client.payment(amount));
  }

  returnPayment({ id, ...payment }: PinpadReturn) {
    return this.#run(id, () => this.#refund(payment));
  }

  async outcomeOf(id: string) {
    const request = await this.#requests.find(id);
    if (request && 'processId' in request) return this.#resultOf(request.processId);
    throw new KaspiError(request?.advice ?? pinpadDeviceTxt('kaspi-driver.look-at-terminal'));
  }

  emergencyCancellation(payment: PinpadCancellation) {
    return this.#run(appRandomUUID(), () => this.#refund(payment));
  }

  async testHostConnection() {
    await this.#client.getDeviceInfo();
    return { textResponse: pinpadDeviceTxt('response-codes.operation-approved') };
  }

  readonly resultsRevise = missing('resultsRevise');
  readonly chequeCopy = missing('chequeCopy');
  readonly fullReport = missing('fullReport');
  readonly shortReport = missing('shortReport');

  commitPayment() {}
  close() {}

  cashierMenu() {
    throw notImplemented('KaspiDriver', 'cashierMenu');
  }

  getPaymentRequest(): never {
    throw notImplemented('KaspiDriver', 'getPaymentRequest');
  }

  async #refund({ amount, method = 'card', transactionId }: PinpadCancellation) {
    if (transactionId) return this.#client.refund(amount, method, transactionId);
    throw asRefusal(new KaspiError(pinpadDeviceTxt('unitodi-driver.reference-number-required-error')));
  }

  /** Begins a process once and follows it to its end. */
  async #run(id: string, begin: () => Promise<unknown>): Promise<PinpadOperationResult> {
    // An answer that comes too late is kept all the same: whoever asks afterwards finds the process by it.
    const begun = begin().then(async (data) => {
      const { processId } = readProcess(data);
      if (processId) await this.#keep(id, { processId });
      return processId;
    });
    const processId = await within(TIME_LIMIT, begun).catch(async (error) => {
      const failure = toFailure(error);
      if (!isRefusal(failure)) await this.#keep(id, { advice: failure.message });
      throw failure;
    });
    if (processId) return this.#resultOf(processId);
    throw new KaspiError(pinpadDeviceTxt('kaspi-driver.look-at-terminal'));
  }

  /** What can't be written down must not stop the payment that runs already. */
  #keep(id: string, request: KaspiRequest) {
    return this.#requests.keep(id, request).catch((error) => logger.error('Операция терминала не записана', error));
  }

  async #resultOf(processId: string): Promise<PinpadOperationResult> {
    const { state, message, result } = await this.#endOf(processId);
    if (state === 'approved') return result;
    if (state === 'declined') {
      throw asRefusal(new KaspiError(message || pinpadDeviceTxt('response-codes.operation-declined')));
    }
    throw new KaspiError(pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
  }

  /** The state after which nothing more is to be expected; `actualize` makes the terminal ask the bank itself. */
  async #endOf(processId: string): Promise<KaspiProcess> {
    const begun = performance.now();
    for (
      let heard = begun;
      performance.now() - begun < TIME_LIMIT && performance.now() - heard < SILENCE_LIMIT;
      await delay(PAUSE)
    ) {
      const known = await within(ANSWER_LIMIT, this.#client.status(processId)).then(readProcess, () => undefined);
      if (known) heard = performance.now();
      if (known?.state === 'unknown') break;
      if (known && known.state !== 'running') return known;
    }
    // Whatever fails here says nothing of the money: the process had begun.
    return readProcess(await within(SILENCE_LIMIT, this.#client.actualize(processId)).catch(() => undefined));
  }
}
