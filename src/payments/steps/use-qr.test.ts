/*
 * Checks where a press of the QR button leads. A row lists the facts that are true, all others
 * being false, and the one outcome expected of them.
 */
import { expect, test } from 'vitest';
import { type QrFacts, useQR } from './use-qr.ts';

test.each<[string, (keyof QrFacts)[], string]>([
  ['the service’s code', [], 'screen QR'],
  ['prepaid', ['isPrepaid'], 'pay'],
  ['prepaid otherwise', ['isPrepaid', 'hasNonQrPrepayment'], 'disabled'],
  ['several receipts', ['hasSeveralTaxSystems', 'hasQrPrepayment'], 'disabled'],
  ['the terminal, several receipts', ['isSBP', 'hasSeveralTaxSystems', 'isPrepaid'], 'pay on the terminal'],
  ['the terminal, prepaid by QR code', ['isSBP', 'hasQrPrepayment'], 'disabled'],
  ['Uzbekistan before all else', ['isCountryUz', 'isSBP', 'isPrepaid', 'hasQrPrepayment'], 'screen EPS'],
])('%s', (_, facts, expected) => {
  let did = '';
  const has = (fact: keyof QrFacts) => facts.includes(fact);
  const { disabled, onQrButtonClick } = useQR({
    isCountryUz: has('isCountryUz'),
    isSBP: has('isSBP'),
    isPrepaid: has('isPrepaid'),
    hasQrPrepayment: has('hasQrPrepayment'),
    hasNonQrPrepayment: has('hasNonQrPrepayment'),
    hasSeveralTaxSystems: has('hasSeveralTaxSystems'),
    onScreenChange: (screen) => {
      did = `screen ${screen}`;
    },
    onPayQr: (isThroughTerminal) => {
      did = isThroughTerminal ? 'pay on the terminal' : 'pay';
    },
  });
  // Pressed even when disabled, since the handler doesn't look at the flag. That is why `disabled`
  // goes first in the comparison: with 'isPrepaid' and 'hasNonQrPrepayment' the handler still sets
  // 'pay', but the row expects 'disabled'.
  onQrButtonClick();
  expect(disabled ? 'disabled' : did).toBe(expected);
});
