import { PIECE } from '../lines.ts';

/** The two ends of the raw channel in this page: the main process sets the first, and calls the second. */
const scope = globalThis as {
  shellSend?: (text: string) => void;
  shellReceive?: (topic: string, text: string) => void;
};

const listeners = new Map<string, (text: string) => void>();
scope.shellReceive = (topic, text) => listeners.get(topic)?.(text);

/** False in a page that runs without the shell, such as a test of one control. */
export const hasShell = scope.shellSend !== undefined;

/** Sends a text to the main process at once. */
export function sendText(topic: string, text: string) {
  let start = 0;
  for (; text.length - start > PIECE; start += PIECE) scope.shellSend?.(`+ ${text.slice(start, start + PIECE)}`);
  scope.shellSend?.(`${topic} ${text.slice(start)}`);
}

/** Takes the texts that the main process sends under this topic. */
export function onText(topic: string, listener: (text: string) => void) {
  listeners.set(topic, listener);
}
