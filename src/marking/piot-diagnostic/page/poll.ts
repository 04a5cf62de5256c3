/*
 * Keeps the store informed whether the local service answers. Each arrival of remote settings ends
 * the previous polling and, if marking is on in ESP mode, starts a loop that runs until logout;
 * otherwise the status is reset. Any answer below 500 counts as there, so a 404 does and a 503 or
 * a timeout doesn't.
 */
import { createListenerMiddleware } from '@reduxjs/toolkit';
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import { PioTMode } from '#shared/domain/context.ts';
import { logout } from '#shared/page/store/logout.ts';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import type { AppState } from '#shared/page/store/store.ts';
import { normalizeHost } from '#shared/utils/addresses.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { ESP_DEFAULT_HOST } from '../../marks-check/piot-sdk.ts';
import { piotDiagnosticSlice } from './slice.ts';

const INTERVAL = 60_000;
const TIMEOUT = 5000;

const { setPiotOkStatus, setPiotErrorStatus, resetPiotStatus } = piotDiagnosticSlice.actions;

/** Past the check's own client, whose calls wait for each other. Whatever answers sensibly is there. */
const answers = (host: string) =>
  shellFetch(`${normalizeHost(host, 'https')}/api/v2/info`, { signal: AbortSignal.timeout(TIMEOUT) }).then(
    ({ status }) => status < 500,
    () => false,
  );

const poll = createListenerMiddleware<AppState>();
export const piotPollMiddleware = poll.middleware;

/** Asks whether the service on the workstation is there, so that the cashier hears of it before the next scan. */
poll.startListening({
  actionCreator: remoteSettingsSlice.actions.setRemoteSettings,
  async effect(_, { cancelActiveListeners, getState, dispatch, fork, condition }) {
    // Settings may arrive repeatedly; without this each arrival would add one more loop, possibly
    // asking an old host.
    cancelActiveListeners();
    const { isMarkingEnabled, piotSettings } = remoteSettingsSlice.selectSlice(getState());
    if (!isMarkingEnabled || piotSettings?.mode !== PioTMode.ESP) {
      dispatch(resetPiotStatus());
      return;
    }
    const asking = fork(async ({ delay, pause }) => {
      for (;;) {
        // Looked at in each round, so switching the flag takes effect within a minute without new
        // settings.
        if (isFeatureFlagEnabled('piotUnavailableNotification')) {
          // `pause` rejects once the task is cancelled, so a late answer can't overwrite the
          // status after a logout.
          const isThere = await pause(answers(piotSettings.host || ESP_DEFAULT_HOST));
          dispatch(isThere ? setPiotOkStatus() : setPiotErrorStatus());
        }
        // Counted from the answer: with a request that times out, rounds start about 65 seconds
        // apart.
        await delay(INTERVAL);
      }
    });
    // Keeps the effect alive, since a listener that completes cancels its forks.
    await condition(logout.match);
    asking.cancel();
  },
});
