export { SMSConfirmation } from './SMSConfirmation.tsx';
export { ConfirmationSMSStoreContext, type RequestCode, SMSConfirmationStore, useSMSConfirmation } from './store.ts';
