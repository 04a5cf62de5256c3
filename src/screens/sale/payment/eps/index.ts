export { AppPayment, EspPayment } from './EspPayment.tsx';
export { CashAndCard, SelectCard } from './SelectCard.tsx';
export { epsActions, epsReducer, espAppStore } from './state.ts';
