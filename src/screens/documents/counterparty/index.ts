export { CounterpartySearchModal, type CounterpartySearchModalProps } from './CounterpartySearchModal.tsx';
export { CounterpartySearchTable } from './CounterpartySearchTable.tsx';
export type { FoundCounterparty } from './CounterpartySearchTableRow.tsx';
export { CreateCounterpartyModal } from './CreateCounterpartyModal.tsx';
export {
  type CounterpartyParams,
  type CreateCounterpartyCallback,
  FIELDS_MAPPINGS,
  formValuesToParams,
  mapRequiredFields,
} from './creation.ts';
export { createCounterpartyModalTxt } from './texts.ts';
export type { FoundCounterparties } from './use-counterparty-search.ts';
