/*
 * Gives the shared payment content this page's window for each of four payment kinds and passes
 * the props through.
 */
import { type EarlyEntry, PaymentContent } from '#payments/content/index.ts';
import { AppPayment, CashAndCard, QRPayment, SelectCard } from '#screens/sale/index.ts';

const WINDOWS = { MIXED: CashAndCard, QR: QRPayment, EPS: AppPayment, CARD: SelectCard };

export const Payment = (props: { onBonus: () => void; onPayRest: () => void; early?: EarlyEntry }) => (
  <PaymentContent windows={WINDOWS} {...props} />
);
