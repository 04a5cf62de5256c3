import { DEFAULT_RETAIL_SETTINGS } from '#shared/settings/defaults.ts';
import type { Handler, RequestLayer } from './layer.ts';

/** A group of answers that an automated run chooses from. */
export class BaseMock {
  api = {} as RequestLayer;
  readonly errorTitle = 'Неправильный или просроченный ключ доступа';

  setApi(api: RequestLayer) {
    this.api = api;
  }

  get root() {
    return this.api.root;
  }
}

/** Stands for a missing connection: a handler that fails by it leaves the request without an answer. */
export class MockNetworkError extends Error {
  override name = 'MockNetworkError';

  constructor() {
    super('NO_CONNECTION');
  }
}

const DOCUMENTATION = `${new URL(DEFAULT_RETAIL_SETTINGS.siteRu).origin}/doc/api/pos/1.0/`;

/** Where the service's documentation explains an error. */
export const linkTo = (code: number) => `${DOCUMENTATION}#обработка-ошибок-${code}`;

export const errors = (...entries: object[]) => ({ errors: entries });

export const answer =
  (status: number, body: unknown): Handler =>
  (_, response) =>
    void Object.assign(response, { status, body });
