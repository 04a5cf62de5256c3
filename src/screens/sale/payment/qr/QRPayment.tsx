import { useEffect, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Loader, Modal, Notification, Text } from '#ui-kit/index.ts';
import styles from './QRPayment.module.css';
import { QrSession } from './session.ts';
import { qrPaymentSlice } from './state/qr-payment.ts';
import { qrPaymentTxt } from './texts.ts';

const STATUS_TEXTS = {
  WAITING_FOR_QR: 'qr.waiting-for-code',
  WAITING_FOR_PAYMENT: 'qr.waiting-for-payment',
  SUCCESS: 'qr.success',
  REJECTED: 'qr.rejected',
  ERROR: 'qr.error',
} as const;

/** Has the customer pay by scanning a code. To be shown only while this payment is wanted. */
export function QRPayment({ requiredSum, onClose }: { requiredSum: number; onClose: () => void }) {
  const { status, qrData, cancelRequestId, error } = useAppSelector(qrPaymentSlice.selectors.all);
  const canvas = useRef<HTMLCanvasElement>(null);
  const session = useRef<QrSession>(undefined);

  useEffect(() => {
    // A sale that is over asks for nothing.
    if (requiredSum <= 0) return;
    const started = new QrSession(requiredSum, canvas.current!);
    session.current = started;
    return () => started.end();
  }, [requiredSum]);

  function close() {
    session.current?.close();
    onClose();
  }

  const isWaiting = status === 'WAITING_FOR_PAYMENT';
  const isOver = status === 'ERROR' || status === 'REJECTED';
  return (
    <Modal
      open
      title={qrPaymentTxt('qr.title')}
      dataTestId="qr-payment"
      onClose={close}
      options={{ width: 480, closable: true, footer: null }}
    >
      <div className={styles.payment}>
        <Text variant="header1" dataTestId="qr-payment-sum">
          {priceInText(requiredSum)}
        </Text>
        <div className={styles.code}>
          <canvas ref={canvas} data-test="qr-code" aria-hidden={!isWaiting} />
          {status === 'WAITING_FOR_QR' && <Loader />}
          {status === 'SUCCESS' && <Icon data={Icons.SuccessSign128} size={128} />}
          {isOver && <Icon data={Icons.WarningSign128} size={128} />}
        </div>
        <Text role="status" dataTestId="qr-payment-status">
          {qrPaymentTxt(isOver && !qrData && status === 'ERROR' ? 'qr.no-code-error' : STATUS_TEXTS[status])}
        </Text>
        {isWaiting && <Text variant="body-s">{error || qrPaymentTxt('qr.scan')}</Text>}
        {isOver && error && <Notification type="warning">{error}</Notification>}
        {isWaiting && (
          <Button view="secondary" fullWidth testId="qr-print" onClick={() => void session.current?.print()}>
            {qrPaymentTxt('qr.print')}
          </Button>
        )}
        {isOver && (
          <Button
            fullWidth
            testId="qr-repeat"
            loading={cancelRequestId !== undefined}
            onClick={() => void session.current?.repeat()}
          >
            {qrPaymentTxt('qr.repeat')}
          </Button>
        )}
      </div>
    </Modal>
  );
}
