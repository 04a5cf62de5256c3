export { unfinishedOf } from '#payments/model/contract.ts';
export * from '#payments/model/payment.ts';
export { pinpadProviders, pinpads } from '#payments/terminals/page/pinpads.ts';
export { closeCode } from '#screens/sale/payment/qr/state/open-code.ts';
export { isCodeShown } from '#screens/sale/payment/qr/state/qr-payment.ts';
