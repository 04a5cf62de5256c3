/** Numeric codes of currencies (ISO 4217). */
export const currency = {
  RUB: { code: 643 },
  USD: { code: 840 },
  EUR: { code: 978 },
} as const;
