import { UzposError } from '#shared/errors/application-exceptions.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { eposError, getEposErrorCode } from './errors.ts';
import { uzTxt } from './texts.ts';

/** What the module tells of a receipt that it has registered. */
interface EposReceiptInfo {
  terminalId?: string;
  receiptSeq?: string | number;
  fiscalSign?: string;
  /** 14 digits, "yyyyMMddHHmmss". */
  dateTime?: string;
}

export interface EposAnswer {
  error?: unknown;
  message?: string;
  info?: EposReceiptInfo;
}

/** Where the module listens, as the settings say now. */
export const getUzEposUrl = () => `http://${Settings.get.urlEPOS}/uzpos`;

/** Sends one call of the fiscal module; each failure is a `UzposError`. Nobody logs the body: it holds the token. */
export class UzEposHttpClient {
  readonly #fetch: typeof shellFetch;

  constructor(fetch = shellFetch) {
    this.#fetch = fetch;
  }

  async sendRequest(method: string, params: object, httpMethod = 'POST'): Promise<EposAnswer> {
    try {
      const response = await this.#fetch(getUzEposUrl(), {
        method: httpMethod,
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ ...params, token: Settings.get.tokenEPOS, method }),
      });
      if (!response.ok) throw eposError('E_POS_ERROR');
      const answer: EposAnswer = await response.json();
      // The cashier reads our words for it; its own stand in the log.
      if (answer.error) throw eposError(getEposErrorCode(answer.message), answer.message);
      return answer;
    } catch (failure) {
      throw failure instanceof UzposError ? failure : eposError('CASH_REGISTER_ERROR', failure);
    }
  }
}

/** The module's methods by name. */
export class UzEposApiClient {
  readonly #http: Pick<UzEposHttpClient, 'sendRequest'>;

  constructor(http: Pick<UzEposHttpClient, 'sendRequest'>) {
    this.#http = http;
  }

  openZreport = () => this.#http.sendRequest('openZreport', {});
  closeZreport = () => this.#http.sendRequest('closeZreport', {});
  getVersion = () => this.#http.sendRequest('getVersion', {});
  checkStatus = () => this.#http.sendRequest('checkStatus', {});
  getStatus = () => this.#http.sendRequest('getStatus', {});
  sale = (request: object) => this.#http.sendRequest('sale', request);
  refund = (request: object) => this.#http.sendRequest('refund', request);
  refundEPS = (request: object) => this.#http.sendRequest('refundEPS', request);

  /** Also takes the customer's money: the cashier learns that it was this which failed. */
  saleEPS = async (request: object): Promise<EposAnswer> => {
    try {
      return await this.#http.sendRequest('saleEPS', request);
    } catch (failure) {
      if (failure instanceof UzposError) {
        failure.msg = uzTxt('uzpos-client.payment-failed-error', { msg: failure.msg });
      }
      throw failure;
    }
  };
}
