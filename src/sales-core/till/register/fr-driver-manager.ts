import type { FiscalDevice, FiscalOperationName, FiscalOperations } from '#fiscal/operations.ts';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import type { RegisterAddress } from '#fiscal/page/connection.ts';
import { findRegister, reopenRegister } from '#fiscal/page/connection.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { TAX_SYSTEMS_BY_FISCAL_TYPE } from '#shared/domain/tax-systems.ts';
import { FRErrors } from '#shared/errors/device-catalogues.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { joined, oneByOne } from '#shared/utils/turns.ts';
import type { SettingsManager } from '../../session/settings-manager.ts';

export type SendToRegister = <Name extends FiscalOperationName>(
  name: Name,
  ...payload: Parameters<FiscalOperations[Name]>
) => ReturnType<FiscalOperations[Name]>;

export type FrDriverManager = ReturnType<typeof createFrDriverManager>;

const MODULE_VENDOR = 'epos';

const isNotConnected = (failure: unknown) =>
  failure === FRErrors.DriverNotFoundException || failure === FRErrors.ProviderNotFoundException;

/** What the fiscal register tells of itself, as the settings keep it. */
async function readFacts(): Promise<Omit<FiscalRegisterInfo, 'settings'>> {
  const [sn, ffd, fnNumber, firmwareVersion, isOfflineMode, taxationTypes, driverVersion] = await Promise.all([
    fiscalCalls.send('readSn'),
    fiscalCalls.send('ffd'),
    fiscalCalls.send('fnNumber'),
    fiscalCalls.send('firmwareVersion'),
    fiscalCalls.send('isOfflineMode'),
    fiscalCalls.send('taxationTypes'),
    fiscalCalls.send('readVersion'),
  ]);
  return {
    sn,
    fnNumber,
    firmwareVersion: firmwareVersion ?? undefined,
    isOfflineMode,
    taxSystems: taxationTypes.map((type) => TAX_SYSTEMS_BY_FISCAL_TYPE[type]),
    state: { ffd: { device: ffd.device, memory: ffd.memory }, driverVersion },
  };
}

/** The workstation's fiscal register. `onReplaced` hears the numbers of the one before and of the one that is there now. */
export function createFrDriverManager(
  settingsManager: SettingsManager,
  onReplaced: (before?: string, now?: string) => Promise<void>,
) {
  const saved = () => settingsManager.loadLocalSettings().fr;
  async function save(fr?: FiscalRegisterInfo) {
    const before = saved();
    await settingsManager.updateFr(fr && { ...before, ...fr });
    if (before?.sn !== fr?.sn) await onReplaced(before?.sn, fr?.sn);
  }

  /** Each connection takes the place of the one before. */
  const inTurn = oneByOne();

  /** Connects the fiscal register that the settings name. */
  async function openSaved() {
    const settings = saved()?.settings;
    if (!settings) throw FRErrors.DeviceNotFound;
    const { config, vendor } = settings;
    const { connection, libpaths, espLibpaths } = config as unknown as RegisterAddress;
    await reopenRegister({ vendor, connection, libpaths, espLibpaths }, config);
  }

  /**
   * Several callers may find out at once that a restarted worker knows no fiscal register; one connected meanwhile stays.
   */
  const reopen = joined(() =>
    inTurn(async () => {
      try {
        await fiscalCalls.send('readSn');
      } catch (failure) {
        if (isNotConnected(failure)) await openSaved();
      }
    }),
  );

  /** Runs an operation of the fiscal register; one that is not connected is connected first. */
  const send: SendToRegister = (name, ...payload) => {
    const call = () => fiscalCalls.send(name, ...payload) as Promise<unknown>;
    const answer = call().catch(async (failure: unknown) => {
      if (!isNotConnected(failure)) throw failure;
      await reopen();
      return call();
    });
    return answer as ReturnType<typeof fiscalCalls.send<typeof name>>;
  };

  /** Not every fiscal register can be closed. */
  const letGo = () => Promise.allSettled([fiscalCalls.send('frClose'), fiscalCalls.send('disconnectFR')]);

  async function replace(wanted: RegisterAddress, signal: AbortSignal | undefined): Promise<FiscalDevice> {
    signal?.throwIfAborted();
    // The fiscal register that is connected may hold the very port.
    await letGo();
    try {
      const { device, address } = await findRegister(wanted);
      const facts = await readFacts();
      signal?.throwIfAborted();
      const { vendor, ...where } = address;
      await save({
        ...facts,
        checkSize: device.checkSize && (saved()?.checkSize ?? device.checkSize),
        // The module of Uzbekistan names no type of its own.
        settings: { name: device.name, vendor, config: { type: vendor, ...JSON.parse(device.config), ...where } },
      });
      return device;
    } catch (failure) {
      await letGo();
      if (saved()) runInBackground(reopen(), 'Прежняя ККТ не подключена');
      throw failure;
    }
  }

  /**
   * Finds a fiscal register and makes it the workstation's. A search that is given up by its signal, or fails, saves
   * nothing, and the fiscal register that was there before is connected again.
   */
  function connect(address: RegisterAddress, signal?: AbortSignal): Promise<FiscalDevice> {
    const done = inTurn(() => replace(address, signal));
    if (!signal) return done;
    const givenUp = new Promise<never>((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
    return Promise.race([done, givenUp]);
  }

  /** The workstation has no fiscal register from now on. */
  const forget = () =>
    inTurn(async () => {
      await letGo();
      await save();
    });

  return {
    send,
    connect,
    forget,

    /**
     * Connects the fiscal register that was connected last, and learns what has changed in it. In Uzbekistan there is
     * nothing to choose, and a demonstration brings its own.
     */
    async reconnect() {
      const { rules, settingsObject } = Settings.get;
      const last = saved()?.settings;
      const isOfThisCountry = (last?.vendor === MODULE_VENDOR) === rules.hasFiscalModule;
      if (last && isOfThisCountry) {
        return inTurn(async () => {
          await openSaved();
          await save({ ...(await readFacts()), settings: last });
        });
      }
      if (last) await forget();
      if (rules.hasFiscalModule) {
        const connection = { way: 'tcp', address: settingsObject.urlEPOS, port: '' } as const;
        await connect({ vendor: MODULE_VENDOR, connection });
      } else if (settingsObject.testRegisterPaper) {
        await connect({ vendor: 'testFFD_1_2', connection: { address: '', port: '', config: {} } });
      }
    },

    /** The next account may be another firm's, and must not print on this one's fiscal register. */
    disconnect: () => inTurn(letGo),

    clearMarkingCodeValidationResult: () => send('clearMarkingCodeValidationResult'),
  };
}
