/*
 * Draws a gift card from plain props, holding no state and asking nothing: a mark for whether the
 * card can be used, the balance, the name, and then two lines that appear only when there is
 * something to tell. Sums come in kopecks and leave as text through `priceInText`.
 */
import { format, isValid as isDate, parseISO } from 'date-fns';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { priceInText } from '#shared/format/price.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, Icon, Text } from '#ui-kit/index.ts';
import { giftcardsTxt } from '../texts.ts';
import styles from './GiftCards.module.css';

export type GiftCardProps = Pick<GiftcardDetails, 'name' | 'status' | 'expireDate'> & {
  /** In kopecks, like the next. */
  currentBalance?: number;
  initialBalance?: number;
};

/**
 * A missing balance is shown as zero, while a missing initial balance hides its line, for that
 * needs more than 0.
 */
export function GiftCard({ name, status, expireDate, currentBalance = 0, initialBalance = 0 }: GiftCardProps) {
  // Any other status gets the cross.
  const isValid = status === 'CAN_BE_USED';
  // An absent date becomes '', which parses to an Invalid Date; `isDate` then keeps the line out,
  // as `format` would throw on it.
  const expires = parseISO(expireDate ?? '');
  return (
    <Flex direction="column" gap={8} p={16} className={styles.card}>
      <Flex alignItems="center" gap={8}>
        <Icon data={Icons.GiftCard32} size={32} aria-hidden="true" />
        <Text variant="header3" className={styles.title}>
          {giftcardsTxt('gift-card.title')}
        </Text>
        <Icon
          data={isValid ? Icons.CheckFilled24 : Icons.CrossFilled24}
          size={24}
          className={isValid ? styles.valid : styles.error}
          aria-label={giftcardsTxt(isValid ? 'gift-card.status-valid' : 'gift-card.not-valid-status')}
          testId="giftcard-status"
        />
      </Flex>
      <div>
        <Text variant="body-s">{giftcardsTxt('gift-card.amount-label')}</Text>
        <Text variant="header1">{priceInText(currentBalance)}</Text>
      </div>
      <Text className={styles.number}>{name}</Text>
      {isDate(expires) && (
        <Text variant="body-s">
          {giftcardsTxt('gift-card.expiration-date-prefix')} {format(expires, 'dd.MM.yyyy')}
        </Text>
      )}
      {initialBalance > 0 && (
        <Text variant="body-s">
          {giftcardsTxt('gift-card.initial-cost')} {priceInText(initialBalance)}
        </Text>
      )}
    </Flex>
  );
}
