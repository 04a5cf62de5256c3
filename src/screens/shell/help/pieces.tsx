/*
 * Holds the smaller parts of the help page, each of which decides for itself what to show. They
 * read settings, country rules, store and system facts directly, so the page passes them little
 * more than handlers.
 */
import { useState } from 'react';
import { UpdateAppChecker, useUpdateExisting } from '#maintenance/update/page/index.ts';
import { countryOf } from '#shared/domain/country.ts';
import { useCountryRules, useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { systemService } from '#shared/run/system-facts.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Flex, Icon, Text, TopBarNotification } from '#ui-kit/index.ts';
import { useStoreInfo } from '../store-info.ts';
import { helpTxt } from './texts.ts';

/** `FRAllowed`: this workstation may use a fiscal register. */
export function SendFrLogs({ FRAllowed, onClick }: { FRAllowed: boolean; onClick: () => void }) {
  const { registers } = useCountryRules();
  // Both conditions must hold: the workstation's permission and a country whose rules list
  // "atol10".
  if (!FRAllowed || !registers.includes('atol10')) return null;
  return (
    <Button
      size="small"
      view="secondary"
      fullWidth
      testId="help-logs-fr"
      title={helpTxt('help.atol-atol10-tooltip')}
      onClick={onClick}
    >
      {helpTxt('help.send-fr-logs-button')}
    </Button>
  );
}

export function SupportChat({ onStartSupportChat }: { onStartSupportChat: () => Promise<unknown> }) {
  // Belongs to this button alone; it covers the time until onStartSupportChat settles, not the
  // life of the chat window.
  const [isLoading, setLoading] = useState(false);
  async function start() {
    setLoading(true);
    // The rejection is dropped so that the next line runs and the button doesn't stay loading.
    await onStartSupportChat().catch(() => {});
    setLoading(false);
  }
  return (
    <Button size="small" fullWidth autoFocus testId="help-chat" loading={isLoading} onClick={() => void start()}>
      {helpTxt('help.chat-with-support-button')}
    </Button>
  );
}

/** Where the register can't update itself, its version alone. */
export function UpdaterAction({ version }: { version: string }) {
  const country = countryOf(useSettings());
  // Both hooks run before the return below, since React needs the same hooks in the same order at
  // each render.
  const canUpdate = useUpdateExisting();
  if (canUpdate) return <UpdateAppChecker />;
  return <Text variant="caption-s">{helpTxt('help.version-label', { version, country: country.toUpperCase() })}</Text>;
}

export function UserAuthId() {
  const { authUid } = useStoreInfo();
  return (
    <Flex gap={8} alignItems="center">
      <Icon data={Icons.User} size={24} />
      <Text variant="caption-s" dataTestId="help-auth-uid">
        {authUid}
      </Text>
    </Flex>
  );
}

export function DeprecatedOsNotification() {
  const { release, osVersion } = systemService;
  // Without a notice for a compatible system the page starts with its content right under the
  // header.
  if (isCompatibleWithModernShell(release, osVersion)) return null;
  return <TopBarNotification type="notice">{helpTxt('help.old-windows-notification')}</TopBarNotification>;
}
