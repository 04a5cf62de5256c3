import { useState } from 'react';
import type { EarlyEntry } from '#payments/content/index.ts';
import { LONGEST_RUN, useQuestionShown } from '#shared/page/meant-presses.ts';
import styles from './SalePage.module.css';

/** Has the keys while the payment opens: whoever counts the customer's money already types no product's name. */
export function EarlyKeys({ entry }: { entry: EarlyEntry }) {
  useQuestionShown({ heardAtOnce: 'Enter' });
  const [shownAt] = useState(() => performance.now());
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: it stands in for the field that comes
      autoFocus
      tabIndex={-1}
      autoComplete="off"
      aria-hidden="true"
      className={styles.early}
      onChange={({ target }) => {
        entry.text = target.value;
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.ctrlKey) return;
        event.preventDefault();
        // Who presses Enter alone later is impatient with the wait, and names no sum.
        entry.isFinished ||= entry.text !== '' || (entry.isAsked && event.timeStamp - shownAt < LONGEST_RUN);
      }}
    />
  );
}
