import { limitedFetch } from '#shell/limited-fetch.ts';
import type { Meta } from '../meta.ts';

type Link = { readonly meta: Pick<Meta, 'href'> };

/** Money that a customer brings for what he owes. Sums in currency units. */
export interface DebtRepayment {
  readonly meta: Pick<Meta, 'href' | 'type' | 'idType'> & { readonly mediaType: 'application/json' };
  readonly id: string;
  /** Its number. */
  readonly name: string;
  /** The cashier's comment. */
  readonly description: string;
  /** "yyyy-MM-dd HH:mm:ss". */
  readonly moment: string;
  readonly sum: number;
  readonly agent: Link;
  readonly retailStore: Link;
  readonly retailShift: Link;
  readonly cashier: Link;
  readonly cashSum: number;
  readonly noCashSum: number;
}

/** `data`: the body, where it is JSON. */
type Answer = { status: number; data?: unknown };
type Options = RequestInit & { baseUrl?: string };

/** Answers for every status; fails only when there is no answer. */
async function customFetch(url: string, { baseUrl = '', ...options }: Options): Promise<Answer> {
  const response = await limitedFetch(baseUrl + url, options);
  const { status } = response;
  const text = await response.text();
  try {
    return { status, data: JSON.parse(text) };
  } catch {
    return { status };
  }
}

export const getPostEntityDebtrepaymentUrl = () => '/entity/debtrepayment';

/** Tells the service of a repayment, once: nothing is kept or repeated. */
export function postEntityDebtrepayment(debtRepayment: DebtRepayment, options: Options = {}): Promise<Answer> {
  const headers = new Headers(options.headers);
  if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
  const body = JSON.stringify(debtRepayment);
  return customFetch(getPostEntityDebtrepaymentUrl(), { ...options, method: 'POST', headers, body });
}
