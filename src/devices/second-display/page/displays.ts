/*
 * Finds the displays on which the customer's window can open. One client asks the shell, the other
 * answers with a fixed display for tests, and both fit the same interface.
 */
import { displays } from '#shell/page/displays.ts';

/** A display beside the cashier's own. */
export type SecondaryDisplay = {
  id: string;
  name: string;
  bounds: { x: number; y: number; width: number; height: number };
};

export interface DisplaysClient {
  getSecondaryDisplays(): SecondaryDisplay[];
}

export class AppDisplaysClient implements DisplaysClient {
  readonly #shell: Pick<typeof displays, 'getPrimaryDisplay' | 'getAllDisplays'>;

  constructor(shell: Pick<typeof displays, 'getPrimaryDisplay' | 'getAllDisplays'> = displays) {
    this.#shell = shell;
  }

  getSecondaryDisplays() {
    const primary = this.#shell.getPrimaryDisplay();
    // With the primary display at 0,0 and others at 0,0 and 1920,0, only the last remains, as
    // 'Дисплей 1'. The number counts what the filter has left, so a display's name can change when
    // another is unplugged, while its id comes from the shell.
    return (
      this.#shell
        .getAllDisplays()
        // One that begins where the primary does only mirrors it.
        .filter(({ id, bounds: { x, y } }) => id !== primary.id && (x !== primary.bounds.x || y !== primary.bounds.y))
        .map(({ id, bounds }, index) => ({ id: String(id), name: `Дисплей ${index + 1}`, bounds }))
    );
  }
}

/** The displays of an automated run. */
export class AppDisplaysClientMock implements DisplaysClient {
  #isConnected = true;

  /**
   * Takes effect at the next `getSecondaryDisplays`; nobody is notified of the change.
   */
  setDisplayConnected(value: boolean) {
    this.#isConnected = value;
  }

  getSecondaryDisplays() {
    const bounds = { x: 0, y: 0, width: 1000, height: 1000 };
    return this.#isConnected ? [{ id: '1', name: 'Дисплей 1', bounds }] : [];
  }
}
