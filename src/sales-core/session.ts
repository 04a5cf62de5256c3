import type { SavedSignIn } from '#api/saved-sign-in.ts';
import {
  type ServiceConfiguration,
  type ServicePage,
  ServicePath,
  type ServiceStore,
  type ServiceStoreSettings,
  type SignInAnswer,
} from '#api/service-paths.ts';
import { type ContextParts, createApplicationContext } from '#shared/domain/context.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore } from '#shared/page/store/store.ts';
import { library } from './library.ts';
import { createCashierManager } from './managers/cashier-manager.ts';
import { createFrDriverManager } from './managers/fr-driver-manager.ts';
import { createSettingsManager } from './managers/settings-manager.ts';
import { sessionStore } from './session-state.ts';
import { toRemoteSettings } from './sync/remote-settings.ts';
import { createSynchronisation } from './sync/synchronise.ts';

const { HttpClient, login, storage, api, marksService, utils } = library;

type Candidate = Omit<SavedSignIn, 'store' | 'token'>;
let candidate: Candidate | undefined;
let workstation: Awaited<ReturnType<typeof openWorkstation>> | undefined;

const authorise = (token: string | undefined) => {
  api.connection.authorization = token && `Bearer ${token}`;
};

login.loginFx.use(async ({ username, password }) => {
  const answer = await HttpClient.fetch<SignInAnswer>({
    method: 'POST',
    path: ServicePath.signIn,
    body: { username, password },
  });
  authorise(answer.token);
  candidate = { username, uid: answer.uid, accountId: answer.accountId };
  const { rows } = await HttpClient.fetch<ServicePage<ServiceStore>>({ method: 'GET', path: ServicePath.stores });
  return rows;
});

login.loginFx.done.watch(() => {
  sessionStore.setState({ kind: 'choosing-store', error: '' });
  // The only store needs no choice.
  if (library.components.stores.$selectedStore.getState()) enterStore();
});

/** The page's start: signs in with what was kept, or asks for a sign-in. */
export async function startSession() {
  await utils.initializeRendererSettings();
  marksService.updateCountryInstance(Settings.get.country);
  const saved = await api.savedSignIn.load();
  if (!saved) return sessionStore.setState({ kind: 'signed-out' });
  authorise(saved.token);
  await enter(saved);
}

/** Enters the chosen store; a failure stays on the screen of the choice. */
export function enterStore() {
  const store = library.components.stores.$selectedStore.getState();
  if (!store || !candidate) return;
  runInBackground(attach(candidate, store), 'Не удалось войти в точку продаж');
}

async function attach(account: Candidate, { id, name }: ServiceStore) {
  try {
    const { token } = await HttpClient.fetch<SignInAnswer>({
      method: 'POST',
      path: ServicePath.attach,
      body: { storeId: id },
    });
    authorise(token);
    const signIn = { ...account, token, store: { id, name } };
    await api.savedSignIn.save(signIn);
    await enter(signIn);
  } catch (failure) {
    sessionStore.setState({ kind: 'choosing-store', error: login.errorText(failure as Error) });
  }
}

async function enter(signIn: SavedSignIn) {
  sessionStore.setState({ kind: 'entering', storeName: signIn.store.name });
  workstation = await openWorkstation(signIn);
  await workstation.synchronisation.run();
  await workstation.cashierManager.reload();
  sessionStore.setState({ kind: 'working' });
}

async function openWorkstation({ accountId, store, uid }: SavedSignIn) {
  // Each store has its own shift, drawer and documents on their way.
  const databaseId = `${accountId}_${store.id}`;
  await storage.db.prepareDb(storage.accountDbPath(databaseId));
  await storage.account.initDb(databaseId);
  await storage.setQueryDb(storage.accountConnection);

  const settingsManager = await createSettingsManager();
  if (!settingsManager.hasRemoteSettings()) {
    const [settings, configuration] = await Promise.all([
      HttpClient.fetch<ServiceStoreSettings>({ method: 'GET', path: ServicePath.storeSettings }),
      HttpClient.fetch<ServiceConfiguration>({ method: 'GET', path: ServicePath.configuration }),
    ]);
    await settingsManager.updateRemoteSettings(toRemoteSettings(settings, configuration), () => {});
  }
  const cashierManager = await createCashierManager();
  const frDriverManager = createFrDriverManager(settingsManager);
  const context = createApplicationContext({
    authUid: uid,
    settingsManager,
    cashierManager,
    frDriverManager,
  } as unknown as ContextParts);
  applicationContextService.updateApplicationContext(context);

  if (settingsManager.loadLocalSettings().fr) await frDriverManager.reconnect();
  else if (Settings.get.settingsObject.testRegisterPaper) {
    await frDriverManager.connect({ vendor: 'test', connection: { address: '', port: '', config: {} } });
  }
  const synchronisation = createSynchronisation({
    http: HttpClient,
    db: storage.db,
    sendData: async () => {},
    applyRemoteSettings: (record) => settingsManager.updateRemoteSettings(record, () => {}),
    updateGtins: storage.updateGtins,
    onProgress: (progress) =>
      sessionStore.setState((state) => (state.kind === 'entering' ? { ...state, progress } : state)),
  });
  return { settingsManager, cashierManager, frDriverManager, synchronisation };
}

/** Leaves nothing behind: not in memory, not on the screen, not in a request. */
export async function signOut() {
  await workstation?.synchronisation.stop();
  workstation = undefined;
  appStore.dispatch(logout());
  applicationContextService.updateApplicationContext(undefined);
  authorise(undefined);
  candidate = undefined;
  await api.savedSignIn.forget();
  await storage.account.closeDb();
  sessionStore.setState({ kind: 'signed-out' });
}
