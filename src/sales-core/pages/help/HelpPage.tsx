/*
 * Connects the help screen to the workstation: its logs, its support chat and, for the vendors in
 * `TEST_VENDORS` only, the journal of its register.
 */
import { useEffect } from 'react';
import { TEST_VENDORS } from '#fiscal/operations.ts';
import { Help } from '#screens/shell/help/index.ts';
import type { PageProps } from '../page-props.ts';
import { serveLogs } from './send-logs.ts';
import { startSupportChat } from './support-chat.ts';

export function HelpPage({ workstation, hasAlerts, showMainMenu }: PageProps) {
  // Runs again for another workstation, so that the logs are asked from the register of the
  // current one.
  useEffect(() => serveLogs(workstation), [workstation]);
  return (
    <Help
      // No maker's register has a journal to send.
      FRAllowed={TEST_VENDORS.includes(workstation.context.localSettings.fr?.settings.vendor ?? '')}
      hasAlerts={hasAlerts}
      showMainMenu={showMainMenu}
      onStartSupportChat={() => startSupportChat(workstation)}
    />
  );
}
