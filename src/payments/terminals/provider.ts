import type { PinpadConnection, PinpadDriver, PinpadDriverProvider } from './contract.ts';

type TestedDriver = PinpadDriver & Required<Pick<PinpadDriver, 'testHostConnection'>>;

/** The provider of a maker whose terminals have an address, and are there when they answer a test. */
export const createProvider = (
  filename: string,
  open: (connection: PinpadConnection) => TestedDriver,
): PinpadDriverProvider => {
  function driver(connection?: PinpadConnection) {
    if (!connection) throw new Error('Не указан адрес терминала');
    return open(connection);
  }
  return {
    filename,
    driver,
    async connect(connection) {
      const pinpadDriver = driver(connection);
      await pinpadDriver.testHostConnection();
      return { pinpadDriver, pinpadDevice: { connection } };
    },
  };
};
