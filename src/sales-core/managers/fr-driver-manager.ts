/*
 * Connects the workstation's fiscal register through the page's bridge and passes later commands
 * on to it. `connect` opens the register, asks it for its own facts one after another and hands
 * them to the settings manager together with the vendor and the connection. `reconnect` takes
 * these two back out of the settings and goes the same way again, which also refreshes the stored
 * facts.
 */
import type { ConnectionRecord, FiscalOperationName, FiscalOperations } from '#fiscal/operations.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { TAX_SYSTEMS_BY_FISCAL_TYPE } from '#shared/domain/tax-systems.ts';
import { library } from '../library.ts';
import type { SettingsManager } from './settings-manager.ts';

const { calls } = library.fr;

/** How the register is reached, kept with its settings. */
export type RegisterConnection = { vendor: string; connection: ConnectionRecord };

export type FrDriverManager = ReturnType<typeof createFrDriverManager>;

/** The workstation's fiscal register. */
export function createFrDriverManager(settingsManager: SettingsManager) {
  async function open({ vendor, connection }: RegisterConnection) {
    // Awaited first, since the calls of `send` don't name a vendor: the provider chosen here is
    // what they go to.
    await calls.makeFRprovider(vendor, []);
    return calls.send('connectAsync', connection);
  }

  async function connect(register: RegisterConnection) {
    const device = await open(register);
    const ffd = await calls.send('ffd');
    const fr: FiscalRegisterInfo = {
      sn: device.sn,
      fnNumber: await calls.send('fnNumber'),
      firmwareVersion: (await calls.send('firmwareVersion')) ?? undefined,
      isOfflineMode: await calls.send('isOfflineMode'),
      taxSystems: (await calls.send('taxationTypes')).map((type) => TAX_SYSTEMS_BY_FISCAL_TYPE[type]),
      state: { ffd: { device: ffd.device }, driverVersion: await calls.send('readVersion') },
      settings: {
        name: device.name,
        vendor: register.vendor,
        config: { ...JSON.parse(device.config), connection: register.connection },
      },
    };
    // Reached only when the register has answered every question above; a failure on the way
    // rejects and leaves the stored settings as they were.
    await settingsManager.updateFr(fr);
  }

  return {
    connect,
    /** Connects the register that was connected last. */
    async reconnect() {
      // Without a register in the settings this resolves and does nothing.
      const settings = settingsManager.loadLocalSettings().fr?.settings;
      if (settings)
        await connect({ vendor: settings.vendor, connection: settings.config.connection as ConnectionRecord });
    },
    send: <Name extends FiscalOperationName>(name: Name, ...payload: Parameters<FiscalOperations[Name]>) =>
      calls.send(name, ...payload),
    clearMarkingCodeValidationResult: () => calls.send('clearMarkingCodeValidationResult'),
  };
}
