export { ActionMenu } from './ActionMenu.tsx';
export type { MenuItemData } from './MenuItem.tsx';
