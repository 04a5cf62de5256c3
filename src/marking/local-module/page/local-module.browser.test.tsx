/*
 * Drives the diagnostic screen in a real browser against a fake module. Settings go into the store
 * first, then the screen is rendered, and one test walks through a diagnostic with answers, a
 * diagnostic without them and a failed initialisation. The steps build on each other: the flag
 * isStopped, shared by the fake's methods, is switched halfway and stays on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { LocalSettings, RemoteSettings } from '#shared/domain/context.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { updateLocalSettings, updateRemoteSettings } from '#shared/page/store/settings.ts';
import { registerAppMiddleware } from '#shared/page/store/store.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import { Unknown } from '../../check-libraries/local-module/errors.ts';
import { providePiotClient } from './client.ts';
import { LmChzDiagnosticScreen } from './LmChzDiagnosticScreen.tsx';
import { chzLocalModuleListenerMiddleware } from './watch.ts';

// Registered before the settings are dispatched, since a listener reacts only to actions that pass
// through it.
registerAppMiddleware(chzLocalModuleListenerMiddleware);

const LISTS = { blockedCis: { localDocCount: '120', serverDocCount: '120', timeLagTimestamp: '0' } };
const status = { status: 'READY', version: '1.5.0', lastSyncTimestamp: '5', inst: 'i', replicationStatus: LISTS };
const module = {
  isStopped: false,
  // Reads the flag at each call, so the same client starts to fail as soon as the test stops the
  // module.
  answer: <T,>(value: T) => (module.isStopped ? Promise.reject(new Unknown('stopped')) : Promise.resolve(value)),
  getStatus: () => module.answer(status),
  statsJson: () => module.answer('{"checks":7}'),
  configJson: () => module.answer('{"port":5995,"token":"secret-of-the-shop"}'),
  initialization: () => module.answer(undefined),
};

// The locators below look for Russian texts.
beforeEach(() => updateAppLanguage('ru'));

test('the diagnostic is run and copied, and run again with the module stopped', async () => {
  // Replaces the real clipboard, so that the copied text can be read back from the mock.
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  providePiotClient({ instance: { localModule: module } as never });
  // An empty fr is enough for the register to count as connected.
  updateLocalSettings({ fr: {} } as LocalSettings);
  updateRemoteSettings({
    isOfflineSaleModeEnabled: true,
    offlineSaleMode: 'ALL',
    isMarkingEnabled: true,
    localModuleSettings: { url: '10.0.0.5:5995', auth: btoa('admin:password-of-the-module') },
    storeInfo: { storeName: '', organisation: { kktToken: 'token' } },
  } as RemoteSettings);
  await render(
    <AppStoreProvider>
      <LmChzDiagnosticScreen />
      <AlertContainer />
    </AppStoreProvider>,
  );
  await expect.element(page.getByText('Модуль работает')).toBeVisible();
  const button = page.getByRole('button', { name: 'Проверить модуль' });
  await button.click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByText('"checks": 7')).toBeVisible();
  await dialog.getByRole('button', { name: 'Скопировать' }).click();
  await expect.element(page.getByText('Диагностика скопирована')).toBeVisible();
  const text = copied.mock.lastCall![0];
  expect(text).toContain('HTTP status: "200 OK"');
  expect(text).toContain('"port": 5995');
  // Neither the token in the module's configuration nor the password from the settings may reach
  // the clipboard.
  expect(text).not.toMatch(/secret|password-of|cGFzc/);

  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  module.isStopped = true;
  await button.click();
  await expect.element(dialog).toBeVisible();
  // Each of the three calls fails on its own, yet the diagnostic completes and shows an error in
  // each place.
  expect(dialog.getByText('Unknown').elements()).toHaveLength(3);
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toBeEnabled();

  await page.getByText('инициализируйте его заново').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Инициализировать' }).click();
  // The exact match leaves out the status notice, which can hold the same sentence after "Модуль
  // не работает. ".
  await expect
    .element(page.getByText('Нет связи с локальным модулем. Проверьте, что он запущен', { exact: true }))
    .toBeVisible();
});
