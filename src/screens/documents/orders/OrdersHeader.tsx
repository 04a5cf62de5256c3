/*
 * Draws the header of the orders page with the reload button in it. The button calls onRefresh
 * without the click event, and takes the screen's title as its label because the picture has an
 * empty alt.
 */
import { pictures } from '#ui-kit/images/pictures.ts';
import { MenuPageHeader } from '#ui-kit/widgets/frames/index.ts';
import styles from './Orders.module.css';
import { orderTxt } from './texts.ts';

type Props = { hasAlerts: boolean; onMenuClick: () => void; onRefresh: () => void };

export function OrdersHeader({ hasAlerts, onMenuClick, onRefresh }: Props) {
  const title = orderTxt('orders.screen-title');
  return (
    <MenuPageHeader title={title} hasAlerts={hasAlerts} onMenuClick={onMenuClick}>
      <button
        type="button"
        data-test="reload-button"
        data-log-id="reload-button"
        aria-label={title}
        title={title}
        className={styles.reload}
        onClick={() => onRefresh()}
      >
        <img src={pictures['reload.svg']} alt="" />
      </button>
    </MenuPageHeader>
  );
}
