export {
  TOPBAR_NOTIFICATION_CLOSE_BUTTON_TEST_ID,
  TopBarNotification,
  type TopBarNotificationActionProps,
  type TopBarNotificationProps,
} from './TopBarNotification.tsx';
