import type { BusClient } from '#bus/contract.ts';
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { persistDataBusClient } from '#shared/page/bus-clients.ts';
import { within } from '#shared/utils/within.ts';
import {
  asRefusal,
  type EarlierRequest,
  notImplemented,
  type PinpadCancellation,
  type PinpadDriver,
  type PinpadOperationResult,
  type PinpadPaymentRequest,
  type PinpadReturn,
} from '../../contract.ts';
import { KeptRequests, type TextFiles } from '../../kept-requests.ts';
import { createProvider } from '../../provider.ts';
import { pinpadDeviceTxt } from '../../texts.ts';
import { SBERBANK_BUS_CHANNEL, type SberbankOperations, type Values } from '../bus.ts';
import { CardType, extraRejectCheque, Func, type FuncCode, Param, ResponseCode, rejectCheque } from '../codes.ts';

export const sberbankBusClient = createBusClient(SBERBANK_BUS_CHANNEL, createWindowTransport());

/** Whoever connects the terminal waits before the screen. */
const CONNECT_LIMIT = 8000;

/** The component reckons in hundredths: its one place of conversion. */
const toAmount = (amount: number) => String(Math.round(amount * 100));

const toResult = (values: Values): PinpadOperationResult => ({
  receiptData: values[Param.cheque],
  referenceNumber: values[Param.rrn],
  authorizationCode: values[Param.authCode],
  pan: values[Param.clientCard],
  method: 'card',
});

const valuesOf = ({ amount, referenceNumber = '' }: PinpadCancellation): Values => ({
  [Param.amount]: toAmount(amount),
  [Param.cardType]: CardType.Auto,
  [Param.rrn]: referenceNumber,
});

/** What must be known of a request when its answer was lost. */
type SberbankRequest =
  | { readonly kind: 'return' }
  /** Written down before the card is charged. */
  | { readonly kind: 'asked'; readonly amount: number }
  /** Charged, and about to be confirmed. */
  | { readonly kind: 'payment'; readonly amount: number; readonly values: Values };

/** A card terminal behind the bank's own component on this workstation. */
export class SberbankDriver implements PinpadDriver {
  readonly #component: Pick<BusClient<SberbankOperations>, 'run' | 'release'>;
  readonly #requests: KeptRequests<SberbankRequest>;
  #paid: { request: Omit<PinpadPaymentRequest, 'id'>; values: Values } | undefined;

  constructor(
    component: Pick<BusClient<SberbankOperations>, 'run' | 'release'> = sberbankBusClient,
    files: TextFiles = persistDataBusClient,
  ) {
    this.#component = component;
    this.#requests = new KeptRequests(files, 'sberbank-requests.json');
  }

  async testConnection() {
    await within(CONNECT_LIMIT, this.#run(Func.ТестСоединенияПинпада)).catch((cause) => {
      // The reason speaks of money, and nobody is paying.
      throw new Error(pinpadDeviceTxt('sberbank-driver.not-found'), { cause });
    });
  }

  async testHostConnection() {
    await this.testConnection();
    return { textResponse: pinpadDeviceTxt('response-codes.operation-approved') };
  }

  async payment({ id, ...request }: PinpadPaymentRequest) {
    await this.#requests.keep(id, { kind: 'asked', amount: request.amount });
    const values = await this.#run(Func.Оплата, valuesOf(request));
    this.#paid = { request, values };
    return toResult(values);
  }

  async commitPayment({ id, amount }: PinpadPaymentRequest) {
    await this.#confirm(id, amount, this.#paid?.values ?? {});
  }

  async outcomeOf({ id }: EarlierRequest) {
    // One that isn't kept any more may have moved money.
    const known = await this.#requests.find(id);
    // Once the terminal has gone on, the last payment there is another customer's.
    if (known?.kind === 'asked' && (await this.#requests.isNewest(id))) await this.#takeBack(known.amount);
    if (known?.kind !== 'payment') return undefined;
    await this.#confirm(id, known.amount, known.values);
    return toResult(known.values);
  }

  async emergencyCancellation(payment: PinpadCancellation) {
    return toResult(
      await this.#run(Func.АварийнаяОтмена, valuesOf(payment)).catch(() => {
        throw new Error(extraRejectCheque);
      }),
    );
  }

  async returnPayment({ id, ...payment }: PinpadReturn) {
    await this.#requests.keep(id, { kind: 'return' });
    return toResult(await this.#run(Func.Возврат, valuesOf(payment)));
  }

  resultsRevise() {
    return this.#report(Func.СверкаИтогов);
  }
  chequeCopy() {
    return this.#report(Func.ПоследнийЧек);
  }
  fullReport() {
    return this.#report(Func.ПолныйОтчет);
  }
  shortReport() {
    return this.#report(Func.КраткийОтчет);
  }

  cashierMenu() {
    throw notImplemented('SberbankDriver', 'cashierMenu');
  }

  close() {
    return this.#component.release();
  }

  getPaymentRequest() {
    return this.#paid?.request;
  }

  async #confirm(id: string, amount: number, values: Values) {
    const { rrn, authCode } = Param;
    try {
      await this.#requests.keep(id, { kind: 'payment', amount, values });
      const confirmed = { [Param.amount]: toAmount(amount), [rrn]: values[rrn], [authCode]: values[authCode] };
      await this.#run(Func.ПодтвердитьТранзакцию, confirmed);
    } catch {
      // Half a payment is none: it is taken back at once, or only the bank can tell.
      await this.emergencyCancellation({ amount, referenceNumber: values[rrn] });
      throw asRefusal(new Error(rejectCheque));
    }
  }

  /**
   * Gives a payment back that was charged and never confirmed. Without its number the component takes back the last one:
   * only where it finds one to suspend is that ours, and not the customer's before.
   */
  async #takeBack(amount: number) {
    const isUnconfirmed = await this.#run(Func.Suspend, valuesOf({ amount })).then(
      () => true,
      () => false,
    );
    if (!isUnconfirmed) return;
    await this.emergencyCancellation({ amount });
    throw asRefusal(new Error(rejectCheque));
  }

  async #report(func: FuncCode) {
    return { receiptData: (await this.#run(func))[Param.cheque] };
  }

  /** Fails with the cheque of a failed operation, which tells the cashier what happens to the money. */
  async #run(func: FuncCode, values: Values = {}): Promise<Values> {
    const answer = await this.#component.run(func, values).catch(() => {
      throw new Error(pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
    });
    if (answer.code === ResponseCode.ОК) return answer.values;
    const isAbsent = answer.code === ResponseCode.ПинпадНеПодключен;
    throw asRefusal(new Error(isAbsent ? pinpadDeviceTxt('sberbank-driver.not-connected') : rejectCheque));
  }
}

export const sberbankProvider = createProvider('sbrf.dll', () => new SberbankDriver());
