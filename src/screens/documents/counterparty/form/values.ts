/*
 * Describes what the counterparty form holds, how it starts, and when it names somebody. The
 * defaults use empty strings and not undefined, so each text field has a value from the start.
 */
import { appRandomUUID } from '#shared/run/ids.ts';

export type Sex = 'MALE' | 'FEMALE';
export type CounterpartyStatusCheck = 'UNCHECKED' | 'CHECKED' | 'IGNORE';
export type RequiredFieldName = 'birthDate' | 'email' | 'discountCardNumber' | 'fio' | 'phone' | 'sex';
export type RequiredFields = readonly RequiredFieldName[];

export type CounterpartyFormValues = {
  uuid: string;
  fio: { lastName: string; firstName: string; middleName: string };
  discountCardNumber: string;
  phone: string;
  email: string;
  description: string;
  /** As typed: day.month.year. Once validated: as the service writes it. */
  birthDate: string;
  sex: Sex | '';
  statusCheck: CounterpartyStatusCheck;
};

export type CounterpartyFormState = { isConfirmEnabled: boolean; isValid: boolean };

/**
 * A function and not a constant: each call makes a new uuid, so two forms don't share one.
 */
export const getFormDefaults = (): CounterpartyFormValues => ({
  uuid: appRandomUUID(),
  fio: { lastName: '', firstName: '', middleName: '' },
  discountCardNumber: '',
  phone: '',
  email: '',
  description: '',
  birthDate: '',
  sex: '',
  statusCheck: 'UNCHECKED',
});

type Identity = Partial<Record<'phone' | 'discountCardNumber' | 'email', string | null>> & {
  fio?: Partial<CounterpartyFormValues['fio']> | null;
};

/** Something tells this customer from the others. */
export function isIdentityExists({ fio, phone, discountCardNumber, email }: Identity): boolean {
  // A null or absent fio becomes an empty object, which leaves three undefined names.
  const { firstName, lastName, middleName } = fio ?? {};
  // Spaces alone don't count, and neither do birth date, sex or description: '  ' in the phone
  // gives false, one letter in the last name gives true.
  return [firstName, lastName, middleName, phone, discountCardNumber, email].some((text) => text?.trim());
}
