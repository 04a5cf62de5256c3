import {
  createLocalSettings,
  type FiscalRegisterInfo,
  type LocalSettings,
  type PaperSize,
  type RemoteSettings,
} from '#shared/domain/context.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import { updateLocalSettings, updateRemoteSettings } from '#shared/page/store/settings.ts';
import { dbBusClient } from '#storage/page/client.ts';

/** Raised with a change of what `obj` holds. */
const JSON_VERSION = 1;

/** The workstation's own settings as the database keeps them. */
type Kept = Omit<Parameters<typeof createLocalSettings>[0], 'cashInStore' | 'lastSyncDate'> & {
  /** Milliseconds since 1970. */
  lastSyncDate?: number;
  /** The service names the documents that it takes. */
  areDocumentsNamed?: boolean;
  printerName?: string;
  /** Who was at the till last. */
  cashierUid?: string;
};

async function read<T>(id: string): Promise<T | undefined> {
  const row = await dbBusClient.get('SELECT obj FROM settings WHERE id = ?', [id]);
  return row && JSON.parse(String(row.obj));
}

const write = (id: string, value: unknown) =>
  dbBusClient.run(
    `INSERT INTO settings (id, json_version, obj) VALUES (?, ?, ?)
      ON CONFLICT (id) DO UPDATE SET json_version = excluded.json_version, obj = excluded.obj`,
    [id, JSON_VERSION, JSON.stringify(value)],
  );

export type SettingsManager = Awaited<ReturnType<typeof createSettingsManager>>;

/** Both settings records, in memory and in the account's database. */
export async function createSettingsManager() {
  const [keptLocal, keptRemote] = await Promise.all([
    read<Partial<Kept>>('local_settings'),
    read<RemoteSettings>('remote_settings'),
  ]);
  let kept: Kept = { enabledAdditionalPayment: false, authTokenExpired: false, fastQuantityInput: false, ...keptLocal };
  // Without a price type everything would cost nothing: such a record is asked for anew.
  let remote = keptRemote?.moneySettings?.priceType ? keptRemote : undefined;
  let cashInStore = kopecks(0);
  let local = build();

  function build(): LocalSettings {
    const { lastSyncDate } = kept;
    return createLocalSettings({
      ...kept,
      cashInStore: fromKopecks(cashInStore),
      lastSyncDate: lastSyncDate === undefined ? undefined : new Date(lastSyncDate),
    });
  }

  function apply() {
    local = build();
    updateLocalSettings(local);
  }

  async function update(change: Partial<Kept>) {
    kept = { ...kept, ...change };
    apply();
    await write('local_settings', kept);
  }

  return {
    loadLocalSettings: () => local,
    loadRemoteSettings: () => remote as RemoteSettings,
    getPrinterName: () => kept.printerName,
    updatePrinterName: (printerName: string) => update({ printerName }),
    getCashierUid: () => kept.cashierUid,
    updateCashierUid: (cashierUid: string | undefined) => update({ cashierUid }),
    updateSizePrintPaper: (sizePrintPaper: PaperSize) => update({ sizePrintPaper }),
    updateEmergencyModeEnabled: (enableEmergencyMode: boolean) =>
      update({ fr: kept.fr && { ...kept.fr, enableEmergencyMode } }),
    updateAppOptions: (options: Partial<Pick<Kept, 'enabledAdditionalPayment' | 'fastQuantityInput'>>) =>
      update(options),
    updateFr: (fr: FiscalRegisterInfo | undefined) => update({ fr }),
    updatePinpad: (pinpad: object | undefined) => update({ pinpad }),
    /** The service has taken the sign-in: an answer that came late may still have spoken of the one before. */
    updateLastSyncDate: (date: Date) => update({ lastSyncDate: date.getTime(), authTokenExpired: false }),
    areDocumentsNamed: () => kept.areDocumentsNamed === true,
    updateDocumentsNamed: () => update({ areDocumentsNamed: true }),
    updateAuthTokenExpired: (authTokenExpired: boolean) => update({ authTokenExpired }),
    /** The drawer is a sum over the operations: only shown from here, never kept. */
    updateCashInStore(sum: Kopecks) {
      // It is told after each step of the shift, and whoever shows the settings draws them anew.
      if (sum === cashInStore) return;
      cashInStore = sum;
      apply();
    },
    /** `configure` runs before the page's store learns of the new record. */
    async updateRemoteSettings(record: RemoteSettings, configure: () => void) {
      const isNew = record !== remote;
      remote = record;
      configure();
      updateRemoteSettings(record);
      if (isNew) await write('remote_settings', record);
    },
  };
}
