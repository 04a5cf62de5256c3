/*
 * Runs each validator over texts it must accept and texts it must refuse, and compares the answers
 * with null or the default Russian error.
 */
import { expect, test } from 'vitest';
import {
  validateDecimal,
  validateEmail,
  validateInteger,
  validatePhone,
  validatePositiveDecimal,
} from './validators.ts';

// Number fields accept unfinished input such as "-" or ",", while an integer needs a digit. Blanks
// are ignored in numbers but make a phone invalid.
test.each([
  {
    validate: validateDecimal,
    valid: ['', '-', ',', '-0,5', '1 234,56', '12.'],
    invalid: ['1.2.3', '1e5', '+1', '12-'],
    error: 'Введите число',
  },
  { validate: validatePositiveDecimal, valid: ['0,5'], invalid: ['-1'], error: 'Введите число' },
  { validate: validateInteger, valid: ['-0', ' 42 '], invalid: ['', '-', '1.0'], error: 'Введите целое число' },
  {
    validate: validatePhone,
    valid: ['89001112233', '+79001112233', '81', `8${'1'.repeat(64)}`],
    invalid: ['8', '+7', '89001112233 ', '9001112233', `8${'1'.repeat(65)}`],
    error: expect.stringContaining('телефон'),
  },
  {
    validate: validateEmail,
    valid: ['first.last@shop.example', '"two words"@shop.example', 'ИМЯ@почта.рф'],
    invalid: ['name@shop', 'name@shop.e', 'two words@shop.example', 'a..b@shop.example', 'x a@b.example'],
    error: expect.stringContaining('почту'),
  },
])('$validate', ({ validate, valid, invalid, error }) => {
  expect(valid.map((text) => validate(text))).toEqual(valid.map(() => null));
  expect(invalid.map((text) => validate(text))).toEqual(invalid.map(() => error));
  // This text fails under all five patterns; an empty error given by the caller must not be
  // replaced by the default.
  expect(validate('нет', '')).toBe('');
});
