/*
 * Keeps one table of the pages, which serves both to draw the main menu and to find the component
 * of the page that is open. AnyPage picks from it by the page id in its props, and PagesMenu hands
 * the whole table to the menu, so a page is added or changed in one place.
 */
import type { ComponentProps, ComponentType } from 'react';
import { MainMenu, type MenuEntry, mainMenuTxt, type PageId } from '#screens/shell/menu/index.ts';
import { line } from '#ui-kit/icons/drawing.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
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

/**
 * A menu entry together with the component behind it; the menu can take it as it is, since it has
 * all that MenuEntry asks for.
 */
type MenuPage = MenuEntry & {
  /** Gathers what the page shows and does, and draws it. */
  View: ComponentType<PageProps>;
};

/**
 * The Record over PageId makes the compiler demand an entry for each id and refuse unknown ones.
 * Other code navigates by these keys: selling an order, for example, opens DemandPage.
 */
const PAGES: Readonly<Record<PageId, MenuPage>> = {
  DemandPage: {
    // Titles are functions, so the text is looked up when the title is asked for and not once when
    // this module loads.
    title: () => mainMenuTxt('main-menu.sale-page-title'),
    icon: Icons.CashPayment24,
    testId: 'menu-demand',
    View: SalePage,
  },
  SaleReturnPage: {
    title: () => mainMenuTxt('main-menu.return-button'),
    icon: Icons.Return24,
    testId: 'menu-return',
    View: SaleReturnPage,
  },
  ShiftPage: {
    title: () => mainMenuTxt('main-menu.shift-page-title'),
    icon: Icons.CheckSave24,
    testId: 'menu-shift',
    View: ShiftPage,
  },
  HistoryPage: {
    title: () => mainMenuTxt('main-menu.history-page-title'),
    icon: line(24, 'M12 4a8 8 0 1 1-7.4 5M4 4.5 4.6 9 9 8.4M12 7.5V12l3 2'),
    testId: 'menu-history',
    View: HistoryPage,
  },
  TapBeerPage: {
    title: () => mainMenuTxt('main-menu.tap-beer-page-title'),
    icon: line(
      24,
      'M6 8h10v12H6zM16 10.5h2.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5H16M9.3 11.5v5M12.7 11.5v5M6 8a2.5 2.5 0 0 1 1.5-4.6 3.5 3.5 0 0 1 6 0A2.5 2.5 0 0 1 16 8',
    ),
    testId: 'menu-tap-beer',
    View: TapBeerPage,
  },
  OrdersPage: {
    title: () => mainMenuTxt('main-menu.orders-page-title'),
    icon: line(24, 'M4 8l8-4 8 4v8l-8 4-8-4zM4 8l8 4 8-4M12 12v8'),
    testId: 'menu-orders',
    View: OrdersPage,
  },
  DeferredReceiptPage: {
    title: () => mainMenuTxt('main-menu.deferred-receipts'),
    icon: Icons.Precheck,
    testId: 'menu-receipt',
    View: DeferredReceiptPage,
  },
  SettingsPage: {
    title: () => mainMenuTxt('main-menu.settings-page-title'),
    icon: line(
      24,
      'M4 7h9M17 7h3M4 17h3M11 17h9M15 4.8a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4zM9 14.8a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4z',
    ),
    testId: 'menu-settings',
    View: SettingsPage,
  },
  HelpPage: {
    title: () => mainMenuTxt('main-menu.help-page-title'),
    icon: line(
      24,
      'M12 3.5a8.5 8.5 0 1 1 0 17 8.5 8.5 0 0 1 0-17zM9.5 9.7a2.5 2.5 0 1 1 3.6 2.2c-.7.4-1.1.9-1.1 1.7M12 16.5h.01',
    ),
    testId: 'menu-help',
    View: HelpPage,
  },
};

/**
 * Passes all its props on to the chosen page. Another id means another component type, so React
 * unmounts the old page: its local state is lost and its effects are cleaned up.
 */
export function AnyPage(props: PageProps) {
  // The capital letter matters, as JSX takes a lowercase name for an HTML tag.
  const { View } = PAGES[props.page];
  return <View {...props} />;
}

/**
 * The caller can't pass pages: the type leaves it out, and the table stands after the spread, so
 * it would win anyway.
 */
export const PagesMenu = (props: Omit<ComponentProps<typeof MainMenu>, 'pages'>) => (
  <MainMenu {...props} pages={PAGES} />
);
