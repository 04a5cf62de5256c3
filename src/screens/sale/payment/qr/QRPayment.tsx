/*
 * Shows the payment dialog and derives what it offers from the shared payment state, while a
 * QrSession held in a ref does the requesting, polling and drawing. The effect ties one session to
 * one sum; buttons call the session, whose store updates come back through the selector and render
 * the next view. A code whose outcome stays unknown turns the dialog into a question to the
 * cashier, who then answers paid or unpaid.
 */
import { useEffect, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useDebouncedValue } from '#shared/page/hooks/use-debounced-value.ts';
import { readAnew } from '#shared/page/meant-presses.ts';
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
  ERROR: 'qr.no-code-error',
} as const;

/** Milliseconds. A service that lets a poll wait for longer may not tell before the customer leaves. */
const SILENCE = 5000;

/** Has the customer pay by scanning a code. To be shown only while this payment is wanted. */
export function QRPayment({ requiredSum, onClose }: { requiredSum: number; onClose: () => void }) {
  const { status, qrData, statusRequestId, error } = useAppSelector(qrPaymentSlice.selectors.all);
  // Catches up with the id only after it has stayed the same for SILENCE, so equality below marks
  // a slow poll.
  const longPoll = useDebouncedValue(statusRequestId, SILENCE);
  const canvas = useRef<HTMLCanvasElement>(null);
  const session = useRef<QrSession>(undefined);

  // A changed sum ends the old session before a new one starts. Unmounting ends it too, and after
  // close() that second end() returns at once.
  useEffect(() => {
    // A sale that is over asks for nothing.
    if (requiredSum <= 0) return;
    // The canvas is rendered in every status, so the ref is already set when the effect runs.
    const started = new QrSession(requiredSum, canvas.current!);
    session.current = started;
    return () => started.end();
  }, [requiredSum]);

  function close() {
    // No session exists when the sum is zero or less, yet the dialog must still close.
    session.current?.close();
    onClose();
  }

  const isWaiting = status === 'WAITING_FOR_PAYMENT';
  const isOver = status === 'ERROR' || status === 'REJECTED';
  // If a poll's id is unchanged after 5000 ms, both values match and the poll counts as silent; a
  // new id at 2000 ms makes them differ again. Without the undefined check, having no poll at all
  // would look like silence. An ERROR counts at once, but leads to the question only if a code
  // exists; otherwise a repeat is offered.
  const isSilent = status === 'ERROR' || (isWaiting && longPoll !== undefined && longPoll === statusRequestId);
  /** Only the customer's telephone can tell. */
  const isAsked = isSilent && qrData !== undefined;
  useEffect(() => {
    if (isAsked) readAnew();
  }, [isAsked]);

  return (
    <Modal open title={qrPaymentTxt('qr.title')} dataTestId="qr-payment" onClose={close} options={{ footer: null }}>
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
          {qrPaymentTxt(isAsked ? 'qr.silent' : STATUS_TEXTS[status])}
        </Text>
        {(isWaiting || isAsked) && (
          <Text variant="body-s">{isAsked ? qrPaymentTxt('qr.look') : error || qrPaymentTxt('qr.scan')}</Text>
        )}
        {isOver && !isAsked && error && <Notification type="warning">{error}</Notification>}
        {isWaiting && !isAsked && (
          <Button
            view="secondary"
            size="medium"
            fullWidth
            testId="qr-print"
            onClick={() => void session.current?.print()}
          >
            {qrPaymentTxt('qr.print')}
          </Button>
        )}
        {isOver && !isAsked && (
          <Button size="medium" fullWidth testId="qr-repeat" onClick={() => session.current?.repeat()}>
            {qrPaymentTxt('qr.repeat')}
          </Button>
        )}
        {isAsked && (
          <Button
            view="secondary"
            size="medium"
            fullWidth
            testId="qr-seen-unpaid"
            onClick={() => {
              // Must come before close(), which can reset the state from which seeUnpaid() reads
              // the operation id.
              session.current!.seeUnpaid();
              close();
            }}
          >
            {qrPaymentTxt('qr.unpaid')}
          </Button>
        )}
        {isAsked && (
          <Button
            view="secondary"
            size="medium"
            fullWidth
            testId="qr-seen-paid"
            onClick={() => runInBackground(session.current!.seePaid(), 'Чек не ждёт оплаты по QR-коду')}
          >
            {qrPaymentTxt('qr.paid')}
          </Button>
        )}
      </div>
    </Modal>
  );
}
