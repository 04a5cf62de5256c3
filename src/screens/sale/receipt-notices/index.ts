export { PiotPiritMarkingCheckNotification } from './PiotPiritMarkingCheckNotification.tsx';
export { ReceiptOptionsMenu } from './ReceiptOptionsMenu.tsx';
export { UzLanguageHint } from './UzLanguageHint.tsx';
