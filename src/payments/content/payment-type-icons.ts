import { Icons } from '#ui-kit/icons/Icons.tsx';

/** The picture of each payment kind. */
export const PAYMENT_TYPE_ICONS = {
  NonCash: Icons.Card24,
  Cash: Icons.CashPayment24,
  Qr: Icons.QrPayment24,
  Mixed: Icons.MixedPayment24,
  Advance: Icons.Advance24,
  GiftCard: Icons.GiftCard24,
  Debt: Icons.DebtPayment24,
};
