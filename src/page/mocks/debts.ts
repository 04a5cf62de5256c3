/*
 * Prepares the service's answers to a posted debt repayment: an accepted document, a refusal or a
 * lost connection. All three setters intercept the same POST address, which starts with the root
 * of the request layer, so setApi has to be called before them.
 */
import { type DebtRepayment, getPostEntityDebtrepaymentUrl } from '#api/debt-repayment/index.ts';
import { DEFAULT_RETAIL_SETTINGS } from '#shared/settings/defaults.ts';
import { answer, BaseMock, errors, MockNetworkError } from './base.ts';

const entity = (type: string, id: string) => ({
  href: `https://${DEFAULT_RETAIL_SETTINGS.apiHostname}/api/posap/1.0/entity/${type}/syncid/${id}`,
});
const ID = '0b0c4d5e-4c1f-4c55-9a53-6d2b7c1e8f01';

/** A repayment as the service gets it. */
export const debtRepaymentRequestExample: DebtRepayment = {
  meta: { ...entity('debtrepayment', ID), mediaType: 'application/json', type: 'debtrepayment', idType: 'sync' },
  id: ID,
  name: '000219991',
  description: 'Комментарий к погашению долга',
  moment: '2024-10-16 19:45:19',
  sum: 900,
  agent: { meta: entity('counterparty', '3f7f8a52-6a0e-4b0b-8f0e-1d5c9a7b2c02') },
  retailStore: { meta: entity('retailstore', '5a2d1c3b-7e4f-4a6d-9b8c-0e1f2a3b4c03') },
  retailShift: { meta: entity('retailshift', '7c6b5a49-3827-4615-8403-f2e1d0c9b804') },
  cashier: { meta: entity('employee', '9e8d7c6b-5a49-4837-a615-04f3e2d1c005') },
  cashSum: 800,
  noCashSum: 100,
};

export const entityMetaId = (named: { meta?: { id?: string } } | undefined) => named?.meta?.id;

/**
 * Takes what follows syncid/ up to the next slash, question mark or hash:
 * /entity/debtrepayment/syncid/abc?x=1 gives abc. The address of another entity gives undefined.
 */
export const debtRepaymentSyncIdFromUrl = (url: string) => /\/entity\/debtrepayment\/syncid\/([^/?#]+)/.exec(url)?.[1];

/** What the service says of the next repayment of a debt. */
export class MockDebtRequest extends BaseMock {
  /** Keeps it, and answers like the service with the document. */
  setDebtRepaymentSuccess() {
    this.api.intercept(
      'post',
      this.#url,
      (request, response) => {
        const sent = request.json() as Partial<DebtRepayment> & { meta?: { id?: string } };
        // The document's own id comes first, then meta.id, then the one within meta.href.
        const id = sent.id ?? entityMetaId(sent) ?? debtRepaymentSyncIdFromUrl(sent.meta?.href ?? '');
        // Later spreads win: a sent sum of 500 replaces the example's 900, while a cashSum that
        // wasn't sent stays 800. The id found above goes last and overrides both.
        response.body = { ...debtRepaymentRequestExample, ...sent, id };
      },
      true,
    );
  }

  setDebtRepaymentError(error: string, code: number) {
    // The refusal has status 412 and the body { errors: [{ error, code }] }.
    this.api.intercept('post', this.#url, answer(412, errors({ error, code })), true);
  }

  setDebtRepaymentNetworkError() {
    const fail = () => {
      throw new MockNetworkError();
    };
    this.api.intercept('post', this.#url, fail, true);
  }

  get #url() {
    return this.root + getPostEntityDebtrepaymentUrl();
  }
}
