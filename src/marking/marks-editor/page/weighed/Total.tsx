/*
 * Shows a sum under the total label; the caller calculates and formats it, and the output element
 * marks it as a calculated result.
 */
import type { ReactNode } from 'react';
import { Text } from '#ui-kit/index.ts';
import { addAssortmentTxt } from './texts.ts';
import styles from './Weighed.module.css';

/** What the new position costs. */
export function Total({ children }: { children: ReactNode }) {
  return (
    <p className={styles.total}>
      <Text variant="body-s">{addAssortmentTxt('add-assortment.total-label')}</Text>
      <Text variant="header2" as="output" dataTestId="add-assortment-total">
        {children}
      </Text>
    </p>
  );
}
