// What the first screen doesn't show: a file of its own in the build, which the start doesn't wait for.
export { Login } from '#screens/shell/login/index.ts';
export { MainMenu } from '#screens/shell/menu/index.ts';
export { Registration } from '#screens/shell/registration/index.ts';
export { StoreSelection } from '#screens/shell/stores/index.ts';
export { Tutorial } from '#screens/shell/tutorial/index.ts';
export { Warning } from '#screens/shell/widgets/index.ts';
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
