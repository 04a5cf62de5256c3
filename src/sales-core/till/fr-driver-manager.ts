/*
 * Keeps the connection to the fiscal register and passes operations on to it. Connecting opens the
 * device, reads its properties and saves them with its address in the local settings; a later
 * `send` or `reconnect` takes the address from there. An operation that finds no driver or
 * provider opens the saved register and is then repeated.
 */
import type { ConnectionRecord, FiscalDevice, FiscalOperationName, FiscalOperations } from '#fiscal/operations.ts';
import { fiscalCalls } from '#page/bridge/fiscal.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { TAX_SYSTEMS_BY_FISCAL_TYPE } from '#shared/domain/tax-systems.ts';
import { FRErrors } from '#shared/errors/device-catalogues.ts';
import type { SettingsManager } from '../session/settings-manager.ts';

export type SendToRegister = <Name extends FiscalOperationName>(
  name: Name,
  ...payload: Parameters<FiscalOperations[Name]>
) => ReturnType<FiscalOperations[Name]>;

export type RegisterAddress = { vendor: string; connection: ConnectionRecord };

export type FrDriverManager = ReturnType<typeof createFrDriverManager>;

/** The workstation's fiscal register. */
export function createFrDriverManager(settingsManager: SettingsManager) {
  // Set only while a connection is being opened; callers that come meanwhile share its outcome.
  let opening: Promise<FiscalDevice> | undefined;

  /** Several callers find out at once that a restarted worker knows no register. */
  function open({ vendor, connection }: RegisterAddress) {
    opening ??= fiscalCalls
      .makeFRprovider(vendor, [])
      .then(() => fiscalCalls.send('connectAsync', connection))
      .finally(() => {
        // Cleared after a failure as well, or each later attempt would get the same rejected
        // promise.
        opening = undefined;
      });
    return opening;
  }

  function savedAddress(): RegisterAddress | undefined {
    const settings = settingsManager.loadLocalSettings().fr?.settings;
    return settings && { vendor: settings.vendor, connection: settings.config.connection as ConnectionRecord };
  }

  /** Runs an operation of the register; one that is not connected is connected first. */
  const send: SendToRegister = (name, ...payload) => {
    // A function rather than a promise, because the same operation may have to be sent twice.
    const call = () => fiscalCalls.send(name, ...payload) as Promise<unknown>;
    const answer = call().catch(async (failure: unknown) => {
      // Only these two failures lead to a repeat; any other reaches the caller unchanged.
      const isUnknown = failure === FRErrors.DriverNotFoundException || failure === FRErrors.ProviderNotFoundException;
      if (!isUnknown) throw failure;
      const address = savedAddress();
      if (!address) throw FRErrors.DeviceNotFound;
      await open(address);
      // Repeated just once: if this fails too, the caller gets that failure.
      return call();
    });
    return answer as ReturnType<typeof fiscalCalls.send<typeof name>>;
  };

  async function connect(address: RegisterAddress) {
    const device = await open(address);
    // One failed reading rejects the whole `connect`, and the settings stay as they were.
    const [ffd, fnNumber, firmwareVersion, isOfflineMode, taxationTypes, driverVersion] = await Promise.all([
      fiscalCalls.send('ffd'),
      fiscalCalls.send('fnNumber'),
      fiscalCalls.send('firmwareVersion'),
      fiscalCalls.send('isOfflineMode'),
      fiscalCalls.send('taxationTypes'),
      fiscalCalls.send('readVersion'),
    ]);
    const fr: FiscalRegisterInfo = {
      sn: device.sn,
      fnNumber,
      firmwareVersion: firmwareVersion ?? undefined,
      isOfflineMode,
      taxSystems: taxationTypes.map((type) => TAX_SYSTEMS_BY_FISCAL_TYPE[type]),
      state: { ffd: { device: ffd.device }, driverVersion },
      settings: {
        name: device.name,
        vendor: address.vendor,
        config: { ...JSON.parse(device.config), connection: address.connection },
      },
    };
    // Saved fields that `fr` doesn't name survive, but `settings` is replaced as a whole. Its
    // `connection` must stay under `config`, where `savedAddress` looks for it.
    await settingsManager.updateFr({ ...settingsManager.loadLocalSettings().fr, ...fr });
  }

  return {
    send,
    connect,
    /** Connects the register that was connected last, if any. */
    async reconnect() {
      const address = savedAddress();
      if (address) await connect(address);
    },
    /** The next account may be another firm's, and must not print on this one's register. */
    disconnect: () => Promise.allSettled([fiscalCalls.send('frClose'), fiscalCalls.send('disconnectFR')]),
    // Goes through `send`, so it may connect the register first.
    clearMarkingCodeValidationResult: () => send('clearMarkingCodeValidationResult'),
  };
}
