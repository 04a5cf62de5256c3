export { closeHelpDeskEddy, runHelpDeskEddy } from './chat.ts';
export { Help } from './Help.tsx';
export { type SendFailure, sendFRLogs, sendLogs } from './model.ts';
export { helpTxt, supportEddyTxt } from './texts.ts';
