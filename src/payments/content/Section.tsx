import type { ReactNode } from 'react';
import { Flex, Text } from '#ui-kit/index.ts';
import styles from './PaymentContent.module.css';
import { PaymentTypeIcon } from './PaymentTypeIcon.tsx';
import type { PAYMENT_TYPE_ICONS } from './payment-type-icons.ts';

type Props = {
  type?: keyof typeof PAYMENT_TYPE_ICONS;
  title: string;
  /** Why this way can't pay. */
  obstacle?: string;
  /** Another one may stand beside it. */
  isShort?: boolean;
  children: ReactNode;
};

/** One way of paying. Its heading is only read out: the button says the same. */
export function Section({ type, title, obstacle, isShort, children }: Props) {
  return (
    <Flex as="section" direction="column" gap={8} className={isShort ? styles.short : undefined}>
      <Text variant="header3" className={styles.wayHeading}>
        <Flex as="span" alignItems="center" gap={8}>
          <PaymentTypeIcon paymentType={type} />
          {title}
        </Flex>
      </Text>
      {children}
      {obstacle && (
        <Text variant="caption-s" className={styles.obstacle}>
          {obstacle}
        </Text>
      )}
    </Flex>
  );
}
