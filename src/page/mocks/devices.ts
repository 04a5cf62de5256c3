/*
 * Answers in place of two kinds of payment terminal and the fiscal module of Uzbekistan. Each
 * class registers handlers on the request layer received through setApi, and a handler fills in
 * response.body when a request comes. The Unitodi setters all end in setUnitodiResponse, while the
 * other two classes register their handlers directly.
 */
import { unitodyUrl } from '#payments/terminals/pbf/client.ts';
import { BaseMock } from './base.ts';

const RULE = '='.repeat(32);
/**
 * Every line is 32 characters wide, like RULE, with spaces filling the gap: CDA: takes 4, OK takes
 * 2, and 26 spaces stand between them. A changed value needs its padding changed too.
 */
const SLIP = [
  '              БАНК              ',
  '            МАГАЗИН             ',
  RULE,
  'ЧЕК 24                    ОПЛАТА',
  '01.07.25                13:20:44',
  'ТЕРМИНАЛ:               10000333',
  'AID:              A0000000031010',
  'TSI:                        0000',
  'TVR:                  0000000000',
  'CDA:                          OK',
  'VISA            ************5989',
  RULE,
  'СУММА (RUB):              100.00',
  '            ОДОБРЕНО            ',
  'КОД АВТОРИЗАЦИИ:          100000',
  'КОД ОТВЕТА:                  000',
  'ССЫЛКА:             518204824256',
  RULE,
].join('\r\n');

const SOME_UID = '44e128a5-ac7a-4c9a-be4c-224b6bf81b20';

type UnitodiAnswer = { responseCode?: string; responseDescription?: string; paymentMethod?: string };
type UnitodiConfig = { ip: string; port: string | number; paymentMethod?: string };

/** The terminal service: each answer is for the next operation. */
export class MockUnitodiRequests extends BaseMock {
  setUnitodiResponse(config: UnitodiConfig & UnitodiAnswer, extra: object = {}) {
    const { ip, port, responseCode, responseDescription, paymentMethod } = config;
    // The extra fields go last, so they can add to the answer or replace a part of it. A
    // successful sale relies on this: its paymentMethod card wins over one given in the config.
    const answer = { responseCode, responseDescription, paymentMethod, ...extra };
    this.api.intercept(
      'post',
      unitodyUrl(ip, port),
      (request, response) => {
        // The uid is read when the request arrives, so the answer carries the uid of the operation
        // it belongs to.
        response.body = { response: { uid: uidOf(request), ...answer } };
      },
      true,
    );
  }

  setUnitodiTestSuccess(config: UnitodiConfig) {
    this.setUnitodiResponse({ ...config, responseCode: '0', responseDescription: 'Success' });
  }

  setUnitodiSaleSuccess(config: UnitodiConfig) {
    const slip = { receiptData: SLIP, paymentMethod: 'card', referenceNumber: '123456789' };
    this.setUnitodiResponse({ ...config, responseCode: '0', responseDescription: 'ОДОБРЕНО' }, slip);
  }

  setUnitodiServiceOperationSuccess(config: UnitodiConfig) {
    this.setUnitodiResponse({ ...config, responseCode: '0', responseDescription: 'ОДОБРЕНО' });
  }

  setUnitodiError(config: UnitodiConfig, extra: Partial<UnitodiConfig & UnitodiAnswer> = {}) {
    const refusal = { responseCode: '1', responseDescription: 'Операция отклонена' };
    // The default refusal is overridden by the config, and both by extra. With { responseCode: '5'
    // } as extra, the answer has code 5 and keeps the default description.
    this.setUnitodiResponse({ ...refusal, ...config, ...extra });
  }
}

/**
 * The fixed uid is used only when reading the JSON throws. A readable body without a uid gives
 * undefined.
 */
function uidOf(request: { json(): unknown }): unknown {
  try {
    return (request.json() as { uid?: unknown }).uid;
  } catch {
    return SOME_UID;
  }
}

/** A Kaspi terminal on the shop's network. */
export class MockKaspiRequests extends BaseMock {
  /** From now on it ends every payment and return at once: approved, or declined. */
  setPinpadResponse(ip: string, isDeclined: boolean, isQr: boolean) {
    const tokens = { accessToken: 'access', refreshToken: 'refresh' };
    const state = isDeclined ? 'declined' : 'approved';
    // Payment, refund, status and actualize share this one object, so a status asked for after a
    // payment agrees with it in processId and state.
    const process = { processId: '1', state, transactionId: '12345', method: isQr ? 'qr' : 'card', receiptData: SLIP };
    const answers = {
      register: tokens,
      revoke: tokens,
      deviceinfo: { terminalId: '1', posNum: '1', serialNum: '1' },
      payment: process,
      refund: process,
      status: process,
      actualize: process,
    };
    for (const [operation, data] of Object.entries(answers)) {
      this.api.intercept('get', `https://${ip}:8080/v2/${operation}`, (_, response) => {
        response.body = { data };
      });
    }
  }
}

const UZPOS_PATH = '/uzpos';

/** The fiscal module of Uzbekistan. */
export class MockUzPOSRequests extends BaseMock {
  /** It is there and agrees to everything. */
  mockUzposApi() {
    this.api.interceptPath('post', UZPOS_PATH, (_, response) => {
      response.body = { error: false, message: '' };
    });
  }

  /** It names the document of each receipt. */
  mockUzpos() {
    this.api.interceptPath('post', UZPOS_PATH, (request, response) => {
      const { method } = request.json() as { method: string };
      // Methods that don't begin with sale or refund leave the response untouched.
      if (!/^(sale|refund)/.test(method)) return;
      // The Swedish locale writes 2025-07-01 13:20:44, and without the non-digits that is
      // 20250701132044: local time, from the year down to the second.
      const dateTime = new Date().toLocaleString('sv').replace(/\D/g, '');
      const info = {
        terminalId: 'UZ000000000000',
        receiptSeq: String(Date.now()),
        fiscalSign: '100000000000',
        dateTime,
      };
      response.body = { error: false, info };
    });
  }
}
