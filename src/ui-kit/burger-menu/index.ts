export { BurgerMenu } from './BurgerMenu.tsx';
