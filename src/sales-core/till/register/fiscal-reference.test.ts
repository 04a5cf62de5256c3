/*
 * Checks that stored fiscal data with gaps is refused, naming the absent keys in the order of
 * KEYS, and that whole data comes back equal.
 */
import { expect, it } from 'vitest';
import { readFiscalReference } from './fiscal-reference.ts';

it('names all that is missing, in its order', () => {
  const stored = { sum: '1.00', fiscalSign: '3', fiscalDocumentNumber: '2', fiscalDateTime: '2026-12-31 12:00:00' };
  expect(() => readFiscalReference(stored)).toThrow('missing keys in dictionary: num, fnNumber');
  const whole = { ...stored, fnNumber: '9', num: '1' };
  expect(readFiscalReference(whole)).toEqual(whole);
});
