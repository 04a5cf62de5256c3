export { ConnectPinpadModal } from './ConnectPinpadModal.tsx';
export { PinpadSettings } from './PinpadSettings.tsx';
