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
  /** Nobody waits for the end any longer, and what was asked for may still be paid. */
  onLeft(): void;
}
const withdrawals = new Set<Withdrawal>();
const LONGEST_WITHDRAWAL = 10_000;

/** Until this demand for money is over, no other one begins for the same receipt. */
export function withdrawDemand(withdrawal: Withdrawal) {
  withdrawals.add(withdrawal);
  void withdrawal.end.finally(() => withdrawals.delete(withdrawal));
}

/**
 * Answers why the customer of this receipt can't be asked for money yet; when nobody can tell in time, it is up to the
 * cashier.
 */
export async function awaitWithdrawal(
  receipt: ReceiptKey | undefined,
  report: ReportProgress = () => {},
): Promise<string | undefined> {
  const own = [...withdrawals].filter(
    (withdrawal) => receipt && withdrawal.receipt && isSameReceipt(withdrawal.receipt, receipt),
  );
  if (own.length === 0) return undefined;
  const isLeft = new Promise<'left'>((resolve) => {
    report({ text: paymentTxt('payment.withdrawing'), cancel: () => resolve('left') });
  });
  const areOver = Promise.all(own.map(({ end }) => end)).then((answers) => !answers.includes(false));
  const answer = await Promise.race([areOver, isLeft, delay(LONGEST_WITHDRAWAL)]);
  if (answer === true) return undefined;
  // Whoever has told that the old way has paid has told the cashier, too.
  if (answer === false) return '';
  for (const withdrawal of own) if (withdrawals.delete(withdrawal)) withdrawal.onLeft();
  return paymentTxt('payment.maybe-paid');
}
