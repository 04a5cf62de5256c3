import type { PinpadConnection, PinpadDriver, PinpadDriverProvider } from './contract.ts';

type TestedDriver = PinpadDriver & Required<Pick<PinpadDriver, 'testHostConnection'>>;

/** The provider of a maker whose terminal is there when it answers a test. */
export const createProvider = (
  filename: string,
  driver: (connection?: PinpadConnection) => TestedDriver,
): PinpadDriverProvider => ({
  filename,
  driver,
  async connect(connection) {
    const pinpadDriver = driver(connection);
    await pinpadDriver.testHostConnection();
    return { pinpadDriver, pinpadDevice: { connection } };
  },
});

/** For terminals that are reached over the shop's network. */
export const atAddress =
  (open: (connection: PinpadConnection) => TestedDriver) =>
  (connection?: PinpadConnection): TestedDriver => {
    if (!connection) throw new Error('Не указан адрес терминала');
    return open(connection);
  };
