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
  /** The button below says the same: whoever presses the heading means it. */
  buttonId?: string;
  children: ReactNode;
};

/** One way of paying under its heading. */
export function Section({ type, title, obstacle, isShort, buttonId, children }: Props) {
  return (
    <Flex as="section" direction="column" gap={8} className={isShort ? styles.short : undefined}>
      <Text variant="header3" className={styles.wayHeading}>
        <Flex as={buttonId ? 'label' : 'span'} htmlFor={buttonId} alignItems="center" gap={8}>
          <PaymentTypeIcon paymentType={type} />
          {title}
        </Flex>
      </Text>
      {children}
      {obstacle && <Text variant="caption-s">{obstacle}</Text>}
    </Flex>
  );
}
