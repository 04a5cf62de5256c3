export { PiotPiritMarkingCheckNotification } from './PiotPiritMarkingCheckNotification.tsx';
export { ReceiptOptionsMenu, receiptMenuButton } from './ReceiptOptionsMenu.tsx';
export { UzLanguageHint } from './UzLanguageHint.tsx';
