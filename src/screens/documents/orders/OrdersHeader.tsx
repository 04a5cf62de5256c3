import { pictures } from '#ui-kit/images/pictures.ts';
import { BurgerMenu, Text } from '#ui-kit/index.ts';
import styles from './Orders.module.css';
import { orderTxt } from './texts.ts';

type Props = { hasAlerts: boolean; onMenuClick: () => void; onRefresh: () => void };

export function OrdersHeader({ hasAlerts, onMenuClick, onRefresh }: Props) {
  const title = orderTxt('orders.screen-title');
  return (
    <header className={styles.header}>
      <BurgerMenu hasAlerts={hasAlerts} onClick={() => onMenuClick()} />
      <Text variant="header2" dataTestId="screen-title">
        {title}
      </Text>
      <button
        type="button"
        data-test="reload-button"
        aria-label={title}
        title={title}
        className={styles.reload}
        onClick={() => onRefresh()}
      >
        <img src={pictures['reload.svg']} alt="" />
      </button>
    </header>
  );
}
