import { AppPayment, MixedPayment, PaymentContent, QRPayment, SelectCard } from '#page/bridge/sale-screens.ts';

const WINDOWS = { MIXED: MixedPayment, QR: QRPayment, EPS: AppPayment, CARD: SelectCard };

export const Payment = (props: { isOpenedByEnter: boolean; onBonus: () => void }) => (
  <PaymentContent windows={WINDOWS} {...props} />
);
