/*
 * Opens an older ATOL register: each setting of the line becomes one native step, then
 * `ApplySingleSettings` makes them count, the device is enabled, and only after that does
 * `AtolRegister.create` read its facts.
 */
import type { AtolStep } from '../native/atol.ts';
import { lineSettings, NativeProvider } from '../native/provider.ts';
import { SETTINGS } from './codes.ts';
import { AtolRegister } from './register.ts';

export class AtolProvider extends NativeProvider<'atol'> {
  constructor(libraryPath: string) {
    super({
      type: 'atol',
      libraryPaths: [libraryPath],
      async connect(driver, line) {
        const settings = Object.entries(lineSettings(line, SETTINGS)).map(
          ([name, value]): AtolStep => ['put_DeviceSingleSettingAsString', name, value],
        );
        await driver.run([...settings, ['ApplySingleSettings'], ['put_DeviceEnabled', 1]]);
        return AtolRegister.create(driver);
      },
    });
  }
}
