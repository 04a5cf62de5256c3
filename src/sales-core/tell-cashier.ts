import { DravikError } from '#api/errors.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import type { PriceDifferentFromMRC } from '#receipt/exceptions.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { unknownFailureText, wordsOf } from '#shared/errors/for-cashier.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import { type AlertHandle, type AlertRequest, showAlert } from '#ui-kit/index.ts';
import { coreTxt } from './texts/core-txt.ts';
import { receiptErrorTxt, salePageTxt } from './texts/receipt-txt.ts';

/** Its message is meant for the cashier. */
export class Refusal extends Error {
  override name = 'Refusal';
}

/** A failure in the cashier's words: what the receipt or the register refuses has a text of its own. */
export function explain(failure: unknown): string {
  if (failure instanceof Refusal) return failure.message;
  // Its own words speak of a password that nobody has typed here.
  if (failure instanceof DravikError && failure.kind === 'auth-error') return coreTxt('relogin.first');
  const { name = '', mrc } = (failure ?? {}) as Partial<PriceDifferentFromMRC>;
  const texts = [
    receiptErrorTxt(name as Parameters<typeof receiptErrorTxt>[0], { mrc: mrc && priceInText(toKopecks(mrc)) }),
    frdriverTxt(name as Parameters<typeof frdriverTxt>[0]),
  ];
  // A name without a text comes back as it is.
  const own = texts.find((text) => text !== name);
  if (own) return own;
  const reason = wordsOf(failure);
  return reason ? salePageTxt('failure', { reason }) : unknownFailureText();
}

const aboutReceipt = new Set<AlertHandle>();

/** Shows what concerns the open receipt alone. */
export function tellOfReceipt(request: AlertRequest): AlertHandle {
  const alert = showAlert(request);
  aboutReceipt.add(alert);
  return alert;
}

/** The receipt has gone, or its page: the next customer has nothing to do with what was told about it. */
export function forgetReceiptMessages() {
  for (const alert of aboutReceipt) void alert.close();
  aboutReceipt.clear();
}

let last: { content: string; alert: ReturnType<typeof showAlert> } | undefined;

/** Tells what went wrong, and with which product, and holds nothing up. Answers the message. */
export function tellCashier(failure: unknown, productName?: string) {
  logger.error('Кассиру отказано', productName, failure);
  const content = productName ? `${productName}: ${explain(failure)}` : explain(failure);
  // The same words once more take the place of the first ones: they would only cover the page.
  if (last?.content === content) void last.alert.close();
  last = { content, alert: tellOfReceipt({ content }) };
  return last.alert;
}

let refusal: ReturnType<typeof tellCashier> | undefined;

/** Does what the cashier asks for. Why he was refused before is old by then; false when he is refused now, and told why. */
export async function tryForCashier(work: () => Promise<unknown>): Promise<boolean> {
  void refusal?.close();
  refusal = undefined;
  try {
    await work();
    return true;
  } catch (failure) {
    refusal = tellCashier(failure);
    return false;
  }
}
