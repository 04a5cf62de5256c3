// What the first screen doesn't show: a file of its own in the build, which the start doesn't wait for.
export { Login } from '#screens/shell/login/index.ts';
export { Registration } from '#screens/shell/registration/index.ts';
export { StoreSelection } from '#screens/shell/stores/index.ts';
export { Tutorial } from '#screens/shell/tutorial/index.ts';
export { Warning } from '#screens/shell/widgets/index.ts';
export { DeskWindow } from './desk/windows/DeskWindow.tsx';
export { AnyPage, PagesMenu } from './pages/menu-pages.tsx';
export { BuyerBonus, BuyerSearch } from './pages/sale/BuyerWindows.tsx';
export { Advance, DebtRepayment } from './pages/sale/MoneyWindows.tsx';
export { Payment } from './pages/sale/Payment.tsx';
export { ReceiptDiscount } from './pages/sale/ReceiptDiscount.tsx';
