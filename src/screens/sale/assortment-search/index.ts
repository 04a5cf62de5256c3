export { Available } from './Available.tsx';
export { CreateAssortmentButton } from './CreateAssortmentButton.tsx';
export { ModeSwitcher } from './ModeSwitcher.tsx';
export { Template } from './Template.tsx';
