import { appRandomUUID } from '#shared/run/ids.ts';
import { delay } from '#shared/utils/retry.ts';
import type { PinpadConnection } from '../contract.ts';
import { askJson } from '../exchange.ts';

export const UNITODY_PATH = '/api/1/ecr/transaction';
export const unitodyUrl = (ip: string, port: string | number) => `http://${ip}:${Number(port)}${UNITODY_PATH}`;

const REFUND_PAUSE = 5000;
const OPERATION_NOT_FOUND = 'Операция не найдена';
/** Where no customer looks for a card, the cashier waits before the screen, and has other ways to go on. */
export const ANSWER_LIMIT = 8000;

/** The cash register, as it introduces itself. */
export interface EcrInfo {
  readonly name: string;
  readonly version: string;
  readonly OS: string;
}

/** Whoever prints the slip may say how wide its paper is. */
interface SlipRequest {
  readonly receiptWidth?: string;
}

/** A sum as text in currency units; the currency by its numeric code. */
export interface PBFSaleRequest extends SlipRequest {
  readonly currency: string;
  readonly amount: string;
}

export interface PBFReversalOrRefundRequest extends PBFSaleRequest {
  readonly referenceNumber: string;
  readonly trxId?: string;
}

/** Without a payment: the terminal's last one. */
interface PBFLastSlipRequest extends SlipRequest {
  readonly referenceNumber?: string;
  readonly trxId?: string;
}

/** "0" approved, "1" declined, "LB" low battery, "TB" busy, "KE" and "IE" wrong and missing configuration. */
export interface PBFResponse {
  readonly responseCode: string;
  readonly responseDescription: string;
  readonly receiptData?: string;
  readonly authorizationCode?: string;
  readonly referenceNumber?: string;
  readonly trxId?: string;
  readonly paymentMethod?: string;
}

/** The operations by their names in the log. */
const OPERATIONS = {
  'TEST CONNECTION': 'terminalinfo',
  SALE: 'sale',
  REFUND: 'refund',
  REVERSAL: 'customerreversal',
  RECONCILIATION: 'closebatch',
  REPORT: 'print',
  'LAST SLIP': 'print',
};
type OperationName = keyof typeof OPERATIONS;

/** The exchange has failed; its cause knows whether the request ever left. */
export class PBFException extends Error {
  override name = 'PBFException';

  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : String(cause), { cause });
  }
}

/** Speaks to a terminal service by the PBF protocol: one JSON request for each HTTP exchange. */
export class PBF {
  readonly #url: string;
  readonly #ecrInfo: EcrInfo;
  readonly #fetch: typeof fetch;

  constructor({ ipAddress, port }: PinpadConnection, ecrInfo: EcrInfo, send: typeof fetch) {
    this.#url = unitodyUrl(ipAddress, port);
    this.#ecrInfo = ecrInfo;
    this.#fetch = send;
  }

  /** An answer that says nothing counts as approved. */
  async testConnection(): Promise<PBFResponse> {
    const answer = await this.#ask('TEST CONNECTION', {}, ANSWER_LIMIT);
    return {
      ...answer,
      responseCode: answer.responseCode.trim() || '0',
      responseDescription: answer.responseDescription.trim() || 'ОДОБРЕНО',
    };
  }

  sale(request: PBFSaleRequest) {
    return this.#askForSlip('SALE', request);
  }

  /** Names the payment by its reference number alone. */
  refund({ trxId: _, ...request }: PBFReversalOrRefundRequest) {
    return this.#askForSlip('REFUND', request);
  }

  reversal(request: PBFReversalOrRefundRequest) {
    return this.#askForSlip('REVERSAL', request);
  }

  /** A payment that has left the terminal's batch can't be reversed any more, only refunded. */
  async reversalIfPossibleOrRefund(request: PBFReversalOrRefundRequest) {
    const answer = await this.reversal(request);
    if (answer.responseDescription !== OPERATION_NOT_FOUND) return answer;
    await delay(REFUND_PAUSE);
    return this.refund(request);
  }

  reconciliationOfResults(request: SlipRequest = {}) {
    return this.#askForSlip('RECONCILIATION', request);
  }

  getReport(request: SlipRequest & { readonly reportType: 'audit' | 'summary' }) {
    return this.#askForSlip('REPORT', request);
  }

  getLastSlip(request: PBFLastSlipRequest = {}, timeLimit?: number) {
    return this.#askForSlip('LAST SLIP', request, timeLimit);
  }

  #askForSlip(name: OperationName, members: object, timeLimit?: number) {
    return this.#ask(name, { ...members, receiptFormat: 'utf8' }, timeLimit);
  }

  async #ask(name: OperationName, members: object, timeLimit?: number): Promise<PBFResponse> {
    const request = {
      operation: OPERATIONS[name],
      ecrInfo: { ...this.#ecrInfo, protocolVersion: '1.1.6' },
      uid: appRandomUUID(),
      ...members,
    };
    const question = { url: this.#url, name: `PBF ${name}`, body: { request }, timeLimit };
    try {
      const { response } = await askJson<{ response?: Partial<PBFResponse> }>(this.#fetch, question);
      return { responseCode: '', responseDescription: '', ...response };
    } catch (error) {
      throw new PBFException(error);
    }
  }
}
