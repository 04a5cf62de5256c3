export { DeferredReceiptPage } from './DeferredReceiptPage.tsx';
export type { DeferredReceiptState } from './logic/state.ts';
export { deferredReceiptTxt } from './logic/texts.ts';
