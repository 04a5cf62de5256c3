import type { FiscalReference } from '#fiscal/records.ts';

const KEYS = ['num', 'fiscalDocumentNumber', 'fiscalSign', 'fiscalDateTime', 'fnNumber', 'sum'] as const;

/** Takes up the fiscal data of a stored sale; a copy without one of them would lead the buyer astray. */
export function readFiscalReference(stored: Partial<FiscalReference>): FiscalReference {
  const missing = KEYS.filter((key) => stored[key] === undefined);
  if (missing.length > 0) throw new Error(`missing keys in dictionary: ${missing.join(', ')}`);
  return Object.fromEntries(KEYS.map((key) => [key, stored[key]])) as unknown as FiscalReference;
}
