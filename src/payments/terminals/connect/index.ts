export { DEFAULT_UNITODI_IP, DEFAULT_UNITODI_PORT } from '../page/vendors.ts';
export {
  type ConnectPinpadFormData,
  connectPinpadFormSchema,
  INCORRECT_FORMAT_MESSAGE,
} from './address-form.ts';
export { PinpadStore, pinpadStore } from './store.ts';
export { pinpadTxt } from './texts.ts';
export * as ui from './ui/index.ts';
