export {
  AdvanceStep,
  advanceActions,
  advanceReducer,
  advanceSlice,
  sendAdvance,
  sendAdvanceService,
} from './advance.ts';
export {
  type CounterpartyRow,
  counterpartyActions,
  counterpartyReducer,
  counterpartySlice,
  fetchCounterparties,
} from './counterparty.ts';
export { countVatSum, makeRequest } from './request.ts';
export { advanceTxt } from './texts.ts';
