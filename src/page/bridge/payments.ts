import { createPinpads } from '#payments/terminals/index.ts';
import { shellFetch } from '#shell/page/fetch.ts';

export * from '#payments/model/payment.ts';
export { closeCode } from '#screens/sale/payment/qr/state/open-code.ts';

export const pinpads = createPinpads(shellFetch);
