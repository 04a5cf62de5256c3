/*
 * Lays a notice out as a centred row: its content, then an action button and a closing cross, both
 * present only when their handlers are given. The one type picks the tone of the row and the looks
 * of both buttons, so they change together. The component keeps no state: the cross merely calls
 * the parent, which has to take the notice away itself.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { getButtonView } from '../button/Button.tsx';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { getIconButtonVariant } from '../icon-button/IconButton.tsx';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import tone from '../styles/Tone.module.css';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './AppNotification.module.css';

export const APP_NOTIFICATION_CLOSE_BUTTON_TEST_ID = 'close-app-notification';

export type AppNotificationProps = {
  type: 'info' | 'danger' | 'warning' | 'transparent';
  children: ReactNode;
  dataTestId?: string;
  onAction?: () => void;
  /**
   * Without a label the action button isn't drawn, even if onAction is given.
   */
  actionLabel?: string;
  onClose?: () => void;
};

export function AppNotification(props: AppNotificationProps) {
  const { type, children, dataTestId, onAction, actionLabel, onClose } = props;
  return (
    <Flex centerContent gap={16} className={clsx(styles.notification, tone[type])} data-test={dataTestId}>
      {children}
      {onAction && actionLabel && (
        <Button size="small" view={getButtonView(type)} onClick={() => onAction()}>
          {actionLabel}
        </Button>
      )}
      {onClose && (
        <IconButton
          icon={Icons.Close}
          variant={getIconButtonVariant(type)}
          dataTestId={APP_NOTIFICATION_CLOSE_BUTTON_TEST_ID}
          aria-label={sharedUiTxt('close-button.label')}
          onClick={() => onClose()}
        />
      )}
    </Flex>
  );
}
