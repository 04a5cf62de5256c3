export { EditorFrame } from './EditorFrame.tsx';
export { isReceiptEditorAcceptable, openReceiptEditor } from './open-receipt-editor.tsx';
export { ProductSummary } from './plugins/description/ProductSummary.tsx';
export { DiscountSelect } from './plugins/pricing/DiscountSelect.tsx';
export { PriceDiscountTotal } from './plugins/pricing/PriceDiscountTotal.tsx';
export { ReceiptEditor } from './ReceiptEditor.tsx';
export { receiptEditorTxt } from './texts.ts';
