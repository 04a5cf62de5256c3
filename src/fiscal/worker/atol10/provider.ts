/*
 * Connects an ATOL register of generation 10 by opening the driver with the line's settings and
 * letting `Atol10Register.create` read its facts. When the register may be shared, the service's
 * address is tried first and the direct line second.
 */
import { DeviceNotFound } from '../../errors.ts';
import type { FRLogger } from '../logger.ts';
import { lineSettings, NativeProvider } from '../native/provider.ts';
import { SETTINGS, SHARED_REGISTER } from './codes.ts';
import { Atol10Register } from './register.ts';

export class Atol10Provider extends NativeProvider<'atol10'> {
  constructor(libraryPaths: string[], isESPPIoTEnabled: boolean, log: FRLogger) {
    super({
      type: 'atol10',
      libraryPaths,
      async connect(driver, line) {
        const settings = lineSettings(line, SETTINGS);
        log.info(`Подключаемся к ${JSON.stringify(settings)}`);
        const open = () => driver.open(settings);
        if (isESPPIoTEnabled) {
          await driver.open({ ...settings, ...SHARED_REGISTER }).catch((failure) => {
            // Only `DeviceNotFound` leads on to the direct line; another failure ends the
            // connection attempt and reaches the caller.
            if (failure !== DeviceNotFound) throw failure;
            return open();
          });
        } else await open();
        return Atol10Register.create(driver);
      },
    });
  }
}
