import { ServicePath } from '../contract.ts';
import type { Meta } from '../meta.ts';

/** Money that a customer leaves before he buys. Sums in currency units. */
export interface AdvancePayment {
  readonly meta: Meta;
  readonly name: string;
  /** "yyyy-MM-dd HH:mm:ss". */
  readonly moment: string;
  /** The VAT in it. */
  readonly vatSum: number;
  readonly cashSum: number;
  /** In percent. */
  readonly vat: number;
  readonly retailShift: { readonly meta: Meta };
}

/** The service's client, or whoever takes the money first. */
interface Receiver {
  post(request: { readonly path: string; readonly body: AdvancePayment }): Promise<unknown>;
}

export class AdvancePaymentClient {
  readonly #client: Receiver;

  constructor(client: Receiver) {
    this.#client = client;
  }

  /** The service's answer, or nothing when the document waits for the service. */
  advancePayment(request: AdvancePayment): Promise<unknown> {
    return this.#client.post({ path: ServicePath.advancePayment, body: request });
  }
}
