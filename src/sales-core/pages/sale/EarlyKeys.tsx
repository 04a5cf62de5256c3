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
        // As in the payment, a digit belongs to the cash wherever Tab has led.
        entry.steps = 0;
      }}
      // Something else has been asked for meanwhile.
      onBlur={() => {
        entry.enteredAt = undefined;
      }}
      onKeyDown={(event) => {
        const { key, ctrlKey, shiftKey, timeStamp, currentTarget } = event;
        if (key !== 'Enter' && entry.enteredAt !== undefined) {
          // Whoever goes on after it has changed his mind, or scans.
          Object.assign(entry, { text: '', steps: 0, enteredAt: undefined });
          currentTarget.value = '';
        }
        if ((key !== 'Enter' && key !== 'Tab') || ctrlKey) return;
        event.preventDefault();
        if (entry.enteredAt !== undefined) return;
        if (key === 'Tab') {
          entry.steps += shiftKey ? -1 : 1;
          return;
        }
        // Who presses Enter alone later is impatient with the wait, and names no sum.
        const isAlone = entry.text === '' && entry.steps === 0;
        if (!isAlone || (entry.isAsked && timeStamp - shownAt < LONGEST_RUN)) entry.enteredAt = timeStamp;
      }}
    />
  );
}
