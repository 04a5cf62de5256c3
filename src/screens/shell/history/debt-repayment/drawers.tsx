/*
 * Three stateless messages about the drawer: a loader in a status region during the wait, a
 * warning for failure and a success notification.
 */
import { Loader, Notification } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';

/** What the cash drawer does. */
export const LoadingDrawer = () => (
  <div role="status">
    <Loader /> {historyTxt('drawer.loading')}
  </div>
);
export const FailedDrawer = () => <Notification type="warning">{historyTxt('drawer.failed')}</Notification>;
export const OpenedDrawer = () => <Notification type="success">{historyTxt('drawer.opened')}</Notification>;
