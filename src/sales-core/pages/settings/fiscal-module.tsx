import { FRSettings } from '#page/bridge/device-screens.ts';
import { Flex, Text } from '#page/bridge/kit.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { SelectSizeCheck, SettingsView } from '#ui-kit/widgets/settings/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tellCashier } from '../../tell-cashier.ts';

type Props = { workstation: Workstation; fr: FiscalRegisterInfo | undefined };

/** The fiscal module of Uzbekistan connects by itself: only the width of its paper is to be chosen. */
export function FiscalModuleSettings({ workstation: { settingsManager }, fr }: Props) {
  const { urlEPOS } = useSettings();
  if (!fr) {
    return (
      <SettingsView
        title={settingsTxt('fr-settings.module-title')}
        description={settingsTxt('fr-settings.module-not-connected', { address: urlEPOS })}
      />
    );
  }
  return (
    <SettingsView title={settingsTxt('fr-settings.module-title')}>
      <FRSettings.FRProperty name={settingsTxt('fr-settings.connection')} value={urlEPOS} />
      <FRSettings.FRProperty name={settingsTxt('fr-settings.module-version')} value={fr.state?.driverVersion} />
      <Flex mt={24} direction="column" gap={8} alignItems="flex-start">
        <Text variant="body-s">{settingsTxt('fr-settings.paper-width')}</Text>
        <SelectSizeCheck
          value={fr.checkSize ?? '58'}
          onChange={(checkSize) => void settingsManager.updateFr({ ...fr, checkSize }).catch(tellCashier)}
        />
      </Flex>
    </SettingsView>
  );
}
