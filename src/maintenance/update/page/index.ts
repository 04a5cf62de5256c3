export { BlockedVersionModal } from '../screens/BlockedVersionModal.tsx';
export { UpdateAppChecker } from '../screens/UpdateAppChecker.tsx';
export { updateAppBusClient } from './client.ts';
export { useQuickUpdate, useUpdateExisting } from './hooks.ts';
export { initUpdateAppListeners, notifyOnUpdateDownloaded, setUpdateMessageBoxSuppressed } from './listeners.ts';
export { prepareNotificationConfig } from './notification-config.ts';
export { selectors } from './state.ts';
