import type { BusClient } from '#bus/contract.ts';
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import {
  asRefusal,
  notImplemented,
  type PinpadCancellation,
  type PinpadDriver,
  type PinpadDriverProvider,
  type PinpadOperationResult,
  type PinpadPaymentRequest,
} from '../../contract.ts';
import { pinpadDeviceTxt } from '../../texts.ts';
import { SBERBANK_BUS_CHANNEL, type SberbankOperations, type Values } from '../bus.ts';
import { CardType, extraRejectCheque, Func, type FuncCode, Param, ResponseCode, rejectCheque } from '../codes.ts';

export const sberbankBusClient = createBusClient(SBERBANK_BUS_CHANNEL, createWindowTransport());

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

/** A card terminal behind the bank's own component on this workstation. */
export class SberbankDriver implements PinpadDriver {
  readonly #component: Pick<BusClient<SberbankOperations>, 'run' | 'release'>;
  /** A payment stands only when it was confirmed; until then the component gives it back by itself. */
  #payment: { request: Omit<PinpadPaymentRequest, 'id'>; values: Values } | undefined;

  constructor(component: Pick<BusClient<SberbankOperations>, 'run' | 'release'> = sberbankBusClient) {
    this.#component = component;
  }

  async testConnection() {
    await this.#run(Func.ТестСоединенияПинпада);
  }

  async testHostConnection() {
    await this.testConnection();
    return { textResponse: pinpadDeviceTxt('response-codes.operation-approved') };
  }

  async payment(request: Omit<PinpadPaymentRequest, 'id'>) {
    const values = await this.#run(Func.Оплата, valuesOf(request));
    this.#payment = { request, values };
    return toResult(values);
  }

  async commitPayment({ amount }: Pick<PinpadPaymentRequest, 'amount'>) {
    const { rrn, authCode } = Param;
    const paid = this.#payment?.values;
    const values = { [Param.amount]: toAmount(amount), [rrn]: paid?.[rrn] ?? '', [authCode]: paid?.[authCode] ?? '' };
    try {
      await this.#run(Func.ПодтвердитьТранзакцию, values);
    } catch {
      // Half a payment is none: it is taken back at once, or only the bank can tell.
      await this.emergencyCancellation({ amount, referenceNumber: values[rrn] });
      throw asRefusal(new Error(rejectCheque));
    }
  }

  async emergencyCancellation(payment: PinpadCancellation) {
    return toResult(
      await this.#run(Func.АварийнаяОтмена, valuesOf(payment)).catch(() => {
        throw new Error(extraRejectCheque);
      }),
    );
  }

  async returnPayment(payment: PinpadCancellation) {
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
    return this.#payment?.request;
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

export const sberbankProvider: PinpadDriverProvider = {
  filename: 'sbrf.dll',
  driver: () => new SberbankDriver(),
  async connect() {
    const pinpadDriver = new SberbankDriver();
    await pinpadDriver.testConnection();
    return { pinpadDriver, pinpadDevice: {} };
  },
};
