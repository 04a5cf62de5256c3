/*
 * Lays out the help page: a support chat, the sending of logs, and facts about the user and the
 * version. The buttons only start effects of the model; how a sending goes returns through stores
 * that LogsProgress reads itself, so no progress passes through here. The chat is the caller's,
 * handed in as a function.
 */
import { useUnit } from 'effector-react';
import type { ReactNode } from 'react';
import { systemService } from '#shared/run/system-facts.ts';
import { Button, Text } from '#ui-kit/index.ts';
import { MenuPage, MenuPageHeader } from '#ui-kit/widgets/frames/index.ts';
import { mainMenuTxt } from '../menu/texts.ts';
import styles from './Help.module.css';
import { LogsProgress } from './LogsProgress.tsx';
import { repeatSend, sendFRLogs, sendLogs } from './model.ts';
import { DeprecatedOsNotification, SendFrLogs, SupportChat, UpdaterAction, UserAuthId } from './pieces.tsx';
import { helpTxt } from './texts.ts';

type Props = {
  /**
   * Not enough by itself: SendFrLogs also wants "atol10" among the registers of the country's
   * rules.
   */
  FRAllowed: boolean;
  hasAlerts: boolean;
  showMainMenu: () => void;
  /**
   * The chat button shows loading until this promise settles, and a rejection is swallowed there,
   * so the caller has to tell the cashier of a failure.
   */
  onStartSupportChat: () => Promise<unknown>;
};

function Card({ title, text, children }: { title: string; text: string; children: ReactNode }) {
  return (
    <section className={styles.card}>
      <Text variant="header3">{title}</Text>
      <Text variant="body-s" className={styles.text}>
        {text}
      </Text>
      {children}
    </section>
  );
}

export function Help({ FRAllowed, hasAlerts, showMainMenu, onStartSupportChat }: Props) {
  // useUnit binds the units to the current scope. The repeat goes to LogsProgress, which calls it
  // after a new sign-in to send the same kind of log again.
  const [send, sendFiscal, repeat] = useUnit([sendLogs, sendFRLogs, repeatSend]);
  return (
    <MenuPage>
      <MenuPageHeader
        title={mainMenuTxt('main-menu.help-page-title')}
        hasAlerts={hasAlerts}
        onMenuClick={showMainMenu}
      />
      <DeprecatedOsNotification />
      <main className={styles.content}>
        <Card title={helpTxt('help.chat-title')} text={helpTxt('help.chat-text')}>
          <SupportChat onStartSupportChat={onStartSupportChat} />
        </Card>
        <Card title={helpTxt('help.logs-title')} text={helpTxt('help.logs-text')}>
          <Button size="small" view="secondary" fullWidth testId="help-logs" onClick={() => send()}>
            {helpTxt('help.send-logs-button')}
          </Button>
          <SendFrLogs FRAllowed={FRAllowed} onClick={() => sendFiscal()} />
        </Card>
        <footer className={styles.facts}>
          <UserAuthId />
          <UpdaterAction version={systemService.softwareVersion} />
        </footer>
      </main>
      <LogsProgress onReloginSuccess={repeat} />
    </MenuPage>
  );
}
