/*
 * Draws a screen's header, with the menu button before the title; the wrapped click handler keeps
 * the click's event from reaching `onMenuClick`.
 */
import { BurgerMenu, Text } from '#ui-kit/index.ts';
import styles from './ShiftPage.module.css';

type Props = { title: string; hasAlerts: boolean; disabled: boolean; onMenuClick: () => void };

export const ShiftHeader = ({ title, hasAlerts, disabled, onMenuClick }: Props) => (
  <header className={styles.header}>
    <BurgerMenu hasAlerts={hasAlerts} disabled={disabled} onClick={() => onMenuClick()} />
    <Text variant="header2" dataTestId="screen-title">
      {title}
    </Text>
  </header>
);
