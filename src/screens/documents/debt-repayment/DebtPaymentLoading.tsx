import { debtPaymentTxt } from '#payments/debt/index.ts';
import { Loader, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

export function DebtPaymentLoading() {
  return (
    <div role="status" className={styles.centred} data-test="debt-payment-loading">
      <Loader />
      <Text variant="header3">{debtPaymentTxt('loading')}</Text>
      <Text align="center">{debtPaymentTxt('loading-hint')}</Text>
    </div>
  );
}
