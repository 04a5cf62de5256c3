export { Available } from './Available.tsx';
export { CreateAssortmentButton } from './CreateAssortmentButton.tsx';
export { ModeSwitcher } from './ModeSwitcher.tsx';
export { runSearch, searchBarElement } from './model.ts';
export { Template } from './Template.tsx';
