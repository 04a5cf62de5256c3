import { useUnit } from 'effector-react';
import { formatPrice } from '#shared/format/price.ts';
import { Text } from '#ui-kit/index.ts';
import { $lastPaid } from '../model/payment.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';

/** The change that is still being counted out while the next customer's goods are scanned. */
export function LastChange() {
  const last = useUnit($lastPaid);
  const change = (last?.change ?? 0) + (last?.cashBack ?? 0);
  if (change === 0) return null;
  return (
    <output className={styles.lastChange} data-test="last-change">
      <Text variant="body-s">{paymentTxt('thanks.last-change')}</Text>
      {formatPrice(change)}
    </output>
  );
}
