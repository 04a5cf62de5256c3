/*
 * Checks how the page's settings load and change, with the main process replaced by mocks. The
 * settings module keeps its record, its load and its listener between the tests, so the second
 * test starts from what the first has loaded.
 */
import { expect, it, vi } from 'vitest';
import { DEFAULT_RETAIL_SETTINGS as DEFAULTS, type RetailSettings } from '#shared/settings/defaults.ts';
import { initializeSettings, Settings, updateSettings } from './settings.ts';

/**
 * `vi.mock` is moved above the imports, so the mocks it uses must be hoisted too.
 */
const main = vi.hoisted(() => ({
  getSettings: vi.fn(),
  updateSettings: vi.fn(),
  changed: { on: vi.fn<(listener: (record: object) => void) => void>() },
}));
vi.mock('#shared/page/bus-clients.ts', () => ({ settingsBusClient: main, persistDataBusClient: {} }));

it('loads once, and again after a failure', async () => {
  main.getSettings.mockRejectedValueOnce(new Error('too early')).mockResolvedValue({ ...DEFAULTS, httpTimeout: 7 });
  // Both callers share one promise: one request, and both fail. The failure clears it, so the next
  // call asks again.
  await expect(Promise.all([initializeSettings(), initializeSettings()])).rejects.toThrow('too early');
  expect(main.getSettings).toHaveBeenCalledTimes(1);
  await initializeSettings();
  expect(Settings.get.httpTimeout).toBe(7000);
  // Two loads, but one listener; a second would apply each change twice.
  expect(main.changed.on).toHaveBeenCalledTimes(1);
});

it('takes back a change that failed, and keeps what another window changed meanwhile', async () => {
  await initializeSettings();
  const announce = (record: RetailSettings) => main.changed.on.mock.calls[0]![0](record);
  // Another window's change arrives while this one is unanswered: kz is laid over the announced
  // record, which brings uz. After the failure only kz goes.
  main.updateSettings.mockImplementationOnce(async () => {
    announce({ ...DEFAULTS, language: 'uz' });
    expect(Settings.get.settingsObject).toMatchObject({ country: 'kz', language: 'uz' });
    throw new Error('disk full');
  });
  const update = updateSettings('country', 'kz');
  expect(Settings.get.isCountryKz).toBe(true);
  await expect(update).rejects.toThrow('disk full');
  expect(Settings.get.settingsObject).toMatchObject({ country: 'ru', language: 'uz' });
});
