// What the first screen doesn't show: a file of its own in the build, which the start doesn't wait for.
export { Login, MainMenu, Registration, StoreSelection, Tutorial, Warning } from '#page/bridge/shell-screens.ts';
export { DeskWindow } from './desk/windows/DeskWindow.tsx';
export { DeferredReceiptPage } from './pages/deferred-receipts/DeferredReceiptPage.tsx';
export { HelpPage } from './pages/help/HelpPage.tsx';
export { HistoryPage } from './pages/history/HistoryPage.tsx';
export { OrdersPage } from './pages/orders/OrdersPage.tsx';
export { BuyerBonus, BuyerSearch } from './pages/sale/BuyerWindows.tsx';
export { Advance, DebtRepayment } from './pages/sale/MoneyWindows.tsx';
export { Payment } from './pages/sale/Payment.tsx';
export { ReceiptDiscount } from './pages/sale/ReceiptDiscount.tsx';
export { SettingsPage } from './pages/settings/SettingsPage.tsx';
export { ShiftPage } from './pages/shift/ShiftPage.tsx';
export { TapBeerPage } from './pages/tap-beer/TapBeerPage.tsx';
