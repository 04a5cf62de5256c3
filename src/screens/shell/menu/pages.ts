import type { Icons } from '#ui-kit/icons/Icons.tsx';

/** The pages of the main menu in its order. What each of them is stands in `sales-core/pages/menu-pages.tsx`. */
export const PAGE_IDS = [
  'DemandPage',
  'SaleReturnPage',
  'ShiftPage',
  'HistoryPage',
  'TapBeerPage',
  'OrdersPage',
  'DeferredReceiptPage',
  'SettingsPage',
  'HelpPage',
] as const;
export type PageId = (typeof PAGE_IDS)[number];

/** A page as the menu shows it. */
export type MenuEntry = {
  testId: string;
  icon: typeof Icons.User;
  title(): string;
};
