import { logger } from './logger.ts';

const OFFSET_BASIS = 0xcbf29ce484222325n;
const PRIME = 0x100000001b3n;

/** Tells codes and their pictures apart in the log, where neither may stand: 64-bit FNV-1a over the text's units. */
export function qrFingerprint(text: string): string {
  let hash = OFFSET_BASIS;
  for (let index = 0; index < text.length; index++) {
    hash = BigInt.asUintN(64, (hash ^ BigInt(text.charCodeAt(index))) * PRIME);
  }
  return hash.toString(16).padStart(16, '0');
}

/** Writes one step of a QR payment. Never fails: a payment must not end for its log. */
export function logQrPayment(event: string, details: () => object) {
  try {
    const message = JSON.stringify({ event, ...details() });
    logger.log({ logger: 'QR_PAYMENT', moment: Date.now(), level: 'info', message });
  } catch {
    // Whatever can't be told is left out.
  }
}
