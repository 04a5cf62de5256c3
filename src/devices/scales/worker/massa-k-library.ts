/*
 * Presents the maker's COM object as a MassaKLibrary, so that MassaK itself knows none of its
 * member names. Each load creates a fresh object, which lives until `close`.
 */
import { createComObject } from '#shell/node/com.ts';
import type { MassaKLibrary } from './massa-k.ts';

/** The names that the maker has given: a real pair of scales corrects them here. */
const DRIVER = 'MassaK.Driver';
const MEMBERS = {
  port: 'Connection',
  open: 'OpenConnection',
  read: 'ReadWeight',
  grams: 'Weight',
  close: 'CloseConnection',
  code: 'ResultCode',
  description: 'ResultCodeDescription',
  version: 'Version',
};

export async function loadMassaKLibrary(): Promise<MassaKLibrary> {
  const driver = await createComObject(DRIVER);
  return {
    version: String(await driver.get(MEMBERS.version)),
    async open(port) {
      await driver.set(MEMBERS.port, port);
      await driver.call(MEMBERS.open);
    },
    // `void` drops what the call returns; MassaK learns of success from `result()` afterwards.
    readWeight: async () => void (await driver.call(MEMBERS.read)),
    weight: async () => Number(await driver.get(MEMBERS.grams)),
    async close() {
      await driver.call(MEMBERS.close);
      // Comes last, as closing the connection still needs the object. The library is of no use
      // after this.
      driver.release();
    },
    result: async () => ({
      code: Number(await driver.get(MEMBERS.code)),
      description: String(await driver.get(MEMBERS.description)),
    }),
  };
}
