export { MainMenu } from './MainMenu.tsx';
export { $selectedPage, exit, selectPage } from './model.ts';
export { type MenuEntry, PAGE_IDS, type PageId } from './pages.ts';
export { mainMenuTxt } from './texts.ts';
