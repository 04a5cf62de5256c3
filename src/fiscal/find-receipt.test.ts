/*
 * Runs `findReceipt` on pairs of register memories, one from before a receipt was asked for and
 * one from after, and checks the verdict on what happened in between.
 */
import { expect, it } from 'vitest';
import { findReceipt, type ReceiptTrace } from './find-receipt.ts';

/**
 * Without `num` the memory holds no receipt at all; with it, the last receipt carries the memory's
 * own document number.
 */
const trace = (documentNumber?: number, num?: number) => ({
  documentNumber,
  lastReceipt: num === undefined ? undefined : receipt(documentNumber ?? 0, num),
});
/**
 * The fiscal sign follows from `num` alone, so 7/3 and 9/3 share one sign, which is why that pair
 * is "unclear" and not "printed".
 */
const receipt = (documentNumber: number, num: number) => ({
  num: String(num),
  fiscalDocumentNumber: String(documentNumber),
  fiscalSign: `FS-${num}`,
  fnNumber: 'FN',
});
/**
 * `fiscalParams` wins over the receipt's own "FN", so one wrapped side is enough to make the
 * storages differ.
 */
const onStorage = (fnNumber: string, memory: ReceiptTrace) => ({ ...memory, fiscalParams: { fnNumber } });

it.each([
  ['the same receipt', trace(7, 3), trace(7, 3), 'absent'],
  ['the next one', trace(7, 3), trace(8, 4), 'printed'],
  ['the first one of a new shift', trace(7, 3), trace(8, 1), 'printed'],
  ['the next one, under a number that never changes', trace(7, 3), trace(7, 4), 'printed'],
  ['one more, after another document', trace(7, 3), trace(9, 4), 'unclear'],
  ['two more', trace(7, 3), trace(9, 5), 'unclear'],
  ['the same receipt under another number', trace(7, 3), trace(9, 3), 'unclear'],
  ['the first receipt ever', trace(1), trace(2, 1), 'printed'],
  ['still none', trace(1), trace(1), 'absent'],
  ['none any more', trace(7, 3), trace(7), 'unclear'],
  ['the next one, of another storage', trace(7, 3), onStorage('B', trace(8, 4)), 'unclear'],
  ['no receipt, of another storage', onStorage('A', trace(1)), onStorage('B', trace(1)), 'unclear'],
  ['no number', trace(7, 3), trace(undefined, 3), 'unclear'],
  ['no number before', trace(), trace(8, 4), 'unclear'],
  ['what an older release had kept: no newer document', { documentNumber: 7 }, trace(7, 3), 'absent'],
] as const)('a register that tells %s', (_, before, after, found) => {
  expect(findReceipt(before, after)).toBe(found);
});
