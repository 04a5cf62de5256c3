import { Badge } from '#ui-kit/index.ts';
import styles from './Orders.module.css';
import type { OrderState } from './state.ts';

export const StateBadge = ({ value: { name, color } }: { value: OrderState }) => (
  <Badge background={color} className={styles.badge}>
    <span className={styles.cut} title={name}>
      {name}
    </span>
  </Badge>
);
