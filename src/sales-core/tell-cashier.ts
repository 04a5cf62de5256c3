import { DravikError } from '#api/errors.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import { MarkAlreadyInReceiptException, type PriceDifferentFromMRC } from '#receipt/exceptions.ts';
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

/** `about`: what its button acts on, where the words don't tell. */
type ReceiptMessage = { content: string; customTitle?: string; about?: string };

/** By their words. */
const aboutReceipt = new Map<string, AlertHandle>();
const keyOf = ({ customTitle, content, about }: ReceiptMessage) => [customTitle, content, about].join('\n');

/** In milliseconds: what is told in a sentence, and asks for nothing. */
export const READING = 8000;
const isOnlyTold = ({ type, actionButton }: AlertRequest) => (type === 'info' || type === 'success') && !actionButton;

/**
 * Shows what concerns the open receipt alone. The same words once more take the place of the first ones. What is only told
 * goes by itself, unless its `duration` says otherwise.
 */
export function tellOfReceipt(request: AlertRequest & ReceiptMessage): AlertHandle {
  takeBack(request);
  const alert = showAlert({ duration: isOnlyTold(request) ? READING : undefined, ...request });
  aboutReceipt.set(keyOf(request), alert);
  return alert;
}

/** It no longer holds. */
export const takeBack = (message: ReceiptMessage) => void aboutReceipt.get(keyOf(message))?.close();

/** The receipt has gone, or its page: the next customer has nothing to do with what was told about it. */
export function forgetReceiptMessages() {
  for (const alert of aboutReceipt.values()) void alert.close();
  aboutReceipt.clear();
}

/** In milliseconds. */
export const LONGEST_READING = 30_000;

/**
 * Tells what went wrong, and with which product, and holds nothing up. Answers the message. Goods that aren't on the
 * receipt must not be forgotten: what speaks of them stays as long as it.
 */
export function tellCashier(failure: unknown, productName?: string) {
  logger.error('Кассиру отказано', productName, failure);
  const content = productName ? `${productName}: ${explain(failure)}` : explain(failure);
  // The next piece would look refused, too.
  const isThere = failure instanceof MarkAlreadyInReceiptException;
  return tellOfReceipt({ content, duration: isThere ? 5000 : productName ? undefined : LONGEST_READING });
}

/** For what doesn't go with the receipt. */
export function tellFailure(failure: unknown, consequence: string) {
  logger.error(consequence, failure);
  showAlert({ content: `${explain(failure)} ${consequence}`, duration: LONGEST_READING });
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
