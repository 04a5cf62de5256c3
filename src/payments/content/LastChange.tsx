import { useUnit } from 'effector-react';
import { formatPrice } from '#shared/format/price.ts';
import { Text } from '#ui-kit/index.ts';
import { $lastPaid } from '../model/payment.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';

/** The change that is still being counted out while the next customer's goods are scanned. */
export function LastChange() {
  const last = useUnit($lastPaid);
  if (!last?.change) return null;
  return (
    <output className={styles.lastChange} data-test="last-change">
      <Text variant="body-s">{paymentTxt('thanks.last-change')}</Text>
      {formatPrice(last.change)}
    </output>
  );
}
