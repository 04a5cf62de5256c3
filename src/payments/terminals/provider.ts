import type { PinpadDriver, PinpadDriverProvider } from './contract.ts';

type TestedDriver = PinpadDriver & Required<Pick<PinpadDriver, 'testHostConnection'>>;

/** The provider of a maker whose terminal is there when it answers a test. */
export const createProvider = (
  filename: string,
  driver: (...connection: Parameters<PinpadDriverProvider['driver']>) => TestedDriver,
): PinpadDriverProvider => ({
  filename,
  driver,
  async connect(connection) {
    const pinpadDriver = driver(connection);
    await pinpadDriver.testHostConnection();
    return { pinpadDriver, pinpadDevice: { connection } };
  },
});
