import { DravikError } from '#api/errors.ts';
import * as payments from '#payments/model/payment.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { closeCode } from '#screens/sale/payment/qr/state/open-code.ts';
import type { Life } from './outside.ts';

/** The service's client of the program that runs now. */
export const client: { post?: Life['post'] } = {};

// What the sales core takes of the page when its modules load.
Object.assign(globalThis, {
  payments,
  qrCodes: { closeCode, warnOfOpenCode() {} },
  sales: { Cash, baseQuantity, readReceipt, writeReceipt },
  api: { DravikError },
  HttpClient: { fetch: (request: Parameters<Life['post']>[0]) => client.post?.(request) },
});
