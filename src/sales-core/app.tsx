import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { PageId } from '#screens/shell/menu/index.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { library } from './library.ts';
import { PAGES } from './pages/pages.tsx';
import { SalePage } from './pages/sale-page.tsx';
import { enterStore, signOut, startSession } from './session.ts';
import { sessionStore } from './session-state.ts';
import { coreTxt } from './texts/core-txt.ts';

const { components, login } = library;
const { AlertContainer, Button, Flex, Loader, Text } = components.kit;

const leave = () => runInBackground(signOut(), 'Не удалось выйти из учётной записи');

/** The page that the cashier works on, with the menu over it. */
function MainFrame() {
  const [page, setPage] = useState<PageId>('DemandPage');
  const [isMenuOpen, setMenuOpen] = useState(false);
  const Page = PAGES[page] ?? SalePage;
  useEffect(() => {
    const { selectPage, exit } = components.menu;
    const open = selectPage.watch((chosen) => {
      setPage(chosen);
      setMenuOpen(false);
    });
    const close = exit.watch(() => setMenuOpen(false));
    return () => {
      open();
      close();
    };
  }, []);
  return (
    <>
      <Page hasAlerts={false} showMainMenu={() => setMenuOpen(true)} onRunSync={() => {}} />
      {isMenuOpen && <components.menu.MainMenu current={page} onLogout={leave} />}
    </>
  );
}

function Screen() {
  const state = useSelector(sessionStore, (session) => session);
  const { sampleSignIn } = useSettings();
  switch (state.kind) {
    case 'starting':
      return null;
    case 'signed-out':
      return <login.Login sample={sampleSignIn} />;
    case 'choosing-store':
      return (
        <components.stores.StoreSelection
          error={state.error}
          onSelect={enterStore}
          cancelText={coreTxt('entering.sign-out')}
          onCancel={leave}
        />
      );
    case 'entering':
      return (
        <Flex direction="column" gap={16} alignItems="center" p={40}>
          <Loader />
          <Text variant="header3">{coreTxt('entering.title')}</Text>
          <Text>{state.storeName}</Text>
          <Text>{state.progress && `${state.progress.done} / ${state.progress.total}`}</Text>
          <Button view="secondary" onClick={leave}>
            {coreTxt('entering.sign-out')}
          </Button>
        </Flex>
      );
    case 'working':
      return <MainFrame />;
  }
}

/** Draws the sales application and starts its session. */
export function startSalesCore(root: Element) {
  createRoot(root).render(
    <components.ApplicationProviders>
      <Screen />
      <AlertContainer />
    </components.ApplicationProviders>,
  );
  runInBackground(startSession(), 'Касса не запустилась');
}
