import { isSameReceipt, type ReceiptKey } from '#receipt/same-receipt.ts';
import { delay } from '#shared/utils/retry.ts';
import { paymentTxt } from '../texts.ts';
import type { ReportProgress } from './contract.ts';

/** A customer was asked for money in a way that the cashier has given up, and may be paying. */
interface Withdrawal {
  /** The receipt that the customer would pay for. */
  readonly receipt: ReceiptKey | undefined;
  /** `true`: the customer can't pay in that way any more. */
  readonly end: Promise<boolean>;
}
const withdrawals = new Set<Withdrawal>();
/** Milliseconds. Of a service that is silent for longer the till asks the cashier. */
const LONGEST_WITHDRAWAL = 1000;

/** The next demand for money for the same receipt waits for the end of this one. */
export function withdrawDemand(withdrawal: Withdrawal) {
  withdrawals.add(withdrawal);
  void withdrawal.end.finally(() => withdrawals.delete(withdrawal));
}

/**
 * Whether the customer of this receipt has paid in the way that was given up: whoever has told that has told the cashier,
 * too.
 */
export async function isPaidOtherwise(
  receipt: ReceiptKey | undefined,
  report: ReportProgress = () => {},
): Promise<boolean> {
  const own = [...withdrawals].filter(
    (withdrawal) => receipt && withdrawal.receipt && isSameReceipt(withdrawal.receipt, receipt),
  );
  if (own.length === 0) return false;
  report({ text: paymentTxt('payment.withdrawing') });
  const areOver = Promise.all(own.map(({ end }) => end)).then((answers) => !answers.includes(false));
  const answer = await Promise.race([areOver, delay(LONGEST_WITHDRAWAL)]);
  for (const withdrawal of own) withdrawals.delete(withdrawal);
  return answer === false;
}
