import { apiConnection } from '#api/client.ts';
import { onlineStatusService, syncBusClient } from '#api/page/clients.ts';
import { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import type { SyncType } from '#api/sync/contract.ts';
import { trackOperation } from '#maintenance/error-reports/policy.ts';
import { remoteFeatureFlagsApi } from '#maintenance/flags/page/remote.ts';
import { type Credentials, reloginFx } from '#screens/shell/login/index.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { joined } from '#shared/utils/turns.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { attach, bearer, checkPassword } from './account.ts';
import { statusStore } from './status.ts';
import { visit } from './visit.ts';

const CHECK_AGAIN = 5000;

export const refreshFlags = () =>
  runInBackground(remoteFeatureFlagsApi.refreshRemoteFeatureFlags(), 'Удалённые флаги не загружены');

/** Brings the register up to date while the cashier works on. */
export function synchronise(type: SyncType) {
  const { workstation, end } = visit;
  if (!workstation) return;
  trackOperation('sync', type, () => workstation.synchronise(type), appRandomUUID())
    .then(refreshFlags)
    .catch((failure) => {
      if (!end.signal.aborted) logger.error('Синхронизация не удалась', failure);
    });
}

export const checkConnection = () =>
  runInBackground(onlineStatusService.checkStatus(), 'Проверка связи с сервисом не удалась');

function takeStatus(isOnline: boolean) {
  const { workstation } = visit;
  if (!workstation) return;
  const wasOnline = statusStore.state.isOnline;
  statusStore.setState((status) => ({ ...status, isOnline }));
  if (onlineStatusService.isSignInExpired) return workstation.onAuthExpired();
  if (!isOnline) {
    // One lost answer is no lost connection, and the next regular check is a minute away.
    if (wasOnline !== false) setTimeout(checkConnection, CHECK_AGAIN);
    return;
  }
  workstation.catchUp();
  const { loadedAt, isOutdated, isSyncing } = statusStore.state;
  if (isSyncing) return;
  const isOld = performance.now() - Number(loadedAt) > Settings.get.pingInterval;
  if (wasOnline === false || isOld || isOutdated) synchronise('fast');
}

/** A request has ended otherwise than the cashier reads: he mustn't wait for the next regular check. */
const lookAgain = joined(async () => {
  const isThere = await onlineStatusService.ask().then(
    () => true,
    () => false,
  );
  if (isThere !== statusStore.state.isOnline) await onlineStatusService.checkStatus();
});

function hearRequests() {
  const { send } = apiConnection;
  const hear = (isThere: boolean) => {
    if (visit.workstation && isThere !== statusStore.state.isOnline) {
      runInBackground(lookAgain(), 'Проверка связи с сервисом не удалась');
    }
  };
  apiConnection.send = async (url, init) => {
    try {
      const response = await send(url, init);
      hear(response.status < 500 && response.status !== 401);
      return response;
    } catch (failure) {
      // What nobody needs any more tells nothing.
      if (init.signal?.reason?.name !== 'AbortError') hear(false);
      throw failure;
    }
  };
}

/** A new token for the account at work: another account's would send this one's documents under its own name. */
async function relogin({ username, password }: Credentials) {
  const { signIn, settingsManager } = visit.workstation!;
  const account = await checkPassword({ username, password });
  if (account.accountId !== signIn.accountId) {
    throw new Error(coreTxt('relogin.other-account', { username: signIn.username }));
  }
  const token = await attach(account.token, signIn.store.id);
  apiConnection.authorization = bearer(token);
  await savedSignInBusClient.save({ ...signIn, username, uid: account.uid, token });
  await settingsManager.updateAuthTokenExpired(false);
}

/** Keeps the register in step with the service, from the page's start on. */
export function followConnection() {
  hearRequests();
  onlineStatusService.addOnlineStatusListener(takeStatus);
  syncBusClient.progress.on((progress) => statusStore.setState((status) => ({ ...status, progress })));
  reloginFx.use(relogin);
  reloginFx.done.watch(() => {
    checkConnection();
    synchronise('relogin');
  });
}
