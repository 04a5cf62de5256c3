/*
 * Draws a notification bar with a message and, on its other side, an optional action button and an
 * optional close button. The bar keeps no state of its own: a click on the close button just calls
 * onClose, and it is up to the parent to stop rendering the bar.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import tone from '../styles/Tone.module.css';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './TopBarNotification.module.css';

/**
 * The same id marks the close button of every bar, while dataTestId marks the bar itself.
 */
export const TOPBAR_NOTIFICATION_CLOSE_BUTTON_TEST_ID = 'close-topbar-notification';

/** Both or neither. */
export type TopBarNotificationActionProps =
  { buttonText: string; onAction: () => void } | { buttonText?: undefined; onAction?: undefined };

export type TopBarNotificationProps = Partial<TopBarNotificationActionProps> & {
  /**
   * Used in three places: "warning" picks the tone class warning, the button view outlined-warning
   * and the icon button variant warning. A new type needs all three.
   */
  type: 'info' | 'notice' | 'warning';
  children: ReactNode;
  onClose?: () => void;
  dataTestId?: string;
  className?: string;
};

export function TopBarNotification(props: TopBarNotificationProps) {
  const { type, children, buttonText, onAction, onClose, dataTestId, className } = props;
  // Partial lets either field come alone, so both are checked here. An empty buttonText also means
  // no button.
  const hasAction = buttonText && onAction;
  // The group of buttons is drawn only if it has something in it, and it does not shrink, so a
  // long message cannot squeeze it. Both callbacks are called without the click event.
  return (
    <Flex
      px={16}
      py={8}
      gap={16}
      justifyContent="space-between"
      alignItems="center"
      className={clsx(styles.bar, tone[type], className)}
      data-test={dataTestId}
    >
      {children}
      {(hasAction || onClose) && (
        <Flex gap={12} alignItems="center" shrink={0}>
          {hasAction && (
            <Button view={`outlined-${type}`} size="small" onClick={() => onAction()}>
              {buttonText}
            </Button>
          )}
          {onClose && (
            <IconButton
              icon={Icons.Close}
              variant={type}
              dataTestId={TOPBAR_NOTIFICATION_CLOSE_BUTTON_TEST_ID}
              aria-label={sharedUiTxt('close-button.label')}
              onClick={() => onClose()}
            />
          )}
        </Flex>
      )}
    </Flex>
  );
}
