/*
 * Gives each page of the main menu, and the support chat, its icon: a ready one from the kit or a
 * line drawing made here from SVG path data.
 */
import { line } from '#ui-kit/icons/drawing.tsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import type { PageId } from './pages.ts';

/**
 * The record is keyed by PageId, so a page added to PAGE_IDS does not compile until it has an icon
 * here.
 */
export const PAGE_ICONS: Record<PageId, typeof Icons.User> = {
  DemandPage: Icons.CashPayment24,
  SaleReturnPage: Icons.Return24,
  ShiftPage: Icons.CheckSave24,
  HistoryPage: line(24, 'M12 4a8 8 0 1 1-7.4 5M4 4.5 4.6 9 9 8.4M12 7.5V12l3 2'),
  TapBeerPage: line(
    24,
    'M6 8h10v12H6zM16 10.5h2.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5H16M9.3 11.5v5M12.7 11.5v5M6 8a2.5 2.5 0 0 1 1.5-4.6 3.5 3.5 0 0 1 6 0A2.5 2.5 0 0 1 16 8',
  ),
  OrdersPage: line(24, 'M4 8l8-4 8 4v8l-8 4-8-4zM4 8l8 4 8-4M12 12v8'),
  DeferredReceiptPage: Icons.Precheck,
  SettingsPage: line(
    24,
    'M4 7h9M17 7h3M4 17h3M11 17h9M15 4.8a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4zM9 14.8a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4z',
  ),
  HelpPage: line(
    24,
    'M12 3.5a8.5 8.5 0 1 1 0 17 8.5 8.5 0 0 1 0-17zM9.5 9.7a2.5 2.5 0 1 1 3.6 2.2c-.7.4-1.1.9-1.1 1.7M12 16.5h.01',
  ),
};

/**
 * The chat is no page and has no PageId, so its icon stands apart from the record.
 */
export const CHAT_ICON = line(24, 'M4 5h16v11H11l-4.5 4V16H4zM8.5 10.5h.01M12 10.5h.01M15.5 10.5h.01');
