/*
 * Finds the reason why a typed text can't be accepted, or `undefined` when it can: its form is
 * checked first, then the number read from it against the bounds.
 */
import { formatDecimal, parseDecimal } from '#shared/format/number.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { type NumberValidator, validateInteger, validatePositiveDecimal } from './validators.ts';

export type NumberRules = {
  min?: number;
  max?: number;
  format?: (value: number) => string;
  parse?: (text: string) => number;
  validate?: NumberValidator;
};

/** What to tell the cashier of a text that can't be taken for the number he means. */
export function whyRefused(text: string, rules: NumberRules = {}): string | undefined {
  const { min = 0, max = Number.MAX_SAFE_INTEGER, format = formatDecimal, parse = parseDecimal } = rules;
  const { validate = validatePositiveDecimal } = rules;
  // A blank text skips the check of form, but its parsed number must still lie within the bounds.
  if (text.trim() && validate(text) !== null) {
    if (validatePositiveDecimal(text) !== null) return sharedUiTxt('number-input.malformed');
    if (validateInteger(text) === null) return sharedUiTxt('number-input.code');
    // Trying the validator on "0,1" shows whether it takes fractions at all: `validateQuantity`
    // does, so "1,2345" is told of its decimals.
    return sharedUiTxt(validate('0,1') === null ? 'number-input.decimals' : 'number-input.whole');
  }
  const wished = parse(text);
  if (wished > max) return sharedUiTxt('number-input.most', { limit: format(max) });
  if (wished < min) return sharedUiTxt('number-input.least', { limit: format(min) });
}
