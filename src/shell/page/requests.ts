import { decode, encode } from '../codec.ts';
import { lineSender } from '../lines.ts';
import type { FromMain, ToMain } from '../messages.ts';
import { hasShell, onText, sendText } from './channel.ts';

const waiting = new Map<number, { resolve(answer: unknown): void; reject(failure: Error): void }>();
const listeners = new Map<string, ((...values: never[]) => void)[]>();
let lastId = 0;
const sendLine = lineSender((lines) => sendText('request', lines));

/** Asks the main process by the name of one of its servers. */
export function request(name: string, ...values: unknown[]): Promise<unknown> {
  return new Promise((resolve, reject) => {
    if (!hasShell) throw new Error(`${name}: this page runs without the desktop shell`);
    const id = ++lastId;
    const line = encode(['call', id, name, values] satisfies ToMain);
    waiting.set(id, { resolve, reject });
    sendLine(line);
  });
}

/** Calls the listener for every message of this name from the main process. */
export function onMessage(name: string, listener: (...values: never[]) => void) {
  listeners.set(name, [...(listeners.get(name) ?? []), listener]);
}

onText('request', (text) => {
  for (const line of text.split('\n')) {
    const message = decode(line) as FromMain;
    if (message[0] === 'event') {
      for (const listener of listeners.get(message[1]) ?? []) callApart(() => listener(...(message[2] as never[])));
      continue;
    }
    const [kind, id, value] = message;
    const call = waiting.get(id);
    waiting.delete(id);
    if (kind === 'answer') call?.resolve(value);
    else call?.reject(new Error(value));
  }
});

/** A listener that fails must not take the rest of the messages with it. */
function callApart(call: () => void) {
  try {
    call();
  } catch (failure) {
    queueMicrotask(() => {
      throw failure;
    });
  }
}
