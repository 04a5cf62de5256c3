export { CardPage } from './CardPage.tsx';
export { MenuPage, MenuPageHeader, MenuPageSheet } from './MenuPage.tsx';
