import { priceInText } from '#shared/format/price.ts';
import { Notification, Text } from '#ui-kit/index.ts';
import { giftcardsTxt } from '../texts.ts';
import styles from './GiftCards.module.css';

/** What the applied card pays, in kopecks. */
export const GiftCardNotification = ({ amount }: { amount: number }) => (
  <Notification type="success" dataTestId="giftcard-applied">
    {giftcardsTxt('gift-card-notification.applied-amount', { formattedPrice: priceInText(amount) })}
  </Notification>
);

/** What was to be paid, and what is left of it. */
export const GiftCardDebtInfo = (props: { requiredSum: number; giftCardAmount: number }) => (
  <Text variant="body-s">
    {giftcardsTxt('gift-card-debt-info.to-pay')} <s className={styles.whole}>{priceInText(props.requiredSum)}</s>{' '}
    {priceInText(Math.max(0, props.requiredSum - props.giftCardAmount))}
  </Text>
);
