/*
 * Runs the update screens in a real browser with the bus client mocked. The first test uses the
 * real store and plays the updater's part by dispatching its actions, so the order of the
 * dispatches is the story being tested. The second starts the quick update from the keyboard and
 * cancels it while it runs.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { appStore } from '#shared/page/store/store.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { actions } from '../page/state.ts';
import { BlockedVersionModal } from './BlockedVersionModal.tsx';
import { UpdateAppChecker } from './UpdateAppChecker.tsx';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory could not read an ordinary
 * constant yet. `quickUpdate` never settles, so the download is still running when the test
 * cancels it.
 */
const bus = vi.hoisted(() => ({
  checkForUpdates: vi.fn(async () => {}),
  downloadUpdate: vi.fn(async () => {}),
  quitAndInstall: vi.fn(async () => {}),
  quickUpdate: vi.fn((): Promise<boolean> => new Promise(() => {})),
}));
vi.mock('../page/client.ts', () => ({ updateAppBusClient: bus }));

// Forgets the calls but keeps the implementations, so each `toHaveBeenCalledOnce` counts its own
// test alone.
afterEach(() => vi.clearAllMocks());

/**
 * Has no name on purpose of strictness: an action on it fails if a second button is on the page.
 */
const button = () => page.getByRole('button');
const text = (part: string) => expect.element(page.getByText(part)).toBeVisible();

test('one button leads from the check to the new version', async () => {
  await render(
    <AppStoreProvider>
      <UpdateAppChecker />
    </AppStoreProvider>,
  );
  // A failed check comes before any successful one, so the card may not claim that the version is
  // current.
  appStore.dispatch(actions.updateError({ message: 'ENOTFOUND' }));
  await text('Есть ли новая версия, пока неизвестно');
  appStore.dispatch(actions.updateNotAvailable());
  await text('Касса актуальна');
  await button().click();
  expect(bus.checkForUpdates).toHaveBeenCalledOnce();

  appStore.dispatch(actions.checkingForUpdate());
  await expect.element(button()).toBeDisabled();
  appStore.dispatch(actions.updateAvailable({ version: '4.356' }));
  // Fails just the first download; the second click gets the default that resolves.
  bus.downloadUpdate.mockRejectedValueOnce(new Error('ECONNRESET'));
  await button().click();
  // The card says what to do, and the button does it.
  await text('Когда появится доступ, скачивание возобновится');
  await button().click();
  appStore.dispatch(actions.downloadProgress({ percent: 42 }));
  await expect.element(button()).toHaveTextContent('Скачиваем обновление... 42%');
  appStore.dispatch(actions.updateDownloaded({ version: '4.356' }));

  // A later check, and its failure, don't take the downloaded version away.
  appStore.dispatch(actions.checkingForUpdate());
  appStore.dispatch(actions.updateError({ message: 'ENOTFOUND' }));
  await expect.element(button()).toHaveTextContent('Обновить сейчас');
  await button().click();
  expect(bus.quitAndInstall).toHaveBeenCalledOnce();
});

test('a blocked version offers the update alone, and the way back from its download', async () => {
  // Fixes the platform, so that the button starts the quick update on a Linux machine too, and not
  // the instructions.
  const platform = vi.spyOn(systemService, 'platform', 'get').mockReturnValue('win32');
  await render(<BlockedVersionModal open />);
  await expect.element(button()).toHaveFocus();
  // Enter reaches `quickUpdate` only if Escape left the window open and Tab kept the focus on its
  // one button.
  await userEvent.keyboard('{Escape}{Tab}{Enter}');
  expect(bus.quickUpdate).toHaveBeenCalledOnce();
  await text('Скачивается новая версия Кассы.');
  await page.getByRole('button', { name: 'Отменить' }).click();
  await text('Требуется обновление');
  // Restored by hand, since clearing the mocks would leave the getter replaced.
  platform.mockRestore();
});
