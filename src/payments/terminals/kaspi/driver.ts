/*
 * Turns a sale's payment or return into a call of the client and lets FollowedRequests follow it
 * to its end. The first answer is read into a process whose number is kept under the sale's id,
 * and status calls then use that number. outcomeOf begins nothing: it starts from the kept number,
 * so it works only for an id that has been through run before.
 */
import { KaspiError } from '#shared/errors/application-exceptions.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import {
  asRefusal,
  type EarlierRequest,
  notImplemented,
  type OnSilence,
  type PinpadCancellation,
  type PinpadDriver,
  type PinpadPaymentRequest,
  type PinpadReturn,
} from '../contract.ts';
import { type FollowedRequest, FollowedRequests } from '../followed-requests.ts';
import type { KeptRequests } from '../kept-requests.ts';
import { pinpadDeviceTxt } from '../texts.ts';
import type { KaspiClient } from './client.ts';
import { readAbsence, readProcess } from './process.ts';
import type { KaspiStorage } from './storage.ts';

/** A Kaspi terminal: a payment or a return runs there as a process, whose state is asked for until it ends. It has no reports. */
export class KaspiDriver implements PinpadDriver {
  readonly kaspiStorage: KaspiStorage;
  readonly #client: KaspiClient;
  readonly #requests: FollowedRequests;

  constructor(client: KaspiClient, kaspiStorage: KaspiStorage, requests: KeptRequests<FollowedRequest>) {
    this.#client = client;
    this.kaspiStorage = kaspiStorage;
    this.#requests = new FollowedRequests({
      requests,
      // readAbsence is the second argument of then, so it sees a failed call but not an error
      // thrown by readProcess. The calls that begin a process go without it: their failures must
      // reach run, which decides what they mean for the money.
      status: (processId) => client.status(processId).then(readProcess, readAbsence),
      actualize: (processId) => client.actualize(processId).then(readProcess, readAbsence),
      where: () => client.where(),
      Failure: KaspiError,
    });
  }

  payment({ id, amount }: PinpadPaymentRequest, onSilence?: OnSilence) {
    return this.#requests.run(id, () => this.#client.payment(amount).then(readProcess), onSilence);
  }

  returnPayment({ id, ...payment }: PinpadReturn, onSilence?: OnSilence) {
    return this.#requests.run(id, () => this.#refund(payment), onSilence);
  }

  outcomeOf({ id }: EarlierRequest, onSilence?: OnSilence) {
    return this.#requests.outcomeOf(id, onSilence);
  }

  emergencyCancellation(payment: PinpadCancellation) {
    // No sale's id comes with this call, so a random one becomes the key of the kept request.
    return this.#requests.run(appRandomUUID(), () => this.#refund(payment));
  }

  async testHostConnection() {
    // The call needs an access token, so it also proves that the register is let in. The device's
    // data is dropped: only a failure matters.
    await this.#client.getDeviceInfo();
    return { textResponse: pinpadDeviceTxt('response-codes.operation-approved') };
  }

  commitPayment() {}
  close() {}

  cashierMenu() {
    throw notImplemented('KaspiDriver', 'cashierMenu');
  }

  getPaymentRequest(): never {
    throw notImplemented('KaspiDriver', 'getPaymentRequest');
  }

  /**
   * Without a transaction number nothing is sent. As the method is async, the throw becomes a
   * rejection inside run, and its mark as a refusal keeps run from storing an advice under the id.
   */
  async #refund({ amount, method = 'card', transactionId }: PinpadCancellation) {
    if (transactionId) return readProcess(await this.#client.refund(amount, method, transactionId));
    throw asRefusal(new KaspiError(pinpadDeviceTxt('unitodi-driver.reference-number-required-error')));
  }
}
