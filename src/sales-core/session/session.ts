import { apiConnection } from '#api/client.ts';
import { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import type { SavedSignIn } from '#api/saved-sign-in.ts';
import { resetFeatureFlags } from '#maintenance/flags/page/remote.ts';
import { authMetric, startupMetric } from '#maintenance/metrics/page/metrics.ts';
import { setUpdateMessageBoxSuppressed } from '#maintenance/update/page/listeners.ts';
import { afterInitializeApplication, initializeRendererSettings } from '#page/start.ts';
import { notificationConfigClient } from '#page/updates.ts';
import { type Credentials, errorText, loginFx } from '#screens/shell/login/index.ts';
import { register } from '#screens/shell/registration/index.ts';
import { $selectedStore } from '#screens/shell/stores/index.ts';
import { $offline, closeWarning } from '#screens/shell/widgets/index.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { tellSettingsProblem } from '#shared/page/settings/problem.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore } from '#shared/page/store/store.ts';
import { reloadPage } from '#shell/page/desktop-shell.ts';
import { dbApiClient } from '#storage/page/account.ts';
import { showAlert } from '#ui-kit/index.ts';
import { loadLaterViews } from '../Later.tsx';
import { coreTxt } from '../texts/core-txt.ts';
import { refuseWhilePaying } from '../till/refuse-while-paying.ts';
import { attach, bearer, checkPassword, loadStores, registerAccount } from './account.ts';
import { refreshFlags, synchronise } from './connection.ts';
import { tellSignedOut } from './open-database.ts';
import { sessionStore } from './session-state.ts';
import { visit } from './visit.ts';
import { openWorkstation, type Workstation } from './workstation.ts';

async function logIn({ username, password }: Credentials) {
  authMetric.begin();
  const { uid, accountId, token } = await checkPassword({ username, password });
  const rows = await loadStores(token);
  authMetric.mark('credentials_checked', { stores: rows.length > 1 ? 'multi' : undefined });
  visit.account = { username, uid, accountId, token };
  return rows;
}

/** Does what the screens before the work ask for. */
export function answerSignIn() {
  register.use(registerAccount);
  loginFx.use(logIn);
  loginFx.done.watch(({ result }) => {
    sessionStore.setState({ kind: 'choosing-store', error: '', isEntering: false });
    // The only store needs no choice.
    if (result.length === 1) chooseStore();
  });
  closeWarning.use(loadStoresAgain);
}

/** The page's start: signs in with what was kept, or asks for a sign-in. */
export function startSession() {
  startupMetric.mark('app_init_started');
  enterBy(
    async () => {
      await initializeRendererSettings();
      marksService.updateCountryInstance(Settings.get.shopCountry);
      const saved = await savedSignInBusClient.load();
      const notice = await tellSettingsProblem(Boolean(saved));
      if (saved) {
        if (notice) showAlert({ type: 'error', content: notice });
        return goIn(saved);
      }
      // The view of the sign-in comes with the others.
      await loadLaterViews();
      sessionStore.setState({ kind: 'signed-out', notice });
      tellSignedOut();
      offerUpdate();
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

async function loadStoresAgain() {
  try {
    return await loadStores(visit.account!.token);
  } catch (failure) {
    logger.error('Точки продаж не загружены заново', failure);
    return null;
  }
}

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
      authMetric.mark('app_init_started');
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
    offerUpdate();
  });
}

/** Whether this version may still be used is told after the sign-in, which a newer one may be needed for. */
const offerUpdate = () => setUpdateMessageBoxSuppressed(false);

function startWork(workstation: Workstation) {
  sessionStore.setState({ kind: 'working', workstation });
  startupMetric.mark('first_screen', { screen: 'initialized' });
  authMetric.mark('first_screen');
  // After the first screen, but also where the browser finds no idle moment.
  requestIdleCallback(workstation.getDesk().offerLeftOpen, { timeout: 1000 });
  runInBackground(workstation.getDesk().takeLeftCodes(), 'Ожидавшие товары не добавлены');
  runInBackground(workstation.getDesk().checkout.recallLast(), 'Прошлый чек не показан');
  runInBackground(workstation.recover(), 'Незавершённые операции остались открыты');
  refreshFlags();
  afterInitializeApplication();
  runInBackground(notificationConfigClient.initConfigPolling(), 'Оповещения о версиях не показаны');
  startupMetric.mark('ready');
  authMetric.finish();
}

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
