export { CounterpartyForm, type CounterpartyFormRef } from './CounterpartyForm.tsx';
export {
  conditionalRequiredString,
  getCounterpartySchema,
  INVALID_DATE_MARK,
  MAX_TEXT_FIELD_LENGTH,
  transformDate,
  transformPhone,
} from './schema.ts';
export { useCounterpartyForm } from './use-counterparty-form.ts';
export * from './values.ts';
