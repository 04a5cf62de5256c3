import type { MessageBox } from '../message-box.ts';
import { GoneError } from './devtools-pipe.ts';
import type { ShellWindow } from './window.ts';

/** Asks over the window's page; answers the number of the button. */
export async function showMessageBox(window: ShellWindow, box: MessageBox): Promise<number> {
  try {
    return (await window.call('function (box) { return globalThis.shellAsk(box); }', box)) as number;
  } catch (failure) {
    if (failure instanceof GoneError) return box.cancelId;
    throw failure;
  }
}
