/*
 * Keeps the latest payment request in memory and answers with fixed literals, so a sale can run
 * with no device and no network. A request given to the constructor serves until payment() puts
 * its own in its place, and getPaymentRequest() reads back whichever came last.
 */
import { logger } from '#shared/logger/logger.ts';
import type { PinpadCancellation, PinpadDriver, PinpadPaymentRequest, PinpadReturn } from '../contract.ts';

type Asked = Omit<PinpadPaymentRequest, 'id'>;

/** Stands in for the terminal in automated runs: answers at once, always the same. */
export class KaspiDriverMock implements PinpadDriver {
  paymentRequest: Asked | undefined;

  constructor(paymentRequest?: Asked) {
    this.paymentRequest = paymentRequest;
  }

  /**
   * The function stands below the class but is hoisted, so these fields can hold it directly. The
   * first argument a caller passes ends up in the log; chequeCopy wraps the function and so drops
   * its arguments.
   */
  readonly testHostConnection = answer;
  readonly resultsRevise = answer;
  readonly chequeCopy = () => answer();
  readonly fullReport = answer;
  readonly shortReport = answer;

  async payment(request: Asked) {
    this.paymentRequest = request;
    return {
      receiptData: 'Test receipt data',
      organizationData: 'Test organization data',
      transactionId: '12345',
      merchantId: '1234123441234',
    };
  }

  commitPayment(request: Asked) {
    logger.info('commitPayment = ', request);
  }

  async emergencyCancellation(request: PinpadCancellation) {
    logger.info('request = ', request);
    return { receiptData: 'test receipt data', organizationData: 'test organization data' };
  }

  /**
   * The result is empty: a caller must manage without a slip.
   */
  async returnPayment(request: PinpadReturn) {
    logger.info('returnPaymentRequest = ', request);
    return {};
  }

  cashierMenu() {}
  close() {}

  getPaymentRequest() {
    return this.paymentRequest;
  }
}

async function answer(terminalId?: string) {
  logger.info('mockResponse = ', terminalId);
  return { textResponse: 'mock kaspi pinpad response', receiptData: '' };
}
