/*
 * Lays out the local module's diagnostic screen: a status notice on top, then the parts that run a
 * diagnostic and start the module anew, and last the settings that came from the service. The data
 * comes from the store through selectors, and nothing is passed down to the parts, so each can
 * change without the others.
 */
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { Flex, Notification, Switch, Text } from '#ui-kit/index.ts';
import { Text as SettingsText } from '#ui-kit/legacy/primitives/index.ts';
import { chzLocalModuleSelectors } from './diagnostic-selectors.ts';
import { ModuleDiagnosticInfo } from './ModuleDiagnosticInfo.tsx';
import { ReinitializationInfo } from './ReinitializationInfo.tsx';
import { DEFAULT_LOCAL_MODULE_HOST } from './settings.ts';
import { offlineCheckMarkTxt } from './texts.ts';

/** What the service has set for the store. */
function RemoteSettingsInfo() {
  // Without a login its line is left out, but the address line stays: an empty host shows as
  // `DEFAULT_LOCAL_MODULE_HOST`.
  const { login, host } = useAppSelector(chzLocalModuleSelectors.configFromRemoteSettings);
  // Any mode other than 'ALL', or none at all, shows the switch as off. It is disabled, as it only
  // mirrors the remote setting.
  const isOfflineToo = useAppSelector(remoteSettingsSlice.selectors.offlineSaleMode) === 'ALL';
  return (
    <Flex direction="column" gap={12}>
      <Text variant="caption-s">{offlineCheckMarkTxt('offline-check-mark.remote-settings-info.caption')}</Text>
      <Switch disabled checked={isOfflineToo}>
        {offlineCheckMarkTxt('remote-settings-info.offline-and-online-sale-switch')}
      </Switch>
      {login && (
        <Text variant="body-s">
          {offlineCheckMarkTxt('remote-settings-info.login-label')} {login}
        </Text>
      )}
      <Text variant="body-s">
        {offlineCheckMarkTxt('remote-settings-info.address-label')} {host || DEFAULT_LOCAL_MODULE_HOST}
      </Text>
    </Flex>
  );
}

/** Everything about the marking system's local module: how it does, and how to help it. */
export function LmChzDiagnosticScreen() {
  // Type and message come from one selector, which keeps the look of the notice in step with its
  // words.
  const { type, message } = useAppSelector(chzLocalModuleSelectors.diagnosticScreenStatus);
  return (
    <Flex direction="column" gap={20} alignItems="flex-start">
      <SettingsText variant="settingsSubTitle">
        {offlineCheckMarkTxt('diagnostic-screen.local-honest-sign-module')}
      </SettingsText>
      <Notification type={type} dataTestId="local-module-status">
        {message}
      </Notification>
      <ModuleDiagnosticInfo />
      <ReinitializationInfo />
      <RemoteSettingsInfo />
    </Flex>
  );
}
