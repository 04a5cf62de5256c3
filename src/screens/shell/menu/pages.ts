import { mainMenuTxt } from './texts.ts';

const PAGES = [
  ['DemandPage', 'menu-demand', 'main-menu.sale-page-title'],
  ['SaleReturnPage', 'menu-return', 'main-menu.return-button'],
  ['ShiftPage', 'menu-shift', 'main-menu.shift-page-title'],
  ['HistoryPage', 'menu-history', 'main-menu.history-page-title'],
  ['TapBeerPage', 'menu-tap-beer', 'main-menu.tap-beer-page-title'],
  ['OrdersPage', 'menu-orders', 'main-menu.orders-page-title'],
  ['DeferredReceiptPage', 'menu-receipt', 'main-menu.deferred-receipts'],
  ['SettingsPage', 'menu-settings', 'main-menu.settings-page-title'],
  ['HelpPage', 'menu-help', 'main-menu.help-page-title'],
] as const;

export type PageId = (typeof PAGES)[number][0];

/** Made anew at each call: the titles follow the language. */
export const getMenuPages = () => PAGES.map(([id, testId, title]) => ({ id, testId, title: mainMenuTxt(title) }));
