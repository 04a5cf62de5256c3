/*
 * Renders what a code is refused or warned for as an alert, in danger or warning colours, through
 * either the shared text component or plain class names.
 */
import { clsx } from 'clsx';
import { Text } from '#ui-kit/index.ts';
import styles from './MarksEditor.module.css';

type Props = { value?: string; warning?: boolean; useSharedUi?: boolean };

/** What is wrong with a code, or worth knowing of it. */
export function ErrorLabel({ value, warning = false, useSharedUi = false }: Props) {
  // Only undefined hides the label: an empty string would still put an empty alert on the page.
  if (value === undefined) return null;
  return (
    <div role="alert" className={styles.error} data-test="marks-error">
      {useSharedUi ? (
        <Text variant="body-s" color={warning ? 'var(--color-warning-text)' : 'var(--color-danger-text)'}>
          {value}
        </Text>
      ) : (
        <span
          className={clsx(warning ? 'warning-text' : 'error-text', warning ? styles.warningText : styles.errorText)}
        >
          {value}
        </span>
      )}
    </div>
  );
}
