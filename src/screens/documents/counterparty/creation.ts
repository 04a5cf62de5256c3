/*
 * Translates between the creation form and its surroundings: the store's settings become a list of
 * required fields, and the form's values become the positional parameters of a save. Both creation
 * paths, from the search and from the separate dialog, use the same settings table and parameter
 * order.
 */
import type { RemoteSettings } from '#shared/domain/context.ts';
import type { CounterpartyFormValues, RequiredFieldName, RequiredFields } from './form/index.ts';

type UiSettings = NonNullable<RemoteSettings['uiControl']>;

/** The store's switches and the fields that they make required. */
export const FIELDS_MAPPINGS = [
  ['requiredBirthdate', 'birthDate'],
  ['requiredEmail', 'email'],
  ['requiredDiscountCardNumber', 'discountCardNumber'],
  ['requiredFio', 'fio'],
  ['requiredPhone', 'phone'],
  ['requiredSex', 'sex'],
] as const satisfies readonly (readonly [keyof UiSettings, RequiredFieldName])[];

/**
 * With requiredPhone and requiredSex on, the result is phone and sex, in the table's order.
 * Missing settings require nothing.
 */
export const mapRequiredFields = (uiSettings: UiSettings | undefined): RequiredFields =>
  FIELDS_MAPPINGS.filter(([name]) => uiSettings?.[name]).map(([, field]) => field);

/**
 * The labels don't protect the order: these are twelve strings, and two swapped ones would still
 * compile.
 */
export type CounterpartyParams = [
  uuid: string,
  name: string,
  phone: string,
  email: string,
  discountCardNumber: string,
  description: string,
  birthDate: string,
  sex: string,
  lastName: string,
  firstName: string,
  middleName: string,
  statusCheck: string,
];

/** A rejection means that the counterparty was not saved. */
export type CreateCounterpartyCallback = (...params: CounterpartyParams) => Promise<unknown>;

export function formValuesToParams(values: CounterpartyFormValues): CounterpartyParams {
  const { uuid, fio, phone, email, discountCardNumber, description, birthDate, sex, statusCheck } = values;
  const { lastName, firstName, middleName } = fio;
  // Empty parts leave no double spaces: a last and a middle name alone are joined by one.
  const name = [lastName, firstName, middleName].filter(Boolean).join(' ');
  return [
    ...([uuid, name, phone, email, discountCardNumber, description, birthDate, sex] as const),
    ...([lastName, firstName, middleName, statusCheck] as const),
  ];
}
