/*
 * Turns the cashier's card operations into PBF requests to a terminal service, and its answers
 * into results or errors in the cashier's words. Operations that move money or close the batch are
 * repeated while the terminal is busy, unless a sale asks for one attempt, and must then be
 * approved; reports are asked once and taken as they come. Returns also pass through a map shared
 * by all drivers of this module, so that a repeated return joins the earlier one. After a
 * successful return the caller has to call `returnPaymentFinish`, or the same terms go on getting
 * the old answer.
 */
import { currency } from '#shared/domain/currency.ts';
import { UnitodiError } from '#shared/errors/application-exceptions.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { retryOperation } from '#shared/utils/retry.ts';
import {
  asRefusal,
  asUnderWay,
  notImplemented,
  type OnSilence,
  type PinpadCancellation,
  type PinpadConnection,
  type PinpadDriver,
  type PinpadDriverProvider,
  type PinpadPaymentRequest,
  type PinpadReturn,
} from '../contract.ts';
import { inCashiersWords } from '../exchange.ts';
import { ANSWER_LIMIT, PBF, PBFException, type PBFResponse } from '../pbf/client.ts';
import { atAddress, createProvider } from '../provider.ts';
import { pinpadDeviceTxt } from '../texts.ts';

/**
 * The first attempt counts too: five attempts have four pauses between them, 2, 3, 4 and 5
 * seconds, 14 in all.
 */
const MAX_ATTEMPTS = 5;
const ATTEMPT_PAUSE = 1000;
const RUBLE = String(currency.RUB.code);

const RESPONSE_TEXTS = {
  0: 'response-codes.operation-approved',
  1: 'response-codes.operation-declined',
  LB: 'response-codes.low-battery-level',
  TB: 'response-codes.terminal-busy',
  KE: 'pinpad-response-codes.configuration-error',
  IE: 'response-codes.missing-configuration-error',
} as const;

function textOf(code: string) {
  // An own key is required, so a code such as 'toString' doesn't find something inherited from
  // Object.
  return Object.hasOwn(RESPONSE_TEXTS, code)
    ? pinpadDeviceTxt(RESPONSE_TEXTS[code as keyof typeof RESPONSE_TEXTS])
    : undefined;
}

/**
 * The mark tells callers that the money hasn't moved. An error whose outcome is in doubt must stay
 * a plain `UnitodiError`.
 */
const refusal = (text: string) => asRefusal(new UnitodiError(text));

function toError({ responseCode: code, responseDescription: description }: PBFResponse): UnitodiError {
  const text = textOf(code);
  // The terminal's own words are added only if our text doesn't hold them yet: code 1 with 'Сумма
  // больше остатка' gives 'Операция отклонена. Сумма больше остатка'.
  const told = [text, text?.includes(description) ? '' : description].filter(Boolean).join('. ');
  // Without a code it isn't an answer at all.
  if (!code) return new UnitodiError(told || pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
  // An answer with a code is a definite no; the bare code is named only when neither text is
  // there.
  return refusal(told || pinpadDeviceTxt('response-codes.declined-with-code', { code }));
}

/** The answer of an approved operation; whatever else comes is told in the cashier's words. */
async function approved(exchange: Promise<PBFResponse>): Promise<PBFResponse> {
  const answer = await reached(exchange);
  if (answer.responseCode !== '0') throw toError(answer);
  return answer;
}

const reached = (exchange: Promise<PBFResponse>) =>
  exchange.catch((failure) => {
    // Only failures of the exchange are reworded; any other error goes on unchanged.
    throw failure instanceof PBFException ? inCashiersWords(failure, UnitodiError) : failure;
  });

const isBusy = ({ responseCode }: PBFResponse) => responseCode === 'TB';

/**
 * Works on raw answers, so `approved` has to stand outside it: inside, a busy answer would be
 * thrown before it could be repeated. When the attempts run out, the last busy answer is returned,
 * not thrown.
 */
const whileBusy = (operation: () => Promise<PBFResponse>, delay = (attempt: number) => attempt * ATTEMPT_PAUSE) =>
  retryOperation({
    operation,
    retryCondition: isBusy,
    delay,
    maxAttempts: MAX_ATTEMPTS,
  });

/** The last return of each payment, by its reference number. It stands until the caller has heard of it for good. */
const refunds = new Map<string, { terms: string; answer: Promise<PBFResponse>; isRunning: boolean }>();

export function resetCacheRefunds() {
  refunds.clear();
}

/**
 * Nothing is awaited between the look into the map and the new entry, so two calls at the same
 * moment can't both start a return.
 */
function refundOnce(referenceNumber: string, terms: string, refund: () => Promise<PBFResponse>) {
  const last = refunds.get(referenceNumber);
  // Same terms get the same promise, whether it is still running or long done. Other terms are
  // refused while one runs and replace it afterwards.
  if (last?.terms === terms) return last.answer;
  if (last?.isRunning) throw refusal(pinpadDeviceTxt('unitodi-driver.return-running-error'));
  const entry = { terms, answer: refund(), isRunning: true };
  refunds.set(referenceNumber, entry);
  // A success stays remembered, a failure is removed so that the return can be tried again. Having
  // a handler for both also keeps this side branch from ending in an unhandled rejection; the
  // caller gets the failure from `answer` itself.
  entry.answer.then(
    () => {
      entry.isRunning = false;
    },
    () => refunds.delete(referenceNumber),
  );
  return entry.answer;
}

/** A card terminal behind a terminal service that speaks PBF. */
export class UnitodiDriver implements PinpadDriver {
  readonly #terminal: PBF;

  constructor(connection: PinpadConnection, send: typeof fetch) {
    const { softwareVersion: version, platform: OS } = systemService;
    this.#terminal = new PBF(connection, { name: pinpadDeviceTxt('ecr-info.cashier-name'), version, OS }, send);
  }

  async testHostConnection() {
    const answer = await this.#terminal.testConnection().catch((failure) => {
      throw failure instanceof PBFException
        ? new UnitodiError(pinpadDeviceTxt('pinpad.connection-error-message'))
        : failure;
    });
    if (answer.responseCode !== '0') throw toError(answer);
    return { textResponse: textOf(answer.responseCode) };
  }

  async payment({ amount, isOnce }: Pick<PinpadPaymentRequest, 'amount' | 'isOnce'>) {
    const sale = () => this.#terminal.sale({ currency: RUBLE, amount: String(amount) });
    // With `isOnce` a busy terminal is an error at once, with no further attempts.
    const answer = await approved(isOnce ? sale() : whileBusy(sale));
    // The sale was approved, so this must not be marked as a refusal: it would invite a second
    // charge.
    if (!answer.referenceNumber) throw new UnitodiError(pinpadDeviceTxt('unitodi-driver.charged-without-number-error'));
    // A payment by QR is passed on with the method 'card'; other methods keep their name.
    const { responseDescription, referenceNumber, receiptData, trxId, paymentMethod, authorizationCode } = answer;
    return {
      textResponse: responseDescription,
      referenceNumber,
      receiptData,
      transactionId: trxId,
      method: paymentMethod === 'qr' ? 'card' : paymentMethod,
      authorizationCode,
    };
  }

  async resultsRevise() {
    const { receiptData, responseCode } = await approved(whileBusy(() => this.#terminal.reconciliationOfResults()));
    return { receiptData, textResponse: textOf(responseCode) };
  }

  async chequeCopy(onSilence?: OnSilence) {
    const lastSlip = async () => {
      const answer = await this.#terminal.getLastSlip({}, ANSWER_LIMIT);
      // The caller hears of each busy answer as it comes, not only after the last attempt.
      if (isBusy(answer)) onSilence?.(false, true);
      return answer;
    };
    // Whose card it was tells the time when the terminal has waited for it last.
    const answer = await reached(whileBusy(lastSlip, () => ATTEMPT_PAUSE));
    const { receiptData, responseCode } = answer;
    // Still busy after five attempts a second apart: something is under way, which says nothing
    // yet about how it ends.
    if (isBusy(answer)) throw asUnderWay(toError(answer));
    // Apart from busy, the code isn't checked: a slip is worth showing whatever code came with it.
    if (!receiptData) throw new UnitodiError(pinpadDeviceTxt('unitodi-driver.no-slip-error'));
    return { receiptData, textResponse: textOf(responseCode) };
  }

  async fullReport() {
    // The code isn't looked at here, so an answer without a receipt gives an empty report, not an
    // error.
    const { receiptData = '' } = await reached(this.#terminal.getReport({ reportType: 'audit' }));
    return { receiptData };
  }

  async shortReport() {
    const { receiptData = '' } = await reached(this.#terminal.getReport({ reportType: 'summary' }));
    return { receiptData };
  }

  async emergencyCancellation({ amount, referenceNumber, transactionId }: PinpadCancellation) {
    // Refused before anything is sent, as there is no operation to name to the terminal.
    if (!referenceNumber) throw refusal(pinpadDeviceTxt('unitodi-driver.reference-number-missing-error'));
    const payment = { currency: RUBLE, amount: String(amount), referenceNumber, trxId: transactionId };
    const { responseCode, receiptData = '' } = await approved(whileBusy(() => this.#terminal.reversal(payment)));
    return { textResponse: textOf(responseCode), receiptData };
  }

  async returnPayment({ amount, referenceNumber, transactionId, isSameShift }: Omit<PinpadReturn, 'id'>) {
    const number = this.#required(referenceNumber);
    const payment = { currency: RUBLE, amount: String(amount), referenceNumber: number, trxId: transactionId };
    // A payment of the same shift may still be reversed, with a refund to fall back on; an older
    // one goes straight to the refund.
    const refund = () =>
      isSameShift ? this.#terminal.reversalIfPossibleOrRefund(payment) : this.#terminal.refund(payment);
    // The terms are amount and transaction, such as '10 abc'. `approved` runs inside the
    // remembered promise, so a declined answer rejects it and is forgotten.
    const answer = await refundOnce(number, `${amount} ${transactionId}`, () => approved(whileBusy(refund)));
    const { responseCode, receiptData } = answer;
    return { textResponse: textOf(responseCode), referenceNumber: answer.referenceNumber, receiptData };
  }

  returnPaymentFinish({ referenceNumber }: Pick<PinpadReturn, 'referenceNumber'>) {
    // From here on the same amount for the same payment is a new return and moves money again.
    refunds.delete(this.#required(referenceNumber));
  }

  #required(referenceNumber: string | undefined): string {
    if (!referenceNumber) throw refusal(pinpadDeviceTxt('unitodi-driver.reference-number-required-error'));
    return referenceNumber;
  }

  commitPayment() {}
  close() {}

  cashierMenu() {
    throw notImplemented('UnitodiDriver', 'cashierMenu');
  }

  getPaymentRequest() {
    // Only a UI test gets this fixed request; otherwise the method throws.
    if (testEnv.IS_UI_TEST) return { amount: 10_000, isSBP: true };
    throw notImplemented('UnitodiDriver', 'getPaymentRequest');
  }
}

/**
 * All drivers made here share the one map, so `forget` clears the returns of every terminal, not
 * of one.
 */
export const createUnitodiProvider = (send: typeof fetch): PinpadDriverProvider => ({
  ...createProvider(
    'unitodi',
    atAddress((connection) => new UnitodiDriver(connection, send)),
  ),
  forget: resetCacheRefunds,
});
