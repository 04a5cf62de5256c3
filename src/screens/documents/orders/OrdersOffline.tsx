/*
 * Announces as a status that the orders shown are those the register already knows.
 */
import styles from './Orders.module.css';
import { orderTxt } from './texts.ts';

export const OrdersOffline = () => (
  <div role="status" className={styles.offline}>
    {orderTxt('orders-ui.connection-error-local-storage-selection')}
  </div>
);
