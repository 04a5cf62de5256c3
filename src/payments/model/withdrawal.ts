import { createEvent } from 'effector';
import { delay } from '#shared/utils/retry.ts';
import { paymentTxt } from '../texts.ts';
import type { ReportProgress } from './contract.ts';

/** The customer was asked for money in a way that the cashier has given up, and may be paying. True: he can't any more. */
let withdrawal: Promise<boolean> | undefined;
const LONGEST_WITHDRAWAL = 10_000;
/** Nobody waits for it any longer, and what was asked for may still be paid. */
export const withdrawalLeft = createEvent();

/** Until this demand for money is over, no other one begins. */
export function withdrawDemand(end: Promise<boolean>) {
  const both: Promise<boolean> = Promise.all([withdrawal, end]).then((answers) => {
    if (withdrawal === both) withdrawal = undefined;
    return !answers.includes(false);
  });
  withdrawal = both;
}

/** Answers why the customer can't be asked for money yet; when nobody can tell in time, it is up to the cashier. */
export async function awaitWithdrawal(report: ReportProgress = () => {}): Promise<string | undefined> {
  if (!withdrawal) return undefined;
  const isLeft = new Promise<'left'>((resolve) => {
    report({ text: paymentTxt('payment.withdrawing'), cancel: () => resolve('left') });
  });
  const answer = await Promise.race([withdrawal, isLeft, delay(LONGEST_WITHDRAWAL)]);
  if (answer === true) return undefined;
  withdrawal = undefined;
  // An answer has told the cashier by itself.
  if (answer === false) return '';
  withdrawalLeft();
  return paymentTxt('payment.maybe-paid');
}
