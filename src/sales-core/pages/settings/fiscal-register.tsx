import { useState } from 'react';
import type { ConnectionRecord } from '#fiscal/operations.ts';
import { FRSettings, VikiFRSettings, VikiPrintModal } from '#page/bridge/fiscal.ts';
import { Box, Button, Flex } from '#page/bridge/kit.ts';
import { VikiVendorBadges } from '#page/bridge/shell-screens.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { setFocusToSettings } from '#shared/page/focus.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { SwitchWithDescription } from '#ui-kit/widgets/small/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { refuseWhilePaying } from '../../till/refuse-while-paying.ts';
import type { Section } from './section.ts';

type Props = { workstation: Workstation };

/** What had the focus may be gone with the state that it belonged to. */
const focusSection = () => requestAnimationFrame(setFocusToSettings);

/** The register that is connected stays until another one is. */
function ConnectViki({ workstation, label }: Props & { label: string }) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Flex gap={12} alignItems="center">
        <Button view="secondary" tabIndex={0} onClick={() => setOpen(true)}>
          {label}
        </Button>
        <VikiVendorBadges />
      </Flex>
      <VikiPrintModal
        open={isOpen}
        onClose={close}
        connectAsync={async (connection, signal) => {
          refuseWhilePaying();
          return workstation.frDriverManager.connect({ vendor: 'viki', connection }, signal);
        }}
        onConnected={() => {
          close();
          focusSection();
        }}
      />
    </>
  );
}

function ConnectedRegister({ workstation, fr }: Props & { fr: FiscalRegisterInfo }) {
  const { frDriverManager, settingsManager } = workstation;
  const { name, config } = fr.settings;
  const attempt = (work: () => Promise<unknown>) => () => void work().catch(tellCashier);

  const disconnect = attempt(async () => {
    refuseWhilePaying();
    await frDriverManager.forget();
    focusSection();
  });
  const toggleBuyer = attempt(() => settingsManager.updateFr({ ...fr, sendNameAndInn: !fr.sendNameAndInn }));
  const toggleEmergency = attempt(async () => {
    const isWanted = !fr.enableEmergencyMode;
    await frDriverManager.send(isWanted ? 'activateEmergencyMode' : 'deactivateEmergencyMode');
    await settingsManager.updateEmergencyModeEnabled(isWanted);
  });

  const isViki = config.type === 'viki';
  const frame = { title: name || settingsTxt('fr-settings.title'), onDisconnect: disconnect };
  const content = (
    <>
      {!isViki && <FRSettings.FRProperty name={settingsTxt('fr-settings.serial-number')} value={fr.sn} />}
      <FRSettings.FRProperty name={settingsTxt('fr-settings.fiscal-storage')} value={fr.fnNumber} />
      <FRSettings.FRProperty name={settingsTxt('fr-settings.data-format')} value={fr.state?.ffd?.device} />
      <Box mt={16}>
        <SwitchWithDescription
          dataAttr="fr-send-name-and-inn"
          checked={fr.sendNameAndInn}
          handle={toggleBuyer}
          label={settingsTxt('fr-settings.buyer-label')}
          description={settingsTxt('fr-settings.buyer-description')}
        />
        {!isViki && (
          <SwitchWithDescription
            dataAttr="fr-emergency-mode"
            checked={fr.enableEmergencyMode}
            handle={toggleEmergency}
            label={settingsTxt('fr-settings.emergency-label')}
            description={settingsTxt('fr-settings.emergency-description')}
          />
        )}
      </Box>
      <ConnectViki workstation={workstation} label={settingsTxt('fr-settings.connect-another')} />
    </>
  );
  return isViki ? (
    <VikiFRSettings {...frame} connectionConfig={config.connection as ConnectionRecord}>
      {content}
    </VikiFRSettings>
  ) : (
    <FRSettings {...frame}>{content}</FRSettings>
  );
}

function FiscalRegisterSettings({ workstation }: Props) {
  const { fr } = useAppSelector(localSettingsSlice.selectSlice);
  if (fr) return <ConnectedRegister workstation={workstation} fr={fr} />;
  return (
    <SettingsView title={settingsTxt('fr-settings.title')} description={settingsTxt('fr-settings.not-connected')}>
      <ConnectViki workstation={workstation} label={settingsTxt('fr-settings.connect')} />
    </SettingsView>
  );
}

export const fiscalRegisterSection: Section = {
  id: 'fiscal-register',
  title: () => settingsTxt('fr-settings.title'),
  View: FiscalRegisterSettings,
};
