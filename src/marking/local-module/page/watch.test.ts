/*
 * Checks the settings that switch the module on, the reading of the login, and the polling with
 * its automatic initialisation. The tests share one application store and one fake module, and
 * fake timers let them step through the schedule. Settings start the poll, the fake's answer
 * decides what it finds, and the slice's state shows the result. Each test ends by signing out,
 * which stops the poll and empties the slice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LocalSettings, RemoteSettings } from '#shared/domain/context.ts';
import { logout } from '#shared/page/store/logout.ts';
import { updateLocalSettings, updateRemoteSettings } from '#shared/page/store/settings.ts';
import { appStore, registerAppMiddleware } from '#shared/page/store/store.ts';
import { HttpCodeIsNotSuccess, Unknown } from '../../check-libraries/local-module/errors.ts';
import type { PiotOfflineModuleStatus } from '../../check-libraries/local-module/status.ts';
import { providePiotClient } from './client.ts';
import { configFromRemoteSettings, isLocalModuleEnabled } from './selectors.ts';
import { chzLocalModuleSlice } from './slice.ts';
import { chzLocalModuleListenerMiddleware } from './watch.ts';

registerAppMiddleware(chzLocalModuleListenerMiddleware);

const ENABLED = {
  isOfflineSaleModeEnabled: true,
  offlineSaleMode: 'ALL',
  isMarkingEnabled: true,
  piotSettings: undefined,
  storeInfo: { storeName: '', organisation: { kktToken: 'token' } },
} as RemoteSettings;
/**
 * An empty object already counts as a connected register; undefined does not.
 */
const WITH_REGISTER = { fr: {} } as LocalSettings;

/** A module whose next answer the test chooses. */
const module = {
  answer: 'READY' as PiotOfflineModuleStatus | Error,
  isInitFailing: false,
  getStatus: vi.fn(async () => {
    // The answer is read at the time of the call, so a test can change it between two polls.
    if (module.answer instanceof Error) throw module.answer;
    return { status: module.answer, version: '1.5.0', lastSyncTimestamp: '5', replicationStatus: null };
  }),
  initialization: vi.fn(async () => {
    if (module.isInitFailing) throw new HttpCodeIsNotSuccess(401, 4010, '');
  }),
};
const state = () => chzLocalModuleSlice.selectSlice(appStore.getState());

beforeEach(() => {
  vi.useFakeTimers();
  // Forgets the calls but keeps the implementations, which the fake still needs.
  vi.clearAllMocks();
  Object.assign(module, { answer: 'READY', isInitFailing: false });
  providePiotClient({ instance: { localModule: module } as never });
});
afterEach(() => {
  // Goes before the return to real timers, so that no poll outlives its test.
  appStore.dispatch(logout());
  vi.useRealTimers();
});

// Each row changes one condition of a working setup. For the register, null means none, while
// undefined falls back to a connected one; the last row needs that to reach its fifth value.
test.each<[string, boolean, Partial<RemoteSettings>, fr?: null, isConfigured?: boolean]>([
  ['all that it needs', true, {}],
  ['no mode', false, { offlineSaleMode: '' }],
  ['only online', false, { offlineSaleMode: 'ONLINE' }],
  ['not for this account', false, { isOfflineSaleModeEnabled: false }],
  ['no marking', false, { isMarkingEnabled: false }],
  ['another service checks', false, { piotSettings: { mode: 'esp' } }],
  ['no register', false, {}, null],
  ['no check yet', false, {}, undefined, false],
])('enabled by the settings: %s', (_name, expected, changes, fr, isConfigured = true) => {
  if (!isConfigured) providePiotClient({ instance: undefined });
  updateRemoteSettings({ ...ENABLED, ...changes });
  updateLocalSettings(fr === null ? ({ fr: undefined } as LocalSettings) : WITH_REGISTER);
  expect(isLocalModuleEnabled()).toBe(expected);
});

// Only the first colon separates: "admin:a:b" splits into three parts, and the last two are joined
// again as "a:b". The Cyrillic row needs UTF-8 decoding, since atob gives one character for each
// byte. Text that is not Base64 makes atob throw, which ends in two empty strings.
test.each([
  [undefined, ['', '']],
  [btoa('admin:a:b'), ['admin', 'a:b']],
  ['0LrQsNGB0YHQsDrRgQ==', ['касса', 'с']],
  ['не Base64', ['', '']],
])('the login out of %j', (auth, expected) => {
  updateRemoteSettings({ ...ENABLED, localModuleSettings: { auth } });
  const { login, password } = configFromRemoteSettings(appStore.getState());
  expect([login, password]).toEqual(expected);
});

test('one poll asks every five seconds, through failures, until the cashier signs out', async () => {
  updateRemoteSettings(ENABLED);
  // The remote settings alone are not enough; the register is still missing.
  expect(module.getStatus).not.toHaveBeenCalled();
  updateLocalSettings(WITH_REGISTER);
  // Repeated on purpose: a second poll beside the first would double the count below.
  updateLocalSettings(WITH_REGISTER);
  await vi.advanceTimersByTimeAsync(0);
  // Drops the question asked at the start, so that ten seconds hold exactly two, at 5 s and 10 s.
  module.getStatus.mockClear();
  module.answer = new Unknown('away');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(module.getStatus).toHaveBeenCalledTimes(2);
  // Unknown has no code of its own and gives 1; the version is left from the earlier READY answer.
  expect(state()).toMatchObject({ status: 'internal_error', errorCode: 1, version: '1.5.0' });

  module.answer = 'SYNC_ERROR';
  await vi.advanceTimersByTimeAsync(5000);
  module.answer = new HttpCodeIsNotSuccess(503, 5030, '');
  await vi.advanceTimersByTimeAsync(5000);
  // The module's own trouble outlasts a failed question: 5030 is recorded, but the status does not
  // become internal_error.
  expect(state()).toMatchObject({ status: 'sync_error', errorCode: 5030 });
  module.answer = 'READY';
  await vi.advanceTimersByTimeAsync(5000);
  expect(state()).toMatchObject({ status: 'ready', errorCode: undefined });

  appStore.dispatch(logout());
  module.getStatus.mockClear();
  // A running poll would have asked four times in this span.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(module.getStatus).not.toHaveBeenCalled();
  expect(state()).toEqual({ isDiagnosticRunning: false, isInitRunning: false, initAttempts: 0 });
});

test('a module that is not configured is initialised, ever more rarely, also after a failure', async () => {
  module.answer = 'NOT_CONFIGURED';
  module.isInitFailing = true;
  updateRemoteSettings(ENABLED);
  updateLocalSettings(WITH_REGISTER);
  // The first pause lasts 4 s, the second 8 s, the third 12 s; the poll asks every 5 s.
  for (const [seconds, attempts] of [
    [0, 1],
    [5, 2],
    [5, 2],
    [5, 3],
    [10, 3],
    [5, 4],
  ] as const) {
    // Polls come at 0, 5, 10 s and so on. The attempt at 5 s is followed by a pause until 13 s, so
    // the poll at 10 s starts nothing and the one at 15 s makes the third. Its pause lasts until
    // 27 s, which leaves the fourth to the poll at 30 s.
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    expect(module.initialization).toHaveBeenCalledTimes(attempts);
  }
  // The code comes from the failed initialisation, since the status question itself succeeded each
  // time.
  expect(state()).toMatchObject({ status: 'not_configured', errorCode: 4010 });
  module.answer = 'READY';
  await vi.advanceTimersByTimeAsync(5000);
  // With the count back at 0, the pauses would begin from the shortest again.
  expect(state()).toMatchObject({ status: 'ready', initAttempts: 0 });
});
