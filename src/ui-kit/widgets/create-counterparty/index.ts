export { type BoundField, CounterpartyFields, type FieldPath, SEX_OPTIONS } from './CounterpartyFields.tsx';
export { CreateCounterparty, type CreateCounterpartyProps } from './CreateCounterparty.tsx';
export { CreateCounterpartyError } from './CreateCounterpartyError.tsx';
export {
  CreateCounterpartyStore,
  concatName,
  getCreationErrorMessage,
  getTextError,
} from './store.ts';
