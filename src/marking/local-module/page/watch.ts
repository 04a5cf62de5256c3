/*
 * Two Redux listeners keep the store up to date about the local module. The first starts when
 * remote or local settings are set, asks the client for its status in a loop and dispatches
 * setStatus or setError until logout. The second wakes on each setStatus and dispatches init when
 * the module reports that it isn't configured, with a longer pause the more attempts there have
 * been. They work together only through actions and the slice.
 */
import { createListenerMiddleware, isAnyOf } from '@reduxjs/toolkit';
import { logger } from '#shared/logger/logger.ts';
import { logout } from '#shared/page/store/logout.ts';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import type { AppState } from '#shared/page/store/store.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { codeOfFailure } from './errors.ts';
import { getClient } from './selectors.ts';
import { chzLocalModuleSlice } from './slice.ts';

const CHECK_STATUS_INTERVAL_MILLISECONDS = 5000;
const INIT_ATTEMPTS_DELAY_MULTIPLIER = 4000;
const MAX_INIT_DELAY = 5 * 60 * 1000;
const CALL_INIT_FOR_STATUSES = ['not_configured'];

const { setStatus, setError, setIsInitRunning, init } = chzLocalModuleSlice.actions;

const watch = createListenerMiddleware<AppState>();
export const chzLocalModuleListenerMiddleware = watch.middleware;

/** Each change of the settings begins the poll anew; only the newest one asks. */
watch.startListening({
  matcher: isAnyOf(remoteSettingsSlice.actions.setRemoteSettings, localSettingsSlice.actions.setLocalSettings),
  async effect(_, { cancelActiveListeners, getState, dispatch, fork, condition }) {
    // Comes before the check for a client, so settings that leave none still end the older poll:
    // cancelling a listener run cancels its forks too.
    cancelActiveListeners();
    const client = getClient(getState());
    if (!client) return;
    const describe = () => {
      const { status, errorCode = '' } = chzLocalModuleSlice.selectSlice(getState());
      return `${status} ${errorCode}`;
    };
    const poll = fork(async ({ delay }) => {
      for (;;) {
        const before = describe();
        await client.status().then(
          ({ status, version }) => dispatch(setStatus({ status, version })),
          (error) => dispatch(setError(codeOfFailure(error))),
        );
        if (describe() !== before) logger.info(`Локальный модуль: ${describe()}`);
        await delay(CHECK_STATUS_INTERVAL_MILLISECONDS);
      }
    });
    // Holds the effect open. A fork is cancelled once its listener's effect completes, so without
    // this wait the poll would stop at once.
    await condition(logout.match);
    poll.cancel();
  },
});

/** A module that isn't configured gets itself ready. */
watch.startListening({
  actionCreator: setStatus,
  async effect({ payload }, { getState, dispatch, delay }) {
    const { isInitRunning } = chzLocalModuleSlice.selectSlice(getState());
    if (!CALL_INIT_FOR_STATUSES.includes(payload.status) || isInitRunning || testEnv.IS_CUCUMBER_TESTS) return;
    dispatch(setIsInitRunning(true));
    // Read before init is dispatched, so the pause below rests on the count as it stood before
    // this attempt.
    const { initAttempts } = chzLocalModuleSlice.selectSlice(getState());
    await dispatch(init());
    // The flag stays up through this wait, so the polls that go on meanwhile start no second init.
    // A count of 3 gives 12 s; from 75 on the cap of 300 s holds.
    await delay(Math.min(MAX_INIT_DELAY, INIT_ATTEMPTS_DELAY_MULTIPLIER * initAttempts));
    dispatch(setIsInitRunning(false));
  },
});
