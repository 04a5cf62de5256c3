/*
 * Checks what `createLocalSettings` concludes from the connected register. Each table row gives a
 * register, and `derived` reduces the resulting settings to the country followed by the names of
 * the flags that are true.
 */
import { expect, it } from 'vitest';
import { createLocalSettings, type FiscalRegisterInfo } from './context.ts';
import { DEFAULT_LOCAL_SETTINGS } from './local-settings.fixture.ts';

const derived = (fr?: FiscalRegisterInfo) => {
  const settings = createLocalSettings({ ...DEFAULT_LOCAL_SETTINGS, fr });
  const { isOfflineMode, isFFD_V1_20, FIRMWARE_WITH_CRITICAL_ERROR, partialDisposalEnabled, country } = settings;
  const flags = { isOfflineMode, isFFD_V1_20, FIRMWARE_WITH_CRITICAL_ERROR, partialDisposalEnabled };
  // False flags drop out, and the rest keep the order of `flags`, so a row must list its expected
  // names in that order.
  return [country, ...Object.entries(flags).flatMap(([name, on]) => (on ? name : []))];
};
const register = (type: string, firmwareVersion?: string, device?: string, vendor = type) => ({
  firmwareVersion,
  state: { ffd: { device } },
  settings: { vendor, config: { type } },
});

// The shtrih rows surround the limit: 25.08.2021 becomes "2021-08-25", which sorts before
// "2021-08-26", while the 26th doesn't. Firmware without a date counts as early.
it.each([
  [undefined, [undefined]],
  [register('shtrih', 'C.1:5:25.08.2021'), ['ru', 'partialDisposalEnabled']],
  [register('shtrih', 'C.1:5:26.08.2021'), ['ru']],
  [register('shtrih', 'C.1:5:01.01.2022'), ['ru']],
  [register('shtrih', 'C.1'), ['ru', 'partialDisposalEnabled']],
  [register('shtrih', 'C.1:5:01.01.2022', '1.20', 'shtrikh_kz'), ['kz', 'isFFD_V1_20']],
  [register('pirit', '5.8.30', '1.20'), ['ru', 'isFFD_V1_20', 'partialDisposalEnabled']],
  [register('pirit', undefined, '1.10'), ['ru']],
  [register('atol', '5.8.3'), ['ru', 'FIRMWARE_WITH_CRITICAL_ERROR', 'partialDisposalEnabled']],
  [{ ...register('viki'), isOfflineMode: true }, ['ru', 'isOfflineMode']],
])('the register %j gives %j', (fr, expected) => {
  expect(derived(fr)).toEqual(expected);
});
