/*
 * Draws the one screen that the session's state calls for and sets the services around it going.
 * While statusStore has a preparation, Screen shows that; otherwise the kind in sessionStore
 * decides. Views wrapped in Later come from a chunk of their own, whose source is handed over
 * before anything is drawn. The first visible screen sets off proveVersion, which waits for that
 * chunk and the database, then confirms the version.
 */
import { useEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { FeatureFlagsEditor } from '#maintenance/flags/page/editor/FeatureFlagsEditor.tsx';
import { startupMetric } from '#maintenance/metrics/page/metrics.ts';
import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { ApplicationProviders } from '#page/providers.tsx';
import { isNoRoom } from '#shared/errors/for-cashier.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { openExternalUrl } from '#shared/run/registry.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import { LoadingScreen } from './frame/LoadingScreen.tsx';
import { MainFrame } from './frame/MainFrame.tsx';
import { PreparationScreen } from './frame/PreparationScreen.tsx';
import { QuestionBox } from './frame/QuestionBox.tsx';
import { Later, loadLaterViews, offerLaterViews, whenAllLoaded } from './Later.tsx';
import { followConnection } from './session/connection.ts';
import { offerOffline } from './session/offline.ts';
import { whenOpened } from './session/open-database.ts';
import { answerSignIn, chooseAgain, chooseStore, enterStore, signOut, startSession } from './session/session.ts';
import { sessionStore } from './session/session-state.ts';
import { statusStore } from './session/status.ts';
import { offerTestPanel } from './session/test-panel.ts';
import { tellCashier } from './tell-cashier.ts';
import { coreTxt } from './texts/core-txt.ts';

const leave = () => void signOut().catch(tellCashier);

/** A new version is kept once it has all its screens and the store's data. */
async function proveVersion() {
  try {
    // Both must be here before confirmStart is reached. If a Later view has already asked for the
    // chunk, loadLaterViews answers with the same promise and nothing is loaded twice.
    await Promise.all([loadLaterViews(), whenOpened]);
    await updateAppBusClient.confirmStart();
  } catch (failure) {
    // A confirmStart that fails ends here as well. giveUpStart gets false for want of room and
    // true for other failures.
    logger.error('Версия не подтверждена', failure);
    // Once somebody has made room, it works.
    await updateAppBusClient.giveUpStart(!isNoRoom(failure));
  }
}

function Screen() {
  const state = useSelector(sessionStore, (session) => session);
  const { sampleSignIn } = useSettings();
  const preparation = useSelector(statusStore, (status) => status.preparation);
  // With 'starting' and no preparation nothing is drawn, so this is false. It then stays true
  // while the session goes from 'signed-out' to 'working', and the effect doesn't prove the
  // version again.
  const hasScreen = state.kind !== 'starting' || preparation !== undefined;
  useEffect(() => {
    if (!hasScreen) return;
    // The other screens come while somebody looks at this one. With a limit: a browser may find no idle moment for a
    // minimised window.
    requestIdleCallback(() => runInBackground(proveVersion(), 'Прежняя версия не возвращена'), { timeout: 1000 });
  }, [hasScreen]);
  // Stands before the switch, so a preparation covers whatever the session would show, even
  // 'starting', which alone draws nothing.
  if (preparation) return <PreparationScreen {...preparation} />;
  switch (state.kind) {
    case 'starting':
      return null;
    case 'signed-out':
      return (
        <Later
          view="Login"
          sample={sampleSignIn}
          notice={state.notice}
          onRegister={() => sessionStore.setState({ ...state, kind: 'registering' })}
        />
      );
    // The spread carries the notice along, so the sign-in has it again after onBack.
    case 'registering':
      return <Later view="Registration" onBack={() => sessionStore.setState({ ...state, kind: 'signed-out' })} />;
    case 'warned':
      return <Later view="Warning" onContinue={enterStore} onBack={chooseAgain} />;
    case 'choosing-store':
      return (
        <Later
          view="StoreSelection"
          error={state.error}
          loading={state.isEntering}
          onSelect={chooseStore}
          cancelText={coreTxt('entering.sign-out')}
          onCancel={leave}
        />
      );
    case 'loading':
      return <LoadingScreen state={state} onLeave={leave} />;
    case 'working':
      return <MainFrame workstation={state.workstation} onLogout={leave} />;
  }
}

/** Draws the sales application and starts its session. Settles when all of it is loaded, after the first screen. */
export function startSalesCore(root: Element): Promise<void> {
  // Later's effect calls this source, so it has to be set before a view mounts. The import stands
  // in a function: nothing is loaded until the first call.
  offerLaterViews(() => import('./later-views.ts'));
  createRoot(root).render(
    <ApplicationProviders>
      <Screen />
      <QuestionBox />
      <FeatureFlagsEditor openTask={openExternalUrl} />
      <AlertContainer />
    </ApplicationProviders>,
  );
  answerSignIn();
  followConnection();
  offerOffline();
  offerTestPanel();
  startupMetric.mark('root_ui_mounted');
  startSession();
  // Settles only when the load succeeds; after a failed one it stays pending.
  return whenAllLoaded;
}
