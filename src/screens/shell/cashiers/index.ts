export { CashierSearch } from './CashierSearch.tsx';
export { Cashiers, cashierButton } from './Cashiers.tsx';
export { CashiersList } from './CashiersList.tsx';
export { CASHIERS_PER_PAGE, CashierService, cashiersUI, getCashiersFx } from './model.ts';
export { cashiersTxt } from './texts.ts';
