/*
 * Shows a buyer's name, email and phone one under another, skipping what is empty, with the full
 * text in the title.
 */
import styles from './Orders.module.css';
import type { OrderCounterparty } from './state.ts';

export const Counterparty = ({ value: { name, email, phone } }: { value: OrderCounterparty }) => (
  <div className={styles.counterparty}>
    {[name, email, phone].filter(Boolean).map((line) => (
      <div key={line} className={styles.cut} title={line}>
        {line}
      </div>
    ))}
  </div>
);
