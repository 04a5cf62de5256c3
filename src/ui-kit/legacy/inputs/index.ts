export { DateInput } from './DateInput.tsx';
export { FieldRow } from './FieldRow.tsx';
export { FormInput } from './FormInput.tsx';
export { Input, inputStyle } from './Input.ts';
export { NumericInput } from './NumericInput.tsx';
export { PhoneInput } from './PhoneInput.tsx';
export { Option, Select } from './Select.ts';
export { useNumericFilter } from './use-numeric-filter.ts';
