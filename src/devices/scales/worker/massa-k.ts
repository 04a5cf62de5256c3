import { Decimal } from '#shared/domain/decimal.ts';
import { DriverError } from '#shared/errors/driver-error.ts';
import { createTxt } from '#shared/texts/texts.ts';
import type { ScalesDriver } from '../driver.ts';

/** The maker's driver, as far as the register needs it. A result code of 0 means done. */
export interface MassaKLibrary {
  readonly version: string;
  open(port: string): Promise<void>;
  /** Has the scales weigh; `weight` then holds the grams. */
  readWeight(): Promise<void>;
  weight(): Promise<number>;
  close(): Promise<void>;
  result(): Promise<{ code: number; description: string }>;
}

const massaKTxt = createTxt({
  ru: { 'massa-k.not-connected-error': 'Весы не подключены' },
  uz: { 'massa-k.not-connected-error': 'Tarozi ulanmagan' },
});

/** The scales behind the maker's driver, which holds their serial port. */
export class MassaK implements ScalesDriver {
  readonly #load: () => Promise<MassaKLibrary>;
  #library: MassaKLibrary | undefined;

  constructor(load: () => Promise<MassaKLibrary>) {
    this.#load = load;
  }

  async connect(port: string) {
    await this.closeConnection();
    const library = await this.#load();
    await library.open(port);
    await check(library);
    this.#library = library;
    return { name: 'Масса-К', port, vendor: 'massa-k', version: library.version, firmware: '' };
  }

  async getWeight() {
    const library = this.#library;
    if (!library) throw new DriverError(-1, massaKTxt('massa-k.not-connected-error'));
    await library.readWeight();
    await check(library);
    return new Decimal(await library.weight()).div(1000).toFixed();
  }

  async closeConnection() {
    const library = this.#library;
    this.#library = undefined;
    await library?.close();
  }
}

async function check(library: MassaKLibrary) {
  const { code, description } = await library.result();
  if (code !== 0) throw new DriverError(code, description);
}
