/*
 * Opens the connection to a Pirit register: the line settings become a port name and a speed, the
 * port is opened, the session of commands started, and then the register is built on the driver.
 */
import type { FRLogger } from '../logger.ts';
import { lineSettings, NativeProvider } from '../native/provider.ts';
import { PORTS } from './codes.ts';
import { PiritRegister } from './register.ts';

export class PiritProvider extends NativeProvider<'pirit'> {
  constructor(libraryPath: string, olderLibraryPath: string, log: FRLogger) {
    super({
      type: 'pirit',
      libraryPaths: [libraryPath, olderLibraryPath],
      async connect(driver, line) {
        const { name, speed } = lineSettings(line, PORTS);
        log.info(`Подключаемся к ${name}`);
        await driver.openPort(name, speed);
        await driver.commandStart();
        return PiritRegister.create(driver);
      },
    });
  }
}
