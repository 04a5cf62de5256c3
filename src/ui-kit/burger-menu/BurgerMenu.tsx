/*
 * Dresses IconButton as the menu button, with a fixed icon and look, and marks it while there are
 * alerts.
 */
import { clsx } from 'clsx';
import { IconButton, type IconButtonProps } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import styles from './BurgerMenu.module.css';

/**
 * What the component sets itself can't be passed; the test id comes as testId.
 */
type Props = Omit<IconButtonProps, 'icon' | 'variant' | 'iconProps' | 'dataTestId'> & {
  /**
   * When false, the data attribute is left out, since React would write it as "false".
   */
  hasAlerts?: boolean;
  label?: string;
  testId?: string;
};

/** The button only names the shortcut: the screens that show it bind Ctrl+Q themselves. */
export function BurgerMenu(props: Props) {
  const { hasAlerts, label = 'Ctrl+Q', title = 'Ctrl+Q', testId = 'menu-button', className, ...attributes } = props;
  return (
    <IconButton
      {...attributes}
      icon={Icons.BurgerMenu24}
      iconProps={{ size: 24 }}
      variant="onlyIcon"
      aria-label={label}
      aria-keyshortcuts="Control+Q"
      title={title}
      dataTestId={testId}
      data-has-alerts={hasAlerts || undefined}
      className={clsx(hasAlerts && styles.alert, className)}
    />
  );
}
