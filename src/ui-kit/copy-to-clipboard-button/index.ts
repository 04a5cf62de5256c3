export { CopyToClipboardButton } from './CopyToClipboardButton.tsx';
