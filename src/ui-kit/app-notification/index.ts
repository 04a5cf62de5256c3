export {
  APP_NOTIFICATION_CLOSE_BUTTON_TEST_ID,
  AppNotification,
  type AppNotificationProps,
} from './AppNotification.tsx';
