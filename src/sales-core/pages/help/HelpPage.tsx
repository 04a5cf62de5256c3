import { useEffect } from 'react';
import { Help } from '#screens/shell/help/index.ts';
import type { PageProps } from '../page-props.ts';
import { serveLogs } from './send-logs.ts';
import { startSupportChat } from './support-chat.ts';

export function HelpPage({ workstation, hasAlerts, showMainMenu }: PageProps) {
  useEffect(() => serveLogs(workstation), [workstation]);
  return (
    <Help
      FRAllowed={workstation.context.retailHasFR()}
      hasAlerts={hasAlerts}
      showMainMenu={showMainMenu}
      onStartSupportChat={() => startSupportChat(workstation)}
    />
  );
}
