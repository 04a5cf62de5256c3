/*
 * Draws the form rows for a new customer in the order of ROWS and holds none of the typed text
 * itself. For each path the caller's bind hands over the value, the mark and the handlers, and
 * what is typed goes back through them as plain text. A scanned card takes the same way as typing:
 * it ends in the onChange of the discount card field.
 */
import { type ReactNode, useEffect } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveCards } from '#shared/page/scanner.ts';
import { entitiesTxt } from '#shared/texts/entities-txt.ts';
import { DateInput, FormInput, Input, PhoneInput } from '../../legacy/inputs/index.ts';
import { Segment } from '../../segment/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import styles from './CreateCounterparty.module.css';
import type { RequiredField } from './store.ts';

/**
 * The first of each pair is the path given to bind and the source of FieldPath, so the literal
 * types must be kept by "as const"; the second is the text key of the label.
 */
const ROWS = [
  ['fio.lastName', 'create-counterparty.last-name'],
  ['fio.firstName', 'create-counterparty.first-name'],
  ['fio.middleName', 'create-counterparty.middle-name'],
  ['phone', 'create-counterparty.phone-field-label'],
  ['discountCardNumber', 'create-counterparty.discount-card-number-label'],
  ['email', 'create-counterparty.email-field-label'],
  ['birthDate', 'create-counterparty.birth-date-field-label'],
  ['sex', 'create-counterparty.sex-field-label'],
  ['description', 'create-counterparty.description-label'],
] as const;

export type FieldPath = (typeof ROWS)[number][0];

/** The choices of the sex field, in the order of the screen. */
export const SEX_OPTIONS = [
  { name: 'MALE', value: entitiesTxt('counterparty-form.sex-option-male') },
  { name: 'FEMALE', value: entitiesTxt('counterparty-form.female-option-label') },
] as const;

/** `error`: true marks the field, a text also says why. */
export type BoundField = {
  value: string;
  error?: ReactNode;
  onChange: (text: string) => void;
  onBlur?: () => void;
};

/**
 * The name is required as a whole, under "fio", and only the row of the last name shows it: with
 * ['fio'] the last name gets the star, while the first and middle name don't.
 */
const isRequired = (path: FieldPath, required: readonly RequiredField[]) =>
  // Any part of the name is enough.
  required.includes((path === 'fio.lastName' ? 'fio' : path) as RequiredField);

type Props = { bind: (path: FieldPath) => BoundField; required: readonly RequiredField[] };

/** What can be known of a customer; a scan is his discount card. */
export function CounterpartyFields({ bind, required }: Props) {
  // The bound field is a new object on each render. The scanner's subscription reads it through
  // the ref at the moment of a scan, so it needn't be renewed whenever the form changes.
  const card = useLatest(bind('discountCardNumber'));
  useEffect(() => receiveCards((code) => card.current.onChange(code)), [card]);

  const rows = ROWS.map(([path, label]) => {
    const { value, error, onChange, onBlur } = bind(path);
    const id = `counterparty-${path.replace('.', '-')}`;
    // Shared by the text, phone and date inputs; the sex segment gets none of it. Undefined
    // instead of false leaves the aria attributes out altogether.
    const input = {
      id,
      name: path,
      'data-test': id,
      autoComplete: 'off',
      autoFocus: path === 'fio.lastName',
      'aria-required': isRequired(path, required) || undefined,
      'aria-invalid': Boolean(error) || undefined,
      state: error ? ('error' as const) : ('default' as const),
      onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
      onBlur,
    };
    return (
      <FormInput
        key={path}
        id={id}
        variant="horizontal"
        colorLabel="inherit"
        label={isRequired(path, required) ? `${uikitTxt(label)} *` : uikitTxt(label)}
        info={typeof error === 'string' && <span className={styles.error}>{error}</span>}
      >
        {path === 'phone' && <PhoneInput {...input} defaultValue={value} />}
        {path === 'birthDate' && <DateInput {...input} value={value} />}
        {path === 'sex' && (
          <Segment
            scale="small"
            aria-label={uikitTxt(label)}
            options={SEX_OPTIONS.map((option) => ({ value: option.name, view: option.value }))}
            value={value as 'MALE' | 'FEMALE'}
            onChange={onChange}
          />
        )}
        {!['phone', 'birthDate', 'sex'].includes(path) && <Input {...input} value={value} />}
      </FormInput>
    );
  });
  return <div className={styles.fields}>{rows}</div>;
}
