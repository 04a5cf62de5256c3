export { Alert } from './Alert.tsx';
export { AlertContainer } from './AlertContainer.tsx';
export { ALERT_REMOVE_DELAY, type AlertHandle, type AlertRequest, showAlert } from './showAlert.tsx';
