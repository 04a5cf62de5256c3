export { markingSection } from '#marking/settings-section.tsx';
export * from '#screens/shell/cashiers/index.ts';
export * from '#screens/shell/history/index.ts';
export * from '#screens/shell/login/index.ts';
export * from '#screens/shell/menu/index.ts';
export { OrdersPage } from '#screens/shell/orders/OrdersPage.tsx';
export * from '#screens/shell/settings/index.ts';
export * from '#screens/shell/shift/index.ts';
export * from '#screens/shell/stores/index.ts';
