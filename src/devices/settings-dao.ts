import { DAO, type DbClient } from '#storage/dao.ts';

/** The tables of devices, each with the one record of this workstation. */
type Table = 'scales_settings' | 'qr_display_settings' | 'second_display_settings';

/** The settings record of one device. */
export class DeviceSettingsDao<Settings> extends DAO {
  readonly #table: Table;

  constructor(client: DbClient, table: Table) {
    super(client);
    this.#table = table;
  }

  async get(): Promise<Settings | undefined> {
    const row = await this.queryOne<{ obj: string }>(`SELECT * FROM ${this.#table}`);
    return row && JSON.parse(row.obj);
  }

  write(record: Settings): Promise<void> {
    return this.run(`INSERT OR REPLACE INTO ${this.#table} (id, json_version, obj) VALUES (@id, @json_version, @obj)`, {
      id: 'GlobalID',
      json_version: 1,
      obj: JSON.stringify(record),
    });
  }

  delete(): Promise<void> {
    return this.run(`DELETE FROM ${this.#table}`);
  }
}
