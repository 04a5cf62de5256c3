import { signInAnswer, storesAnswer } from '#api/answers.ts';
import type { SavedSignIn } from '#api/saved-sign-in.ts';
import { type RegistrationRequest, ServicePath } from '#api/service-paths.ts';
import type { SyncType } from '#api/sync/contract.ts';
import { apiConnection, httpClient, onlineStatusService, savedSignInBusClient } from '#page/bridge/api.ts';
import {
  afterInitializeApplication,
  initializeRendererSettings,
  notificationConfigClient,
  reloadPage,
} from '#page/bridge/application.ts';
import { showAlert } from '#page/bridge/kit.ts';
import {
  authMetric,
  remoteFeatureFlagsApi,
  resetFeatureFlags,
  startupMetric,
  trackOperation,
} from '#page/bridge/maintenance.ts';
import {
  $offline,
  $selectedStore,
  closeWarning,
  errorText,
  getRegistrationRegion,
  loginFx,
  register,
  reloginFx,
} from '#page/bridge/shell-screens.ts';
import { dbApiClient } from '#page/bridge/storage.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { tellSettingsProblem } from '#shared/page/settings/problem.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore } from '#shared/page/store/store.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { anything, type Reader } from '#shared/utils/json.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { refuseWhilePaying } from '../till/refuse-while-paying.ts';
import { sessionStore } from './session-state.ts';
import { statusStore } from './status.ts';
import { openWorkstation, type Workstation } from './workstation.ts';

/** Who has given the right password and has not chosen a store yet. */
type Account = Omit<SavedSignIn, 'store'>;

/** What lives from one sign-in to its sign-out, with which this page ends. */
type Visit = {
  end: AbortController;
  account?: Account;
  /** The way into the store: the sign-out waits for its end. */
  entering?: Promise<void>;
  workstation?: Workstation;
};
const visit: Visit = { end: new AbortController() };

const CHECK_AGAIN = 5000;
/** Nothing can be pressed while the service is asked. */
const ANSWER_LIMIT = 20_000;

const bearer = (token: string) => `Bearer ${token}`;

/** Asks with a token of its own: the shared one signs the requests of the store at work, all the time. */
function ask<Answer>(
  method: 'GET' | 'POST',
  path: string,
  read: Reader<Answer>,
  { token, body }: { token?: string; body?: unknown },
) {
  const headers = token === undefined ? undefined : { Authorization: bearer(token) };
  return httpClient.fetch({ method, path, body, headers }, { signal: visit.end.signal, limit: ANSWER_LIMIT, read });
}

const checkPassword = (body: { username: string; password: string }) =>
  ask('POST', ServicePath.signIn, signInAnswer, { body });

/** Answers the token that names the store too. */
async function attach(token: string, storeId: string): Promise<string> {
  return (await ask('POST', ServicePath.attach, signInAnswer, { token, body: { storeId } })).token;
}

const loadStores = async (token: string) => (await ask('GET', ServicePath.stores, storesAnswer, { token })).rows;

loginFx.use(async ({ username, password }) => {
  authMetric.begin();
  const { uid, accountId, token } = await checkPassword({ username, password });
  const rows = await loadStores(token);
  authMetric.mark('credentials_checked', { stores: rows.length > 1 ? 'multi' : undefined });
  visit.account = { username, uid, accountId, token };
  return rows;
});

loginFx.done.watch(({ result }) => {
  sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: false });
  // The only store needs no choice.
  if (result.length === 1) chooseStore();
});

register.use(async (form) => {
  const body: RegistrationRequest = { ...form, region: getRegistrationRegion(form.country) };
  await ask('POST', ServicePath.registration, anything, { body });
});

/** A new token for the account at work: another account's would send this one's documents under its own name. */
reloginFx.use(async ({ username, password }) => {
  const { signIn, settingsManager } = visit.workstation!;
  const account = await checkPassword({ username, password });
  if (account.accountId !== signIn.accountId) {
    throw new Error(coreTxt('relogin.other-account', { username: signIn.username }));
  }
  const token = await attach(account.token, signIn.store.id);
  apiConnection.authorization = bearer(token);
  await savedSignInBusClient.save({ ...signIn, username, uid: account.uid, token });
  await settingsManager.updateAuthTokenExpired(false);
});
reloginFx.done.watch(() => {
  checkConnection();
  synchronise('relogin');
});

/** The page's start: signs in with what was kept, or asks for a sign-in. */
export function startSession() {
  startupMetric.mark('app_init_started');
  enterBy(
    async () => {
      await initializeRendererSettings();
      marksService.updateCountryInstance(Settings.get.country);
      const [saved, notice] = await Promise.all([savedSignInBusClient.load(), tellSettingsProblem()]);
      if (saved) {
        if (notice) showAlert({ type: 'error', content: notice });
        return goIn(saved);
      }
      sessionStore.setState({ kind: 'signed-out', notice });
      startupMetric.mark('first_screen', { screen: 'login' });
      startupMetric.mark('ready');
    },
    (error) => sessionStore.setState({ kind: 'loading', storeName: '', error, retry: startSession }),
  );
}

/** Two registers in one store spoil each other's shift: one that was at work just now is told first. */
export function chooseStore() {
  if ($offline.getState() === '') enterStore();
  else sessionStore.setState({ kind: 'warned' });
}

closeWarning.use(async () => {
  try {
    return await loadStores(visit.account!.token);
  } catch (failure) {
    logger.error('Точки продаж не загружены заново', failure);
    return null;
  }
});

/** Back from the warning, to the stores as they are by now. */
export async function chooseAgain() {
  await closeWarning();
  sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: false });
}

/** Enters the chosen store; a failure stays on the screen of the choice. */
export function enterStore() {
  const store = $selectedStore.getState();
  const { account } = visit;
  if (!store || !account) return;
  sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: true });
  authMetric.mark('store_selected');
  enterBy(
    async () => {
      const token = await attach(account.token, store.id);
      authMetric.mark('store_attached');
      const signIn = { ...account, token, store: { id: store.id, name: store.name } };
      visit.workstation = await open(signIn, false);
      // The store's database remembers how the last sign-in has ended.
      await visit.workstation.settingsManager.updateAuthTokenExpired(false);
      await savedSignInBusClient.save(signIn);
      goIn(signIn);
    },
    (error) => sessionStore.setState({ kind: 'choosing-store', error, isEntering: false }),
  );
}

function open(signIn: SavedSignIn, isKnown: boolean) {
  apiConnection.authorization = bearer(signIn.token);
  return openWorkstation(signIn, visit.end.signal, isKnown);
}

/** Opens the store's register: at once when its goods are here, else after the first load of them. */
function goIn(signIn: SavedSignIn) {
  const storeName = signIn.store.name;
  const retry = () => goIn(signIn);
  enterBy(
    async () => {
      visit.workstation ??= await open(signIn, true);
      const { workstation } = visit;
      const { settingsManager, cashierManager } = workstation;
      const isFirstTime = settingsManager.loadLocalSettings().lastSyncDate === undefined || cashierManager.isEmpty();
      visit.end.signal.throwIfAborted();
      if (isFirstTime) {
        sessionStore.setState({ kind: 'loading', storeName, error: '', retry });
        authMetric.mark('sync_started');
        await workstation.synchronise('auth');
        authMetric.mark('sync_finished');
        if (cashierManager.isEmpty()) throw new Error(coreTxt('entering.no-cashiers'));
      }
      visit.end.signal.throwIfAborted();
      startWork(workstation);
      if (!isFirstTime) synchronise('auth');
    },
    (error) => sessionStore.setState({ kind: 'loading', storeName, error, retry }),
  );
}

/** One way into the store, which the sign-out can end. */
function enterBy(steps: () => Promise<void>, showFailure: (text: string) => void) {
  const { signal } = visit.end;
  visit.entering = steps().catch((failure: Error) => {
    if (signal.aborted) return;
    logger.error('Не удалось войти в точку продаж', failure);
    showFailure(errorText(failure));
  });
}

function startWork(workstation: Workstation) {
  sessionStore.setState({ kind: 'working', workstation });
  startupMetric.mark('first_screen', { screen: 'initialized' });
  authMetric.mark('first_screen');
  runInBackground(workstation.recover(), 'Незавершённые операции остались открыты');
  refreshFlags();
  afterInitializeApplication();
  runInBackground(notificationConfigClient.initConfigPolling(), 'Оповещения о версиях не показаны');
  startupMetric.mark('ready');
  authMetric.finish();
}

const refreshFlags = () =>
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

const checkConnection = () =>
  runInBackground(onlineStatusService.checkStatus(), 'Проверка связи с сервисом не удалась');

onlineStatusService.addOnlineStatusListener((isOnline) => {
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
  const { lastSyncDate } = workstation.settingsManager.loadLocalSettings();
  const isOld = Date.now() - Number(lastSyncDate) > Settings.get.pingInterval;
  if (wasOnline === false || isOld || statusStore.state.isOutdated) synchronise('fast');
});

/** Leaves nothing behind: not in the database, not in a request, and in memory not even what others have kept. */
export async function signOut() {
  refuseWhilePaying();
  const { end, entering, workstation } = visit;
  end.abort();
  sessionStore.setState({ kind: 'starting' });
  // A load under way ends with its synchronisation.
  await workstation?.close().catch((failure) => logger.error('Рабочее место закрыто не до конца', failure));
  await entering;
  appStore.dispatch(logout());
  applicationContextService.updateApplicationContext(undefined);
  apiConnection.authorization = undefined;
  try {
    await savedSignInBusClient.forget();
    await resetFeatureFlags();
    await dbApiClient.closeDb();
  } finally {
    await reloadPage();
  }
}
