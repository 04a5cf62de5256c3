/*
 * Runs the diagnostic screen and the notification in a real browser against the real store, with
 * only the checks themselves replaced. The first test follows one run from the click through the
 * result to the copied text, and holds the run open to see the state in between. The second
 * changes the polled status and the feature flag and watches the notice come and go. Interval
 * timers and the date are faked, so that a minute can pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setFeatureFlag } from '#maintenance/flags/page/flags.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { appStore } from '#shared/page/store/store.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import type { PiotDiagnosticResult } from '../result.ts';
import { PIoTDiagnosticScreen } from './PIoTDiagnosticScreen.tsx';
import { PiotUnavailableNotification } from './PiotUnavailableNotification.tsx';
import { piotDiagnosticSlice } from './slice.ts';

/**
 * Hoisted because `vi.mock` is moved above the imports and needs this object by then.
 */
const run = vi.hoisted(() => ({ runDiagnosticChecks: vi.fn() }));
vi.mock('./run.ts', () => run);

const sources = {
  readFr: () => undefined,
  readApp: () => ({ isShiftOpen: true, os: 'Windows x64', version: '1.0.0' }),
  readHost: () => 'localhost',
};
/**
 * A mixed result: the ESM failed, the register answered, and its connection holds a password that
 * must not be copied.
 */
const result = (): PiotDiagnosticResult => ({
  completedAt: new Date().toISOString(),
  esm: { status: 'error', error: { httpStatus: -1, message: '' } },
  fr: {
    status: 'ok',
    data: {
      sn: '00107',
      settings: {
        vendor: 'viki',
        config: { type: 'pirit', connection: { port: 1, password: 'secret-of-the-register' } },
      },
    },
  },
  app: sources.readApp(),
});

beforeEach(() => {
  // The expectations below compare Russian wording.
  updateAppLanguage('ru');
  // `setTimeout` stays real, because waiting for elements to appear depends on it.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
});
afterEach(() => vi.useRealTimers());

test('shows what a run has found, how long ago, and copies it without a password', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  // Replaced by the promise's own `resolve` once the run starts; calling it ends the run at a
  // chosen moment.
  let finish = (_: unknown) => {};
  run.runDiagnosticChecks.mockImplementation(
    () =>
      new Promise((resolve) => {
        finish = resolve;
      }),
  );
  const screen = await render(
    <AppStoreProvider>
      <PIoTDiagnosticScreen {...sources} />
      <AlertContainer />
    </AppStoreProvider>,
  );
  await expect.element(page.getByText('Проверки ещё не было')).toBeVisible();
  // Before the first run there is no result, hence no section.
  expect(page.getByRole('region').elements()).toEqual([]);

  await page.getByRole('button', { name: 'Проверить' }).click();
  // The button stays enabled during a run, so this second click does land; the next line shows
  // that it starts no second run.
  await page.getByRole('button', { name: 'Проверяем…' }).click();
  expect(run.runDiagnosticChecks).toHaveBeenCalledTimes(1);
  finish(result());
  await expect.element(page.getByText('Последняя проверка: только что')).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'ККТ' })).toHaveTextContent('Заводской номер00107');
  // The ESM is the only failed check in `result()`, so the alert speaks of it.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Сервис не ответил вовремя');
  // One full interval of `LastCheckText`: the faked date moves along with the timer, so the redraw
  // finds a minute gone.
  vi.advanceTimersByTime(60_000);
  await expect.element(page.getByText('Последняя проверка: 1 минуту назад')).toBeVisible();

  await page.getByRole('button', { name: 'Скопировать' }).click();
  await expect.element(page.getByText('Результат скопирован')).toBeVisible();
  expect(JSON.parse(copied.mock.lastCall![0])).toMatchObject({ fr: { data: { sn: '00107' } } });
  // Part of the register's password, which `maskSecrets` has to remove while the serial number
  // above stays.
  expect(copied.mock.lastCall![0]).not.toContain('secret');

  await screen.unmount();
  // The redraw timer must end with the component, or it would go on firing after the screen is
  // closed.
  expect(vi.getTimerCount()).toBe(0);
});

test('warns only while the service is away and its flag is on', async () => {
  const { setPiotErrorStatus, setPiotOkStatus } = piotDiagnosticSlice.actions;
  const notice = page.getByTestId('piot-notice');
  // Set before rendering, so the notice has to read the status already in the store.
  appStore.dispatch(setPiotErrorStatus());
  await render(
    <AppStoreProvider>
      <PiotUnavailableNotification />
    </AppStoreProvider>,
  );
  await expect.element(notice).toBeVisible();
  // No details handler was passed, so no button may appear.
  expect(notice.getByRole('button').elements()).toEqual([]);
  // The status is still an error here: the flag alone hides the notice and brings it back.
  setFeatureFlag('piotUnavailableNotification', false);
  await expect.element(notice).not.toBeInTheDocument();
  setFeatureFlag('piotUnavailableNotification', true);
  await expect.element(notice).toBeVisible();
  appStore.dispatch(setPiotOkStatus());
  await expect.element(notice).not.toBeInTheDocument();
});
