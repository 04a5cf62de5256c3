export { useDeferredReceiptPage } from './use-deferred-receipt-page.ts';
