import { Badge } from '#ui-kit/index.ts';
import styles from './Orders.module.css';
import type { OrderState } from './state.ts';

/** The shop chooses the colours: on a dark one only light text can be read. */
function isDark(color: string): boolean {
  const [red, green, blue] = Array.from(/^#(..)(..)(..)/.exec(color) ?? [])
    .slice(1)
    .map((part) => Number.parseInt(part, 16));
  return 0.299 * red! + 0.587 * green! + 0.114 * blue! < 115;
}

export const StateBadge = ({ value: { name, color } }: { value: OrderState }) => (
  <Badge background={color} className={styles.badge}>
    <span className={styles.cut} title={name} data-on-dark={isDark(color) || undefined}>
      {name}
    </span>
  </Badge>
);
