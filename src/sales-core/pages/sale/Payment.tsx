import { PaymentContent } from '#payments/content/index.ts';
import { AppPayment, MixedPayment, QRPayment, SelectCard } from '#screens/sale/index.ts';

const WINDOWS = { MIXED: MixedPayment, QR: QRPayment, EPS: AppPayment, CARD: SelectCard };

export const Payment = (props: { onBonus: () => void }) => <PaymentContent windows={WINDOWS} {...props} />;
