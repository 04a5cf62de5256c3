export { hasNumber } from './meant-order.ts';
export { OrdersPage, type OrdersPageProps } from './OrdersPage.tsx';
export type { OrderDetails, OrderEntry, OrdersState } from './state.ts';
export { orderTxt } from './texts.ts';
