import type { ComponentType } from 'react';
import type { PageId } from '#screens/shell/menu/index.ts';
import { DeferredReceiptPage } from './deferred-receipts/DeferredReceiptPage.tsx';
import { HelpPage } from './help/HelpPage.tsx';
import { HistoryPage } from './history/HistoryPage.tsx';
import { OrdersPage } from './orders/OrdersPage.tsx';
import type { PageProps } from './page-props.ts';
import { SalePage } from './sale/SalePage.tsx';
import { SaleReturnPage } from './sale/SaleReturnPage.tsx';
import { SettingsPage } from './settings/SettingsPage.tsx';
import { ShiftPage } from './shift/ShiftPage.tsx';
import { TapBeerPage } from './tap-beer/TapBeerPage.tsx';

/** The page behind each entry of the main menu. */
export const PAGES: Record<PageId, ComponentType<PageProps>> = {
  DemandPage: SalePage,
  SaleReturnPage,
  ShiftPage,
  HistoryPage,
  TapBeerPage,
  OrdersPage,
  DeferredReceiptPage,
  SettingsPage,
  HelpPage,
};
