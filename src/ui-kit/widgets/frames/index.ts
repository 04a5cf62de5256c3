export { CardPage } from './CardPage.tsx';
export { MainMenuButton } from './MainMenuButton.tsx';
export { MenuPage, MenuPageHeader, MenuPageSearch, MenuPageSheet } from './MenuPage.tsx';
export { EmptyList, NoList } from './NoList.tsx';
