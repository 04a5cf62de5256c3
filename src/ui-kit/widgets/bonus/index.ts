export { BonusTextWithEdit } from './BonusTextWithEdit.tsx';
export { BonusView } from './BonusView.tsx';
export { BonusInfo, BonusText, CounterpartyInfo, Preloader, Total } from './parts.tsx';
export { BonusViewStore, SPEND_CONFIRMATION, type TransactionKind } from './store.ts';
export type { BonusViewProps, ReceiptBonus } from './use-bonus-view.ts';
export { getBonusWordForm, getEarnWordForm } from './word-forms.ts';
