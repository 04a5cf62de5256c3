import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { DeviceSettingsDao } from '../../settings-dao.ts';
import type { SecondDisplayClient } from './client.ts';
import type { DisplaysClient, SecondaryDisplay } from './displays.ts';

/** The display that the cashier has chosen. */
export type SecondDisplaySettings = { displayId: string };

type State = { displays: SecondaryDisplay[]; chosen?: SecondDisplaySettings; isConnected: boolean };

/** Which display the customer looks at. His window comes back with the program, and with its display. */
export class SecondDisplaySettingsStore extends DialogStore<State> {
  readonly #displaysClient: DisplaysClient;
  readonly #dao: DeviceSettingsDao<SecondDisplaySettings>;
  readonly #client: SecondDisplayClient;

  constructor(
    displaysClient: DisplaysClient,
    dao: DeviceSettingsDao<SecondDisplaySettings>,
    client: SecondDisplayClient,
  ) {
    super({ displays: [], isConnected: false });
    this.#displaysClient = displaysClient;
    this.#dao = dao;
    this.#client = client;
  }

  /** Opens the window of the display that was chosen last. */
  async reconnect() {
    const chosen = await this.#dao.get();
    this.setState((state) => ({ ...state, chosen }));
    this.refreshDisplays();
  }

  /** Follows a display that was plugged in or out. */
  refreshDisplays() {
    const displays = this.#displaysClient.getSecondaryDisplays();
    this.setState((state) => ({ ...state, displays }));
    const shown = displays.find(({ id }) => id === this.state.chosen?.displayId);
    if (shown) this.#client.open(shown.bounds, () => this.#showConnection());
    else if (this.#client.isConnected) this.#client.close();
    this.#showConnection();
  }

  async connect(displayId: string) {
    const chosen = { displayId };
    await this.#dao.write(chosen);
    this.#client.close();
    this.setState((state) => ({ ...state, chosen }));
    this.refreshDisplays();
  }

  async disconnect() {
    await this.#dao.delete();
    this.setState((state) => ({ ...state, chosen: undefined }));
    this.refreshDisplays();
  }

  #showConnection() {
    this.setState((state) => ({ ...state, isConnected: this.#client.isConnected }));
  }
}
