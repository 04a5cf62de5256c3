/*
 * Checks that fingerprints match fixed values, and that a QR payment step is either logged as one
 * JSON message or dropped without an error.
 */
import { expect, test } from 'vitest';
import { addLogOutput, type WrittenRecord } from './logger.ts';
import { logQrPayment, qrFingerprint } from './qr-payment.ts';

test('codes are known by their fingerprints alone', () => {
  // Published values for the first two; the third is its own unit, not two bytes.
  expect(['', 'a', 'Я'].map(qrFingerprint)).toEqual(['cbf29ce484222325', 'af63dc4c8601ec8c', 'af67a24c860855fe']);
});

test('a step that fails to tell of itself is left out', () => {
  const written: WrittenRecord[] = [];
  const stop = addLogOutput((record) => written.push(record));
  // JSON.stringify leaves out the undefined paymentId.
  logQrPayment('Код показан', () => ({ amount: 5, paymentId: undefined }));
  // The details are built inside logQrPayment, so this exception is caught there and no record is
  // written.
  logQrPayment('Код показан', () => JSON.parse('{'));
  stop();
  expect(written).toMatchObject([
    { logger: 'QR_PAYMENT', level: 'info', message: '{"event":"Код показан","amount":5}', moment: expect.any(Number) },
  ]);
});
