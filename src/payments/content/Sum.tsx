import { priceInText } from '#shared/format/price.ts';
import styles from './PaymentContent.module.css';

/** The number that two people look at across the counter. */
export function Sum({ value, dataTestId }: { value: number; dataTestId?: string }) {
  const text = priceInText(value);
  return (
    <output className={styles.sum} data-test={dataTestId} data-long={text.length > 9 || undefined}>
      {text}
    </output>
  );
}
