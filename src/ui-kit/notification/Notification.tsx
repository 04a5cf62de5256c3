/*
 * Shows a coloured message with an optional icon in front of its content. The type picks both the
 * tone class and the icon.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import type { Drawing } from '../icons/drawing.tsx';
import { Icons } from '../icons/Icons.tsx';
import tone from '../styles/Tone.module.css';
import styles from './Notification.module.css';

export type NotificationType = 'success' | 'info' | 'notice' | 'warning' | 'danger';

/**
 * The Record type makes a new notification type fail to compile until it has an icon. Only success
 * has its own drawing; the others differ by tone.
 */
const NOTIFICATION_ICONS: Record<NotificationType, Drawing> = {
  success: Icons.Check,
  info: Icons.InfoSign,
  notice: Icons.InfoSign,
  warning: Icons.InfoSign,
  danger: Icons.InfoSign,
};

type Props = {
  type?: NotificationType;
  showIcon?: boolean;
  className?: string;
  dataTestId?: string;
  children: ReactNode;
};

/**
 * The alert role lets screen readers announce the message when it appears.
 */
export function Notification({ type = 'info', showIcon = true, className, dataTestId, children }: Props) {
  return (
    <Flex
      role="alert"
      alignItems="center"
      gap={8}
      className={clsx(styles.notification, tone[type], className)}
      data-test={dataTestId}
    >
      {showIcon && <Icon data={NOTIFICATION_ICONS[type]} testId="notification-icon" className={styles.icon} />}
      {children}
    </Flex>
  );
}
