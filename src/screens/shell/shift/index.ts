export { ShiftPage } from './ShiftPage.tsx';
export { shiftTxt } from './texts.ts';
