/*
 * Checks typed texts against patterns and answers with null or an error text in the user's
 * language. A validator is built from a pattern and a function for its default error; those for
 * numbers are wrapped once more to drop blanks first.
 */
import { COUNTRIES } from '../domain/country.ts';
import { phoneBeginnings } from '../format/phone.ts';
import { createTxt } from '../texts/texts.ts';

export const libTxt = createTxt({
  ru: {
    'validation.email-error': 'Введите почту в виде name@example.ru',
    'validation.phone-error': 'Введите телефон с {beginnings}, только цифры',
    'validation.decimal-error': 'Введите число',
    'validation.integer-error': 'Введите целое число',
  },
  uz: {
    'validation.email-error': 'Pochtani name@example.uz koʻrinishida kiriting',
    'validation.phone-error': 'Telefonni {beginnings} bilan, faqat raqamlar bilan kiriting',
    'validation.decimal-error': 'Son kiriting',
    'validation.integer-error': 'Butun son kiriting',
  },
});

export const EMAIL_REGEXP =
  /^(?:[^<>()[\].,;:"@\s]+(?:\.[^<>()[\].,;:"@\s]+)*|".+")@(?:[^<>()[\].,;:"@\s]+\.)+[^<>()[\].,;:"@\s]{2,}$/;
/**
 * The shortest matches are "81" and "+71"; "+7" alone lacks a further digit.
 */
export const PHONE_REGEXP = /^(?:8|\+\d)\d{1,64}$/;
/**
 * Also matches "", "-" and ",", so a match is no proof of a number. `Number` doesn't read a
 * decimal comma either.
 */
export const DECIMAL_REGEXP = /^-?\d*(?:[.,]\d*)?$/;
export const POSITIVE_DECIMAL_REGEXP = /^\d*(?:[.,]\d*)?$/;
export const INTEGER_REGEXP = /^-?\d+$/;

/**
 * A function, so that the text is looked up when the error occurs, not when the module loads.
 */
export const EMAIL_ERROR = () => libTxt('validation.email-error');
export const PHONE_ERROR = (country = COUNTRIES.ru) =>
  libTxt('validation.phone-error', { beginnings: phoneBeginnings(country) });
export const DECIMAL_ERROR = () => libTxt('validation.decimal-error');
export const POSITIVE_DECIMAL_ERROR = DECIMAL_ERROR;
export const INTEGER_ERROR = () => libTxt('validation.integer-error');

/** Answers nothing for a valid text, else the error text: the given one, also when it is empty, or the default. */
type Validator = (text: string, error?: string) => string | null;

/**
 * Patterns must not carry the `g` flag: `test` would then remember its position between calls.
 */
const validator =
  (pattern: RegExp, defaultError: () => string): Validator =>
  (text, error) =>
    pattern.test(text) ? null : (error ?? defaultError());

/**
 * The caller's text keeps its blanks: "1 234,56" passes as "1234,56" but must be stripped again
 * before conversion.
 */
const withoutBlanks =
  (validate: Validator): Validator =>
  (text, error) =>
    validate(text.replace(/\s/g, ''), error);

export const validateEmail = validator(EMAIL_REGEXP, EMAIL_ERROR);
export const validatePhone = validator(PHONE_REGEXP, () => PHONE_ERROR());
export const validateDecimal = withoutBlanks(validator(DECIMAL_REGEXP, DECIMAL_ERROR));
export const validatePositiveDecimal = withoutBlanks(validator(POSITIVE_DECIMAL_REGEXP, POSITIVE_DECIMAL_ERROR));
export const validateInteger = withoutBlanks(validator(INTEGER_REGEXP, INTEGER_ERROR));
