import { type InputProps, MaskedInput } from './MaskedInput.tsx';

const digit = /\d/;
const DAY_MONTH_YEAR = { mask: [digit, digit, '.', digit, digit, '.', digit, digit, digit, digit] };

/** A date as day.month.year; one that isn't finished is a shorter text. */
export const DateInput = (props: InputProps) => (
  <MaskedInput
    inputMode="numeric"
    placeholder="__.__.____"
    data-test="birth-date-input"
    {...props}
    mask={DAY_MONTH_YEAR}
  />
);
