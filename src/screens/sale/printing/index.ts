export { PrintGoodCheckButton } from './PrintGoodCheckButton.tsx';
export { PrintingDialog } from './PrintingDialog.tsx';
export * from './paper.ts';
export * from './pdf.ts';
export { getAllPrinterNames, printHtml, printUrl } from './print.ts';
export { printService } from './print-service.ts';
export { printingActions, printingReducer } from './printing-state.ts';
export { printingTxt } from './texts.ts';
