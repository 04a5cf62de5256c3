import type { SavedSignIn } from '#api/saved-sign-in.ts';
import { type ServicePage, ServicePath, type ServiceStore, type SignInAnswer } from '#api/service-paths.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore } from '#shared/page/store/store.ts';
import { library } from './library.ts';
import { sessionStore } from './session-state.ts';
import { statusStore } from './status.ts';
import { coreTxt } from './texts/core-txt.ts';
import { openWorkstation, type Workstation } from './workstation.ts';

const { HttpClient, api, components, login, marksService, metrics, storage, utils } = library;
const { startupMetric, authMetric } = metrics;

/** Who has given the right password and has not chosen a store yet. */
type Account = Omit<SavedSignIn, 'store' | 'token'>;

/** What lives from one sign-in to its sign-out, with which this page ends. */
type Visit = {
  end: AbortController;
  account?: Account;
  /** The way into the store: the sign-out waits for its end. */
  entering?: Promise<void>;
  workstation?: Workstation;
};
const visit: Visit = { end: new AbortController() };

function authorise(token: string | undefined) {
  api.connection.authorization = token && `Bearer ${token}`;
}

async function ask(path: string, body: unknown): Promise<SignInAnswer> {
  const answer = await HttpClient.fetch<SignInAnswer>({ method: 'POST', path, body }, { signal: visit.end.signal });
  authorise(answer.token);
  return answer;
}

login.loginFx.use(async ({ username, password }) => {
  authMetric.begin();
  const { uid, accountId } = await ask(ServicePath.signIn, { username, password });
  authMetric.mark('credentials_checked');
  visit.account = { username, uid, accountId };
  const { rows } = await HttpClient.fetch<ServicePage<ServiceStore>>({ method: 'GET', path: ServicePath.stores });
  return rows;
});

login.loginFx.done.watch(({ result }) => {
  sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: false });
  if (result.length > 1) authMetric.mark('store_choice', { stores: 'multi' });
  // The only store needs no choice.
  else if (result.length === 1) enterStore();
});

/** A new token for the account at work: another account's would send this one's documents under its own name. */
login.reloginFx.use(async ({ username, password }) => {
  const { signIn, settingsManager } = visit.workstation!;
  const before = api.connection.authorization;
  try {
    const { accountId } = await ask(ServicePath.signIn, { username, password });
    if (accountId !== signIn.accountId) {
      throw new Error(coreTxt('relogin.other-account', { username: signIn.username }));
    }
    const { token } = await ask(ServicePath.attach, { storeId: signIn.store.id });
    await api.savedSignIn.save({ ...signIn, username, token });
    await settingsManager.updateAuthTokenExpired(false);
  } catch (failure) {
    api.connection.authorization = before;
    throw failure;
  }
});
login.reloginFx.done.watch(() => synchronise());

/** The page's start: signs in with what was kept, or asks for a sign-in. */
export async function startSession() {
  startupMetric.mark('app_init_started');
  await utils.initializeRendererSettings();
  marksService.updateCountryInstance(Settings.get.country);
  const saved = await api.savedSignIn.load();
  if (saved) {
    authorise(saved.token);
    return goIn(saved);
  }
  sessionStore.setState({ kind: 'signed-out' });
  startupMetric.mark('first_screen', { screen: 'login' });
  startupMetric.mark('ready');
}

/** Enters the chosen store; a failure stays on the screen of the choice. */
export function enterStore() {
  const store = components.stores.$selectedStore.getState();
  const { account } = visit;
  if (!store || !account) return;
  sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: true });
  authMetric.mark('store_selected');
  enterBy(
    async () => {
      const { token } = await ask(ServicePath.attach, { storeId: store.id });
      authMetric.mark('store_attached');
      const signIn = { ...account, token, store: { id: store.id, name: store.name } };
      visit.workstation = await openWorkstation(signIn, visit.end.signal);
      await api.savedSignIn.save(signIn);
      goIn(signIn);
    },
    (error) => sessionStore.setState({ kind: 'choosing-store', error, isEntering: false }),
  );
}

/** Opens the store's register: at once when its goods are here, else after the first load of them. */
export function goIn(signIn: SavedSignIn) {
  const storeName = signIn.store.name;
  const retry = () => goIn(signIn);
  enterBy(
    async () => {
      visit.workstation ??= await openWorkstation(signIn, visit.end.signal);
      const { workstation } = visit;
      const isFirstTime = workstation.settingsManager.loadLocalSettings().lastSyncDate === undefined;
      visit.end.signal.throwIfAborted();
      if (isFirstTime) {
        sessionStore.setState({ kind: 'loading', storeName, error: '', retry });
        await workstation.synchronise();
      }
      visit.end.signal.throwIfAborted();
      startWork(workstation);
      if (!isFirstTime) synchronise();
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
    showFailure(login.errorText(failure));
  });
}

function startWork(workstation: Workstation) {
  sessionStore.setState({ kind: 'working', workstation });
  startupMetric.mark('first_screen', { screen: 'initialized' });
  authMetric.mark('first_screen');
  runInBackground(workstation.recover(), 'Незавершённые операции остались открыты');
  utils.afterInitializeApplication();
  startupMetric.mark('ready');
  authMetric.finish();
}

/** Brings the register up to date while the cashier works on. */
export function synchronise(isFull = false) {
  const { workstation, end } = visit;
  workstation?.synchronise(isFull).catch((failure) => {
    if (!end.signal.aborted) logger.error('Синхронизация не удалась', failure);
  });
}

api.onlineStatusService.addOnlineStatusListener((isOnline) => {
  const { workstation } = visit;
  if (!workstation) return;
  const wasOnline = statusStore.state.isOnline;
  statusStore.setState((status) => ({ ...status, isOnline }));
  if (!isOnline) return;
  workstation.sendDocuments();
  const { lastSyncDate } = workstation.settingsManager.loadLocalSettings();
  const isOld = Date.now() - Number(lastSyncDate) > Settings.get.pingInterval;
  if (wasOnline === false || isOld) synchronise();
});

/** Leaves nothing behind: not in the database, not in a request, and in memory not even what others have kept. */
export async function signOut() {
  const { end, entering, workstation } = visit;
  end.abort();
  sessionStore.setState({ kind: 'starting' });
  // A load under way ends with its synchronisation.
  await workstation?.close().catch((failure) => logger.error('Рабочее место закрыто не до конца', failure));
  await entering;
  appStore.dispatch(logout());
  applicationContextService.updateApplicationContext(undefined);
  authorise(undefined);
  await api.savedSignIn.forget();
  await storage.account.closeDb();
  await utils.reloadPage();
}
