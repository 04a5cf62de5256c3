import { debtPaymentTxt } from '#payments/debt/index.ts';
import { debtProgress } from '#payments/debt/progress.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Loader, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

export function DebtPaymentLoading() {
  const progress = useSelector(debtProgress, ({ text }) => text);
  return (
    <div role="status" className={styles.centred} data-test="debt-payment-loading">
      <Loader />
      <Text variant="header3">{debtPaymentTxt('loading')}</Text>
      {progress && <Text align="center">{progress}</Text>}
    </div>
  );
}
