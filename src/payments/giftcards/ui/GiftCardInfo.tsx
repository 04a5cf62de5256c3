/*
 * Shows a card and, when `payInfoProps` is given, what paying with it would come to. The card's
 * status chooses that second part: a warning, two sums or nothing. All of it is worked out from
 * the props while rendering, and nothing is charged or stored here.
 */
import type { ComponentProps } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { Flex, Notification, Text } from '#ui-kit/index.ts';
import { giftcardsTxt } from '../texts.ts';
import { GiftCard, type GiftCardProps } from './GiftCard.tsx';
import styles from './GiftCards.module.css';

type PayInfoProps = Omit<ComponentProps<typeof Flex>, 'children'> & {
  /** What is to be paid, in kopecks like every sum here. */
  amount: number;
  currentBalance: number;
  status: string;
};

/** What the card would leave to pay, and on itself. */
export function GiftCardPayInfo({ amount, currentBalance, status, ...column }: PayInfoProps) {
  if (status === 'INVALID') {
    return (
      <Notification type="warning">{giftcardsTxt('gift-card-pay-info.invalid-certificate-notification')}</Notification>
    );
  }
  // Any other status shows no sums.
  if (status !== 'CAN_BE_USED') return null;
  // For 5000 due, a card with 3000 leaves 2000 to pay and 0 on itself; one with 8000 leaves 0 to
  // pay and 3000 on itself. `Math.max` keeps the short side from going below zero.
  return (
    <Flex direction="column" {...column}>
      <Text>
        {giftcardsTxt('gift-card-pay-info.to-pay-label')} <s className={styles.whole}>{priceInText(amount)}</s>{' '}
        {priceInText(Math.max(0, amount - currentBalance))}
      </Text>
      <Text variant="caption-s" className={styles.secondary}>
        {giftcardsTxt('gift-card-pay-info.remaining-on-certificate')}{' '}
        {priceInText(Math.max(0, currentBalance - amount))}
      </Text>
    </Flex>
  );
}

/** The card that the cashier reviews. */
export function GiftCardInfo({ cardProps, payInfoProps }: { cardProps: GiftCardProps; payInfoProps?: PayInfoProps }) {
  return (
    <Flex direction="column" gap={16}>
      <GiftCard {...cardProps} />
      {payInfoProps && <GiftCardPayInfo {...payInfoProps} />}
    </Flex>
  );
}
