import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { logger } from '#shared/logger/logger.ts';
import { DEFAULT_RETAIL_SETTINGS } from '#shared/settings/defaults.ts';
import { delay } from '#shared/utils/retry.ts';
import { answer, BaseMock, errors, linkTo } from './base.ts';
import type { Handler } from './layer.ts';
import { createReceiptPdf } from './receipt-pdf.ts';

type Fields = Record<string, unknown>;
type ErrorSettings = { status: number; code: number; error: string; moreInfo: string };

/** Lays fields over those that the answer has. */
const withFields =
  (fields: (present: Fields) => Fields): Handler =>
  (_, response) => {
    const present = (response.body ?? {}) as Fields;
    response.body = { ...present, ...fields(present) };
  };

/** Receipts that are registered in the cloud. */
export class MockCloudRequests extends BaseMock {
  errorSettings: ErrorSettings = {
    status: 504,
    code: 1094,
    error:
      'Ошибка при печати кассового чека. Если покупателю требуется кассовый чек, проведите продажу заново. Тогда по текущей продаже необходимо провести возврат.',
    moreInfo: linkTo(1094),
  };
  cheque = {
    fiscal: true,
    online: true,
    printed: false,
    fiscalDocNumber: '22222222222',
    fiscalDocSign: '1122330002',
    fnNumber: '110011',
    kktRegNumber: '000001',
    receiptToPrint: createReceiptPdf('22222222222'),
  };

  setErrorSettings(errorSettings: ErrorSettings) {
    this.errorSettings = errorSettings;
  }

  checkMarksKKTCloud(status: string) {
    const url = `${this.root}/cheque/minion/markCheck/getStatus`;
    this.api.beforeResponse(
      'get',
      url,
      withFields(() => ({ status })),
      true,
    );
  }

  setResponseFiscalApiTimeoutError() {
    const { status, ...entry } = this.errorSettings;
    this.api.beforeResponse('get', this.#statusUrl, answer(status, errors(entry)), true);
  }

  responseFiscalApiSuccess() {
    this.api.intercept('get', this.#statusUrl, answer(200, { cheque: this.cheque, fiscalStatus: 'OK' }), true);
  }

  get #statusUrl() {
    return `${this.root}/cheque/rpc/minion/status/*path`;
  }
}

/** What the store is set to. */
export class MockConfigurationRequest extends BaseMock {
  readonly configFileBaseUrl = `https://${DEFAULT_RETAIL_SETTINGS.remoteConfigHostname}/desktop`;

  enableFiscalApi(onlineFiscalization: unknown) {
    this.#rewrite('configuration', () => ({ onlineFiscalization }));
  }

  setConfigurationFeature(featureName: string, active: boolean) {
    this.#rewrite('configuration/', () => ({ [featureName]: { active } }));
  }

  emptyRetailStoresList() {
    this.#rewrite('admin/retailstore', () => ({ rows: [] }));
  }

  rewriteRetailStoreSettings({ kktToken, ...settings }: Fields & { kktToken?: string }) {
    this.#rewrite('settings/retailstore', ({ organization }) => ({
      ...settings,
      organization: { ...(organization as Fields), ...(kktToken && { kktToken }) },
    }));
  }

  rewriteLegalInformation(legalInformation: Fields) {
    this.#rewrite('legalinformation', () => legalInformation);
  }

  /** The file that tells running versions of new ones. */
  rewriteConfig(data: unknown) {
    logger.info('Зарегистрирован мок конфигурации оповещений', data);
    for (const file of ['remote-config.json', 'remote-config-qa.json']) {
      this.api.intercept('get', `${this.configFileBaseUrl}/${file}`, (request, response) => {
        logger.info('Перехват конфига оповещений', request.url);
        response.body = data;
      });
    }
  }

  #rewrite(path: string, fields: (present: Fields) => Fields) {
    this.api.beforeResponse('get', `${this.root}/${path}`, withFields(fields));
  }
}

const NO_ONE = {
  meta: {
    href: '',
    mediaType: 'application/json',
    size: 0,
    limit: 100,
    offsetId: '00000000-0000-0000-0000-000000000000',
    direction: 'forward',
  },
  rows: [],
};

export class MockCounterpartyRequests extends BaseMock {
  setCreateCounterpartyError(error: string, code: number) {
    this.api.intercept('post', this.#url, answer(412, errors({ error, code })), true);
  }

  /** The register has to load all buyers anew. */
  setDateOlderThenTwoWeeks() {
    const error = "Параметр 'updatedFrom' более 14 дней назад. Необходимо выполнить полную синхронизацию";
    const entry = { error, code: 68000, moreInfo: linkTo(68000) };
    this.api.beforeResponse('get', this.#url, answer(412, errors(entry)), true);
  }

  /** Nobody is found; with a text, the search is refused by it. */
  setResponseCounterParty(error?: string) {
    const refusal = answer(412, errors({ error, code: 58001, moreInfo: '' }));
    this.api.beforeResponse('get', this.#url, error ? refusal : answer(200, NO_ONE), true);
  }

  get #url() {
    return `${this.root}/entity/counterparty`;
  }
}

export class MockGiftcardRequests extends BaseMock {
  readonly giftCardResponses = new Map<string | null, GiftcardDetails>();

  /** `name` is the card's number, as the cashier types it. */
  setResponseGiftCard(name: string, response: GiftcardDetails) {
    this.giftCardResponses.set(name, response);
    this.api.beforeResponse('get', this.#url, ({ url }, told) => {
      told.status = 200;
      told.body = this.giftCardResponses.get(new URL(url).searchParams.get('name'));
    });
  }

  /** From now on no card is found, whatever its name. */
  setResponseGiftCardInvalid(_name: string, error = 'Ошибка', waitTime = 0) {
    this.api.beforeResponse('get', this.#url, async (request, response) => {
      await delay(waitTime);
      answer(500, errors({ error, code: 0 }))(request, response);
    });
  }

  get #url() {
    return `${this.root}/giftcard`;
  }
}
