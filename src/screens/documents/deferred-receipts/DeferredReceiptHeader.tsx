import { BurgerMenu, Text } from '#ui-kit/index.ts';
import styles from './DeferredReceipts.module.css';
import { deferredReceiptTxt } from './logic/texts.ts';

type Props = { hasAlerts: boolean; disabled: boolean; onMenuClick: () => void };

export const DeferredReceiptHeader = ({ hasAlerts, disabled, onMenuClick }: Props) => (
  <header id="deferred-receipt-header" className={styles.header}>
    <BurgerMenu hasAlerts={hasAlerts} disabled={disabled} onClick={() => onMenuClick()} />
    <Text variant="header2" align="center" dataTestId="screen-title">
      {deferredReceiptTxt('deferred-receipt-ui.screen-title')}
    </Text>
  </header>
);
