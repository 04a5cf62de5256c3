/*
 * Keeps one driver of scales and decides which of several overlapping wishes to connect or close
 * may take effect. `create` must come before `findVendorDriver`, whereas `reconnectScales` makes
 * its own driver from the stored record. An attempt takes its generation when called, waits for
 * its turn, and checks after its slow steps whether it is still the newest. One that has been
 * overtaken closes what it opened and answers `null`, which callers must tell apart from a
 * failure. Weighing does not wait in this queue.
 */
import { logger } from '#shared/logger/logger.ts';
import type { PortEntry } from '#shared/serial-ports/bus.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import type { DeviceSettingsDao } from '../../settings-dao.ts';
import type { ScalesSettings } from '../bus.ts';
import type { ConnectedScales, ScalesDriver } from '../driver.ts';
import { scalesCommonTxt } from '../texts.ts';

/** Makes the driver of a vendor's scales; nothing where the vendor has none for this system. */
export type ScalesDriverFactory = (vendor: string) => ScalesDriver | undefined;

const fail = (key: Parameters<typeof scalesCommonTxt>[0]) => new Error(scalesCommonTxt(key));
const log = (text: string, details?: object) => logger.info(`[scales/controller] ${text}`, details);

/** Connects the first port that answers; nothing once it may not go on. */
async function findOn(driver: ScalesDriver, ports: readonly PortEntry[], mayGoOn: () => boolean) {
  // What is thrown if no port answers: this error for an empty list, otherwise that of the last
  // port tried.
  let failure: unknown = fail('scale-provider.no-com-ports-found-error');
  // An entry is an object whose first key is the port's name, so `{ COM5: ... }` gives COM5. An
  // entry without keys gives an empty string.
  for (const [port = ''] of ports.map(Object.keys)) {
    if (!mayGoOn()) return undefined;
    try {
      // The `await` matters: a bare `return` of the promise would let a rejection escape this
      // `try` and end the search at the first silent port.
      return await driver.connect(port);
    } catch (error) {
      failure = error;
    }
  }
  // Being overtaken is not a failure, so the errors gathered until then are dropped.
  if (mayGoOn()) throw failure;
  return undefined;
}

/**
 * The one connection to scales. Connections are made and closed one after another, and the newest wish wins: each raises
 * the generation at once, and an older one ends when it finds that out.
 */
export class ScalesController {
  readonly #createDriver: ScalesDriverFactory;
  readonly #settings: DeviceSettingsDao<ScalesSettings>;
  /**
   * Being set does not mean being connected: `create` sets it before any port is tried, and a
   * failed search leaves it for another try.
   */
  #driver: ScalesDriver | undefined;
  /**
   * Only ever grows, so an attempt that has become stale can never become current again.
   */
  #generation = 0;
  readonly #inTurn = oneByOne();
  /** Taken over by a `closeConnect` that has not come to them yet. */
  readonly #closing = new Set<ScalesDriver>();

  constructor(createDriver: ScalesDriverFactory, settings: DeviceSettingsDao<ScalesSettings>) {
    this.#createDriver = createDriver;
    this.#settings = settings;
  }

  /** Chooses the vendor; connects nothing yet. */
  create(vendor: string) {
    // Raised first, so a running search is overtaken even if the vendor turns out to be unknown.
    // In that case the assignment is not reached and the previous driver stays.
    this.#generation++;
    this.#driver = this.#make(vendor);
  }

  async findVendorDriver(ports: readonly PortEntry[]): Promise<ConnectedScales | null> {
    log('findVendorDriver', { portsCount: ports.length });
    // Taken at the call and not at the turn, so that a later `create` cannot slip another driver
    // into this search.
    const driver = this.#driver;
    if (!driver) throw fail('scale-controller.provider-not-found-error');
    return this.#connect(async (isCurrent) => {
      try {
        const found = await findOn(driver, ports, isCurrent);
        // The connection may have succeeded after a newer wish arrived; then it counts as stale
        // and is closed below.
        if (found && isCurrent()) return found;
      } catch (failure) {
        if (isCurrent()) throw failure;
      }
      // Reached only by an overtaken search, whether it found scales, failed or stopped between
      // two ports.
      await this.#closeStale(driver);
      return null;
    });
  }

  reconnectScales(): Promise<ConnectedScales | null> {
    return this.#connect(async (isCurrent) => {
      const settings = await this.#settings.get();
      if (!settings || !isCurrent()) {
        log('reconnectScales: нет сохранённых настроек');
        return null;
      }
      const { port, vendor } = settings;
      log('reconnectScales: переподключение', { port, vendor });
      const before = this.#driver;
      // Cleared before the wait, so that `getWeight` refuses at once instead of asking a driver
      // that is closing. The old connection has to end first because the new one may need the same
      // port.
      this.#driver = undefined;
      await before?.closeConnection();
      if (!isCurrent()) return null;
      const driver = this.#make(vendor);
      // Set before connecting, so that a `closeConnect` arriving meanwhile finds this driver and
      // takes over its closing.
      this.#driver = driver;
      const connected = await driver.connect(port);
      if (!isCurrent()) {
        await this.#closeStale(driver);
        return null;
      }
      log('reconnectScales: подключено', { port: connected.port });
      return connected;
    });
  }

  async getWeight(): Promise<string> {
    if (this.#driver) return this.#driver.getWeight();
    logger.error('[scales/controller] getWeight: драйвер не подключён');
    throw fail('scale-controller.error-scale-not-connected');
  }

  closeConnect(dropSettings: boolean): Promise<void> {
    // All up to the queued part runs at once: from here on `getWeight` refuses and running
    // attempts are stale, even though the port closes only when the turn comes.
    const driver = this.#driver;
    log('closeConnect', { dropSettings, hadDriver: driver !== undefined });
    this.#generation++;
    this.#driver = undefined;
    // Tells an overtaken attempt to leave this driver alone. Otherwise both would close it.
    if (driver) this.#closing.add(driver);
    return this.#inTurn(async () => {
      try {
        await driver?.closeConnection();
      } finally {
        if (driver) this.#closing.delete(driver);
      }
      // Not reached when closing fails, so the record then survives and the caller gets the error.
      if (dropSettings) await this.#settings.delete();
    });
  }

  async connectTest(vendor: string): Promise<ConnectedScales> {
    this.create(vendor);
    // The test driver accepts any port name that is not empty, so one invented entry is enough to
    // follow the ordinary path.
    const connected = await this.findVendorDriver([{ 'test-port': 'test-port' }]);
    // `null` here means that another wish overtook the test.
    if (!connected) throw fail('scale-controller.driver-not-found-error');
    return connected;
  }

  #make(vendor: string): ScalesDriver {
    const driver = this.#createDriver(vendor);
    if (!driver) throw fail('scale-provider.driver-not-found-error');
    return driver;
  }

  #connect(attempt: (isCurrent: () => boolean) => Promise<ConnectedScales | null>): Promise<ConnectedScales | null> {
    // Numbered at the call. If two reconnections take 5 and 6, the first finds 5 against 6 at its
    // next check and answers `null`, and only the second goes on to make a driver.
    const generation = ++this.#generation;
    const isCurrent = () => generation === this.#generation;
    return this.#inTurn(async () => (isCurrent() ? attempt(isCurrent) : null));
  }

  /** A connection that nobody wants any more would hold its port. */
  async #closeStale(driver: ScalesDriver) {
    // A newer `create` may already have put another driver here, which must stay.
    if (this.#driver === driver) this.#driver = undefined;
    if (!this.#closing.has(driver)) await driver.closeConnection();
  }
}
