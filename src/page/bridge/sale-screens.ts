export {
  AddAssortmentDispensing,
  createKeg,
  EditAssortmentDispensing,
  reportUnavailableSale,
} from '#marking/beer-kegs/page/index.ts';
export { CHZLocalModuleNotification } from '#marking/local-module/page/CHZLocalModuleNotification.tsx';
export { MarksCheckStatus } from '#marking/marks-check/views/MarksCheckStatus.tsx';
export * from '#marking/marks-editor/page/index.ts';
export { checkPiot } from '#marking/piot-diagnostic/page/bridge.ts';
export { PiotUnavailableNotification } from '#marking/piot-diagnostic/page/PiotUnavailableNotification.tsx';
export * from '#payments/content/index.ts';
export { CounterpartySearchModal } from '#screens/documents/counterparty/index.ts';
export * from '#screens/sale/assortment-search/index.ts';
export * from '#screens/sale/index.ts';
export { warnOfOpenCode } from '#screens/sale/payment/qr/index.ts';
export {
  PrintGoodCheckButton,
  PrintingDialog,
  printHtml,
  printingTxt,
  printService,
} from '#screens/sale/printing/index.ts';
export { receiptBody } from '#screens/sale/receipt-body/selection.ts';
export {
  DiscountSelect,
  EditorFrame,
  isReceiptEditorAcceptable,
  openReceiptEditor,
  ProductSummary,
  ReceiptEditor,
  receiptEditorTxt,
} from '#screens/sale/receipt-editor/index.ts';
export {
  PiotPiritMarkingCheckNotification,
  ReceiptOptionsMenu,
  UzLanguageHint,
} from '#screens/sale/receipt-notices/index.ts';
export { demandTxt } from '#screens/sale/texts/demand-txt.ts';
