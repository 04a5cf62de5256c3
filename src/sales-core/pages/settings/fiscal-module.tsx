/*
 * Shows the fiscal module's address, its version, the width of its paper and whatever went wrong
 * in reaching it. The register on record and the attempt to reach it are independent: one that
 * doesn't answer keeps its version and paper width on the page, with the warning between them.
 * With none on record, the address and a possible warning are all that is left.
 */
import { FRSettings } from '#fiscal/page/settings-view.tsx';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { Flex, Notification, Text } from '#ui-kit/index.ts';
import { SelectSizeCheck, SettingsView } from '#ui-kit/widgets/settings/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tryForCashier } from '../../tell-cashier.ts';
import { useTrouble } from './use-trouble.ts';

type Props = { workstation: Workstation; fr: FiscalRegisterInfo | undefined };

/** The fiscal module of Uzbekistan connects by itself, or says why it can't: only the width of its paper is to be chosen. */
export function FiscalModuleSettings({ workstation: { settingsManager, frDriverManager }, fr }: Props) {
  const { urlEPOS } = useSettings();
  // A register on record is merely asked for its version, while a missing one calls for a new
  // connection. The reply isn't used here: the version on the page comes from `fr.state`.
  const trouble = useTrouble(() => (fr ? frDriverManager.send('readVersion') : frDriverManager.reconnect()));
  // A width that was never stored is shown as 58. Choosing another saves the whole record anew
  // with `checkSize` replaced, so its other fields stay as they were.
  return (
    <SettingsView title={settingsTxt('fr-settings.module-title')}>
      <FRSettings.FRProperty name={settingsTxt('fr-settings.connection')} value={urlEPOS} />
      {fr && <FRSettings.FRProperty name={settingsTxt('fr-settings.module-version')} value={fr.state?.driverVersion} />}
      {trouble !== undefined && (
        <Flex mt={16}>
          <Notification type="warning">{wordsForCashier(trouble)}</Notification>
        </Flex>
      )}
      {fr && (
        <Flex mt={24} direction="column" gap={8} alignItems="flex-start">
          <Text variant="body-s">{settingsTxt('fr-settings.paper-width')}</Text>
          <SelectSizeCheck
            value={fr.checkSize ?? '58'}
            onChange={(checkSize) => void tryForCashier(() => settingsManager.updateFr({ ...fr, checkSize }))}
          />
        </Flex>
      )}
    </SettingsView>
  );
}
