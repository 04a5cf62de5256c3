export type NumberValidator = (text: string) => 'invalid-number-format' | null;

const matches =
  (pattern: RegExp): NumberValidator =>
  (text) =>
    pattern.test(text.replace(/\s/g, '')) ? null : 'invalid-number-format';

/** What may stand in a number field while it is being typed: "", "-" and "12," too. */
export const validateDecimal = matches(/^-?\d*([.,]\d*)?$/);
export const validatePositiveDecimal = matches(/^\d*([.,]\d*)?$/);
/** To the gram: more digits are those of a code that a slow scanner has typed behind a weight. */
export const validateQuantity = matches(/^\d*([.,]\d{0,3})?$/);
export const validateInteger = matches(/^-?\d+$/);
/** What a customer gives: no whole sum begins with zeros, as the codes of products do. */
export const validateCash = matches(/^(?!0+[1-9]\d*$)\d*([.,]\d*)?$/);
