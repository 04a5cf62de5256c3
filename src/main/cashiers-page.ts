import type { PageAtWork, UpdateHost } from '#maintenance/update/main/bus.ts';
import { GoneError } from '#shell/node/devtools-pipe.ts';
import { showMessageBox } from '#shell/node/message-box.ts';
import { ownWindows } from '#shell/node/own-windows.ts';

const LOOK = 'function () { return globalThis.describeWork?.(); }';

/** The main window is the only one that may ask for anything. */
const find = () => [...ownWindows].find(({ mayRequest }) => mayRequest);

/** The page that the cashier works on, as the main process speaks to it. */
export const cashiersPage: Pick<UpdateHost, 'look' | 'ask'> = {
  async look() {
    try {
      return (await find()?.call(LOOK)) as PageAtWork | undefined;
    } catch (failure) {
      if (failure instanceof GoneError) return undefined;
      throw failure;
    }
  },
  async ask(box) {
    const window = find();
    return window ? showMessageBox(window, box) : box.cancelId;
  },
};
