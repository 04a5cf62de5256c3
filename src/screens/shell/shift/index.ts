export { ShiftPage, type ShiftState } from './ShiftPage.tsx';
export { shiftTxt } from './texts.ts';
