export { MainMenu } from './MainMenu.tsx';
export { $selectedPage, exit, selectPage } from './model.ts';
export { getMenuPages, type PageId } from './pages.ts';
export { mainMenuTxt } from './texts.ts';
