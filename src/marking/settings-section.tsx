/*
 * Shows the settings page for code marking and decides when the page is offered at all. The
 * store's remote settings pick one of two diagnostics: ESP mode gets the PIoT screen, anything
 * else the local module's screen, and that one needs a connected register or a notice takes its
 * place. The section's visibility test and the view share one ESP check, so they can't disagree.
 */
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { PioTMode, type RemoteSettings } from '#shared/domain/context.ts';
import type { SettingsSection } from '#shared/page/settings/section.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { Notification } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { LmChzDiagnosticScreen } from './local-module/page/LmChzDiagnosticScreen.tsx';
import { usesLocalModule } from './marks-check/chestny-znak.ts';
import { piotDiagnosticSources } from './piot-diagnostic/page/diagnostic.ts';
import { PIoTDiagnosticScreen } from './piot-diagnostic/page/PIoTDiagnosticScreen.tsx';
import { marksTxt } from './texts.ts';

/**
 * Settings without `piotSettings` count as not ESP.
 */
const usesEsp = ({ piotSettings }: Partial<RemoteSettings>) => piotSettings?.mode === PioTMode.ESP;

/** The diagnostic of whatever checks this store's codes. */
function MarkingSettings() {
  const isEsp = usesEsp(useAppSelector(remoteSettingsSlice.selectSlice));
  const hasRegister = useAppSelector(localSettingsSlice.selectors.isConnectedFr);
  return (
    <SettingsView
      title={marksTxt('settings.title')}
      description={isEsp ? PIoTDiagnosticTxt('result-view.title') : undefined}
    >
      {isEsp && <PIoTDiagnosticScreen {...piotDiagnosticSources} />}
      {!isEsp && hasRegister && <LmChzDiagnosticScreen />}
      {!isEsp && !hasRegister && <Notification type="notice">{marksTxt('settings.no-register')}</Notification>}
    </SettingsView>
  );
}

export const markingSection: SettingsSection = {
  id: 'marking',
  title: () => marksTxt('settings.title'),
  // The view relies on this: once ESP is ruled out, a shown section means that the local module is
  // in use.
  isShown: ({ remoteSettings }) =>
    Boolean(remoteSettings.isMarkingEnabled) && (usesEsp(remoteSettings) || usesLocalModule(remoteSettings)),
  View: MarkingSettings,
};
