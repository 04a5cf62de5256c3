/*
 * Draws a payment kind's picture from the shared table, with the mixed one when no kind is given.
 */
import { Icon } from '#ui-kit/index.ts';
import { PAYMENT_TYPE_ICONS } from './payment-type-icons.ts';

export function PaymentTypeIcon({ paymentType = 'Mixed' }: { paymentType?: keyof typeof PAYMENT_TYPE_ICONS }) {
  return <Icon data={PAYMENT_TYPE_ICONS[paymentType]} size={24} testId={paymentType} aria-hidden="true" />;
}
