export { CustomerOrderButtons } from './CustomerOrderButtons.tsx';
export { customerOrderTxt } from './texts.ts';
