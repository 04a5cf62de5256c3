import { useUnit } from 'effector-react';
import { priceInText } from '#shared/format/price.ts';
import { Text } from '#ui-kit/index.ts';
import { cashToGive, type PaidReceipt } from '../model/contract.ts';
import { $lastPaid } from '../model/payment.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';
import { describeWays } from './paid-ways.ts';

/** What the last customer still gets; else how the money has moved. */
function summarize(paid: PaidReceipt): [string, number] {
  const { isDemand, isDebt, owedAt, sum, ways = {} } = paid;
  const toGive = cashToGive(paid);
  if (toGive > 0) return [paymentTxt('last.change'), toGive];
  if (isDebt) return [paymentTxt('last.owed'), sum];
  if (isDemand) return [paymentTxt('last.paid', { ways: describeWays(ways) }), sum];
  if (ways.cash) return [paymentTxt('last.pay-out'), ways.cash];
  if (owedAt) return [paymentTxt(`thanks.owed-at-${owedAt}`), sum];
  return [paymentTxt('last.returned', { ways: describeWays(ways) }), sum];
}

/** How the last payment has ended, while the next customer's goods are scanned: they may have come before its end. */
export function LastPaid() {
  const last = useUnit($lastPaid);
  if (!last) return null;
  const [text, sum] = summarize(last);
  return (
    <output className={styles.lastPaid} data-test="last-paid">
      <Text variant="body-s">{text}</Text>
      {priceInText(sum)}
    </output>
  );
}
