/*
 * Draws the customer's whole screen from the shared state that the register's messages fill. A
 * payment step takes precedence over the receipt, and the receipt over the welcome. Nothing here
 * changes that state; each new message simply renders the screen again.
 */
import type { CSSProperties, ReactNode } from 'react';
import { formatQuantity } from '#shared/format/number.ts';
import { formatDiscount, priceInText } from '#shared/format/price.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { QrCode } from '#ui-kit/widgets/small/QrCode.tsx';
import { SdText } from '#ui-kit/widgets/small/SdText.ts';
import type { DisplayPosition, DisplayReceipt } from '../bus.ts';
import styles from './CustomerScreen.module.css';
import { shown } from './shown.ts';
import { customerTxt } from './texts.ts';

/** More never fit, and the newest stand first. */
const ROWS = 8;

/**
 * The newest row gets a larger text variant, so the product just added stands out.
 */
function Row({ position, isNewest }: { position: DisplayPosition; isNewest: boolean }) {
  const { name, packName, quantity, price, amount, discount } = position;
  const variant = isNewest ? 'bigPrice' : 'bigDescription';
  return (
    <li className={styles.row}>
      <SdText variant={variant} className={styles.name}>
        {name} {packName}
      </SdText>
      <SdText variant={variant}>{priceInText(amount)}</SdText>
      <SdText variant="title" className={styles.count}>
        {formatQuantity(quantity)} × {priceInText(price)}
        {discount && <b>-{formatDiscount(discount)}</b>}
      </SdText>
    </li>
  );
}

function Sum({ amount }: { amount: number }) {
  const text = priceInText(amount);
  // The length of the formatted sum goes to the styles as a CSS variable, because CSS can't count
  // characters itself.
  return (
    <div className={styles.sum}>
      <SdText variant="bigDescription">{customerTxt('receipt.total')}</SdText>
      <output data-test="customer-total" style={{ '--length': text.length } as CSSProperties}>
        {text}
      </output>
    </div>
  );
}

function ReceiptView({ receipt: { positions, amount } }: { receipt: DisplayReceipt }) {
  // The discount on the whole receipt isn't sent separately; it is what the rows add up to beyond
  // the total. Rows of 3530 and 3100 with a total of 6000 give 630. A difference below one kopeck
  // is not shown.
  const discount = positions.reduce((sum, position) => sum + position.amount, 0) - amount;
  return (
    <div className={styles.receipt}>
      <ul className={styles.rows}>
        {positions.slice(0, ROWS).map((position, index) => (
          <Row key={position.id} position={position} isNewest={index === 0} />
        ))}
      </ul>
      <footer className={styles.total}>
        <SdText variant="title" className={styles.count}>
          {customerTxt('receipt.positions', { count: positions.length })}
          {discount >= 1 && (
            <b>
              {customerTxt('receipt.discount')} -{priceInText(discount)}
            </b>
          )}
        </SdText>
        <Sum amount={amount} />
      </footer>
    </div>
  );
}

const Message = ({ title, children }: { title: string; children?: ReactNode }) => (
  <div className={styles.message}>
    <h1>{title}</h1>
    <SdText variant="bigDescription">{children}</SdText>
  </div>
);

export function CustomerScreen() {
  const { receipt, step, isQrPayEnabled } = useSelector(shown, (state) => state);
  if (step === 'success') return <Message title={customerTxt('result.success')} />;
  if (step === 'error')
    return <Message title={customerTxt('result.error')}>{customerTxt('result.ask-cashier')}</Message>;
  // Both results have returned by now, so the step left is the object that carries a picture of
  // the code. The sum stands beside it only if a receipt has come.
  if (step) {
    return (
      <div className={styles.code}>
        <QrCode qrCodeSrc={step.qrCodeSrc} />
        {receipt && <Sum amount={receipt.amount} />}
      </div>
    );
  }
  // A receipt without positions counts as none, so the customer is welcomed instead of seeing an
  // empty list.
  if (receipt?.positions.length) return <ReceiptView receipt={receipt} />;
  return <Message title={customerTxt('start.welcome')}>{isQrPayEnabled && customerTxt('start.qr-pay')}</Message>;
}
