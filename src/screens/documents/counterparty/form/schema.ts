/*
 * Builds the validation of a new customer for a given list of required fields and brings the typed
 * text into the form that is saved. Transforms run before the checks, so the latter see trimmed
 * text, a phone without spaces and a date in the service's format. After the single fields, rules
 * over the whole name and the whole customer ask for at least something to be filled in.
 */
import { mixed, object, string } from 'yup';
import { entitiesTxt } from '#shared/texts/entities-txt.ts';
import { backendDateFormat, parseTypedDay } from '#shared/utils/dates.ts';
import { isIdentityExists, type RequiredFieldName, type RequiredFields } from './values.ts';

export const MAX_TEXT_FIELD_LENGTH = 255;

/** Stands for a birth date that is no date. */
export const INVALID_DATE_MARK = Symbol('invalid date');

/**
 * A phone of nothing but spaces becomes empty and so fails where it is required.
 */
export const transformPhone = (text: string) => text.replace(/\s/g, '');

/**
 * 15.03.1990 becomes 1990-03-15 00:00:00. Empty stays empty, and an unreadable date becomes the
 * mark, so that the checks can tell a missing date from a wrong one.
 */
export function transformDate(text: string): string | typeof INVALID_DATE_MARK {
  if (!text) return '';
  const day = parseTypedDay(text);
  return day ? backendDateFormat(day) : INVALID_DATE_MARK;
}

export const conditionalRequiredString = (field: RequiredFieldName, requiredFields: RequiredFields) =>
  requiredFields.includes(field) ? string().required() : string();

/**
 * Needs five digits and no two signs in a row: +7(912)-345 fails for its bracket and hyphen. An
 * empty phone passes, as requiring one is a separate rule.
 */
const isPhone = (phone = '') => !phone || (phone.replace(/\D/g, '').length >= 5 && !/[-+()]{2}/.test(phone));

/** The service's form of a date, of a day before now. */
const isBefore = (date: string) => new Date(date.replace(' ', 'T')).getTime() < Date.now();

const part = () => string().trim().max(MAX_TEXT_FIELD_LENGTH);

/** A missing value runs through the transforms as an empty one does. */
export const getCounterpartySchema = (required: RequiredFields = []) =>
  object({
    uuid: string(),
    phone: conditionalRequiredString('phone', required)
      .transform((text?: string | null) => transformPhone(text ?? ''))
      .test('phone', entitiesTxt('counterparty-schema.phone-format-error'), isPhone),
    email: conditionalRequiredString('email', required)
      .email()
      .test('dot', 'to have at least one dot', (email) => !email || email.includes('.'))
      .max(MAX_TEXT_FIELD_LENGTH),
    discountCardNumber: conditionalRequiredString('discountCardNumber', required).trim(),
    description: string().trim(),
    birthDate: mixed<string | typeof INVALID_DATE_MARK>()
      .transform((_, text?: string | null) => transformDate(text ?? ''))
      .default('')
      .test('required', 'is required', (date) => Boolean(date) || !required.includes('birthDate'))
      .test('date', 'is valid date', (date) => !date || (date !== INVALID_DATE_MARK && isBefore(date as string))),
    sex: conditionalRequiredString('sex', required).default('').oneOf(['', 'MALE', 'FEMALE']),
    fio: object({ lastName: part(), firstName: part(), middleName: part() }).test(
      'fio',
      'fio is required',
      (fio) => !required.includes('fio') || Object.values(fio).some(Boolean),
    ),
    statusCheck: string().default('IGNORE').oneOf(['UNCHECKED', 'CHECKED', 'IGNORE']),
  }).test('identityRequired', entitiesTxt('counterparty-schema.identity-required-error'), isIdentityExists);
