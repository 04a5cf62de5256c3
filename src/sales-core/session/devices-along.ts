import type { SavedSignIn } from '#api/saved-sign-in.ts';
import { logger } from '#shared/logger/logger.ts';
import type { Row, Statement } from '#storage/contract.ts';
import { accountDbPath } from '#storage/page/account.ts';
import { dbBusClient } from '#storage/page/client.ts';

const TABLES = ['scales_settings', 'qr_display_settings', 'second_display_settings'] as const;
/** What the local settings tell of devices; the rest is each store's own. */
const FIELDS = ['fr', 'pinpad', 'printerName', 'sizePrintPaper'] as const;

type Devices = { tables: Row[][]; fields: Row };

const readSettings = async (): Promise<Row> => {
  const row = await dbBusClient.get("SELECT obj FROM settings WHERE id = 'local_settings'", []);
  return JSON.parse(String(row?.obj ?? '{}'));
};

const lastStoreOf = (accountId: string) => `last-store ${accountId}`;

/**
 * Devices stand at the workstation, whichever of the account's stores it serves: when it has served another one since, their
 * records come along from that store's database. Answers how to put them into the one that is opened next.
 */
export async function bringDevices({ accountId, store }: Pick<SavedSignIn, 'accountId' | 'store'>) {
  const last = localStorage.getItem(lastStoreOf(accountId));
  let devices: Devices | undefined;
  if (last && last !== store.id) {
    try {
      await dbBusClient.initDb(accountDbPath(`${accountId}_${last}`));
      devices = {
        tables: await Promise.all(TABLES.map((table) => dbBusClient.all(`SELECT * FROM ${table}`, []))),
        fields: await readSettings(),
      };
    } catch (failure) {
      logger.error('Устройства прежней точки продаж не прочитаны', failure);
    }
  }
  return async () => {
    if (devices) await dbBusClient.batch(writeDevices(devices, await readSettings()));
    localStorage.setItem(lastStoreOf(accountId), store.id);
  };
}

function writeDevices({ tables, fields }: Devices, own: Row): Statement[] {
  const settings = { ...own, ...Object.fromEntries(FIELDS.map((name) => [name, fields[name]])) };
  return [
    ...TABLES.flatMap((table, index): Statement[] => [
      { sql: `DELETE FROM ${table}` },
      {
        sql: `INSERT INTO ${table} (id, json_version, obj) VALUES (?, ?, ?)`,
        rows: tables[index]!.map(({ id, json_version, obj }) => [id, json_version, obj] as string[]),
      },
    ]),
    {
      sql: `INSERT INTO settings (id, json_version, obj) VALUES ('local_settings', 1, ?)
        ON CONFLICT (id) DO UPDATE SET obj = excluded.obj`,
      params: [JSON.stringify(settings)],
    },
  ];
}
