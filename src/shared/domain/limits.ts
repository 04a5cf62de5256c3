/** What a receipt may hold. */
export const CONSTANTS = {
  maxPositionsCount: 1000,
  maxOfflineModeMarks: 10,
  /** VAT rates in percent that a fiscal register accepts; `null` is a position without VAT. */
  validVatForFR: [0, 10, 18, 20, null],
  maxQuantity: 99999.999,
} as const;

/** The same for a quantity that must be whole. */
export const MaxQuantity = 99999;
