/*
 * Shows that a repayment is under way, with the words that the debtProgress store holds at the
 * moment. The cancel button is there only while the store offers a cancel function, so whoever
 * reports the progress decides when stopping is possible.
 */
import { debtPaymentTxt } from '#payments/debt/index.ts';
import { debtProgress } from '#payments/debt/progress.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Loader, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

export function DebtPaymentLoading() {
  const { text, cancel, cancelText } = useSelector(debtProgress, (progress) => progress);
  return (
    <div role="status" className={styles.centred} data-test="debt-payment-loading">
      <Loader />
      <Text variant="header3">{debtPaymentTxt('loading')}</Text>
      {text && <Text align="center">{text}</Text>}
      {cancel && (
        <Button view="secondary" size="medium" onClick={cancel}>
          {cancelText}
        </Button>
      )}
    </div>
  );
}
