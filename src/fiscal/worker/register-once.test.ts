/*
 * Checks what `registerOnce` concludes when the sending of a receipt fails, from the register's
 * memory before and after.
 */
import { expect, it } from 'vitest';
import { DeviceNotFound, ReceiptStateUnknownException } from '../errors.ts';
import type { MemoryState } from '../records.ts';
import { registerOnce } from './register-once.ts';

const state = (documentNumber: number): MemoryState => ({
  documentNumber,
  lastReceipt: {
    num: String(documentNumber),
    fiscalDocumentNumber: String(documentNumber),
    fiscalSign: `FS-${documentNumber}`,
    fnNumber: 'FN',
  },
  fiscalParams: {},
});

// One document more proves that the receipt stands; with two more it can't be told which is the
// receipt.
it.each([
  ['the same receipt', state(7), DeviceNotFound],
  ['one more', state(8), undefined],
  ['two more', state(9), ReceiptStateUnknownException],
  ['nothing', undefined, ReceiptStateUnknownException],
])('after a lost answer the register tells %s', async (_, after, failure) => {
  // The first answer is taken before sending, the second after the failure; an undefined one makes
  // the reading itself fail.
  const answers = [state(7), after];
  const outcome = registerOnce({
    send: () => Promise.reject(DeviceNotFound),
    memory: async () => answers.shift() ?? Promise.reject(DeviceNotFound),
    sum: '10',
  });
  if (failure) await expect(outcome).rejects.toBe(failure);
  else
    expect((await outcome).lastdoc).toEqual({ ...after!.lastReceipt, sum: '10', fiscalDateTime: expect.any(String) });
});
