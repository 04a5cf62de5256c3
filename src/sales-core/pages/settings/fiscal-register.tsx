/*
 * Lets the cashier connect, inspect, adjust and disconnect the fiscal register. The register on
 * record is read from the settings store and decides which view is drawn, so connecting or
 * forgetting one needs no state here to switch views. Both ways of parting with a register,
 * disconnecting it and choosing another, first pass the same question about an open shift. Work
 * that would disturb a payment is refused before it reaches the driver, and the views of the
 * country's own fiscal module are left to another component.
 */
import { useState } from 'react';
import { type ConnectionRecord, TEST_VENDORS } from '#fiscal/operations.ts';
import type { RegisterAddress, RegisterConnection } from '#fiscal/page/connection.ts';
import { NATIVE_MAKERS, type NativeMaker } from '#fiscal/page/native/makers.ts';
import { NativeRegisterModal } from '#fiscal/page/native/modal.tsx';
import { FRSettings } from '#fiscal/page/settings-view.tsx';
import { VikiPrintModal } from '#fiscal/page/viki/modal.tsx';
import { VikiFRSettings } from '#fiscal/page/viki/settings.tsx';
import { VikiVendorBadges } from '#screens/shell/settings/index.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { setFocusToSettings } from '#shared/page/focus.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { Box, Button, Flex, Notification } from '#ui-kit/index.ts';
import { Text } from '#ui-kit/legacy/primitives/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { SwitchWithDescription } from '#ui-kit/widgets/small/index.ts';
import { askCashier } from '../../ask-cashier.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tryForCashier } from '../../tell-cashier.ts';
import { refuseWhilePaying } from '../../till/refuse-while-paying.ts';
import { FiscalModuleSettings } from './fiscal-module.tsx';
import type { Section } from './section.ts';
import { useTrouble } from './use-trouble.ts';

type Props = { workstation: Workstation };

/** What had the focus may be gone with the state that it belonged to. */
const focusSection = () => requestAnimationFrame(setFocusToSettings);

/**
 * Puts a connection into one line: port COM3 at speed 9600 gives "COM3, 9600". Whatever is neither
 * USB nor a port is read as a network address, and without an address the falsy value comes back,
 * so that the caller leaves the row out.
 */
function describe(connection: RegisterConnection): string | undefined {
  if (connection.way === 'usb') return 'USB';
  if (connection.way === 'port') return `${connection.port}, ${connection.speed}`;
  return connection.address && `${connection.address}:${connection.port}`;
}

/** The shift can be closed on this register alone, and one that is broken can't be kept. */
async function mayLetGo({ context, shiftManager }: Workstation): Promise<boolean> {
  // With no register, or with the shift closed, there is nothing to lose and the cashier isn't
  // asked.
  if (!context.localSettings.fr || !shiftManager.isOpen()) return true;
  const isAgreed = await askCashier({
    title: settingsTxt('fr-settings.open-shift-title'),
    text: settingsTxt('fr-settings.open-shift-text'),
    yes: settingsTxt('fr-settings.open-shift-leave'),
    no: settingsTxt('fr-settings.open-shift-stay'),
    usual: 'no',
  });
  // Anything but a plain yes counts as staying, so a dialog that ends without an answer keeps the
  // register.
  return isAgreed === true;
}

/** The makers to choose from. A register that is connected stays until another one is. */
function ConnectRegister({ workstation, label }: Props & { label?: string }) {
  // One state drives both dialogs: 'viki' opens the first, a maker's object mounts the second, and
  // undefined shows neither.
  const [maker, setMaker] = useState<NativeMaker | 'viki'>();
  const { registers } = useCountryRules();
  const close = () => setMaker(undefined);
  const choose = async (chosen: NativeMaker | 'viki') => {
    // The question comes before the dialog, so a cashier who wants to keep his register never gets
    // to the connection form. The connected one isn't touched yet: agreeing here merely opens the
    // form.
    if (await mayLetGo(workstation)) setMaker(chosen);
  };
  // The focus is set a frame later, when the closed dialog is gone from the page and can't hold it
  // any more.
  const onConnected = () => {
    close();
    focusSection();
  };
  // Whether a payment is under way is checked when the connection is tried, not when the dialog
  // opens. Being async, the function turns a refusal into a rejection, so the dialog gets it the
  // same way as a failure of the driver. The signal is handed on so that the attempt can be
  // aborted.
  const connect = async (address: RegisterAddress, signal: AbortSignal) => {
    refuseWhilePaying();
    return workstation.frDriverManager.connect(address, signal);
  };
  // The Viki dialog stays mounted and is shown by its `open` flag, while the other is mounted for
  // the maker chosen and starts afresh each time.
  return (
    <Flex direction="column" gap={12} alignItems="flex-start">
      {label && <Text variant="settingsSubTitle">{label}</Text>}
      <Flex gap={16} alignItems="center" wrap>
        {registers.includes('viki') && (
          <Flex gap={4} alignItems="center">
            <Button view="secondary" tabIndex={0} onClick={() => void choose('viki')}>
              VikiPrint
            </Button>
            <VikiVendorBadges />
          </Flex>
        )}
        {NATIVE_MAKERS.filter(({ vendor }) => registers.includes(vendor)).map((native) => (
          <Button key={native.vendor} view="secondary" tabIndex={0} onClick={() => void choose(native)}>
            {native.name()}
          </Button>
        ))}
      </Flex>
      <VikiPrintModal
        open={maker === 'viki'}
        onClose={close}
        connectAsync={(connection, signal) => connect({ vendor: 'viki', connection }, signal)}
        onConnected={onConnected}
      />
      {maker && maker !== 'viki' && (
        <NativeRegisterModal maker={maker} connect={connect} onConnected={onConnected} onClose={close} />
      )}
    </Flex>
  );
}

/**
 * The view of a register on record. Its switches show what `fr` holds, not a state of their own,
 * so a change that fails leaves them where they were.
 */
function ConnectedRegister({ workstation, fr }: Props & { fr: FiscalRegisterInfo }) {
  const { frDriverManager, settingsManager } = workstation;
  const { name, vendor, config } = fr.settings;
  const { registers, taxNumber } = useCountryRules();
  // Makes a click handler out of some work: nothing runs until the click, and a failure is handed
  // to `tryForCashier`.
  const attempt = (work: () => Promise<unknown>) => () => tryForCashier(work);

  const disconnect = attempt(async () => {
    // The refusal comes first, so that nobody is asked about the shift in the middle of a payment.
    // The register is forgotten after the cashier has agreed, and the focus moves last, since its
    // button goes with this view.
    refuseWhilePaying();
    if (!(await mayLetGo(workstation))) return;
    await frDriverManager.forget();
    focusSection();
  });
  // `updateFr` is given the whole record, here a copy with the one flag turned round.
  const toggleBuyer = attempt(() => settingsManager.updateFr({ ...fr, sendNameAndInn: !fr.sendNameAndInn }));
  const toggleEmergency = attempt(async () => {
    // The new state is the opposite of the stored one: with the mode off, `isWanted` is true and
    // the activating command is sent.
    const isWanted = !fr.enableEmergencyMode;
    await frDriverManager.send(isWanted ? 'activateEmergencyMode' : 'deactivateEmergencyMode');
    // Saved after the device has accepted the command. Were it saved first, a command that failed
    // would leave the setting saying something the register doesn't do.
    await settingsManager.updateEmergencyModeEnabled(isWanted);
  });

  // Unlike its name and numbers, this is asked of the device each time.
  const isSilent = useTrouble(() => frDriverManager.send('isOpenedShift')) !== undefined;
  // Decides both the frame and the rows: `VikiFRSettings` is given the connection itself, so the
  // serial number and connection rows are added for the other types alone.
  const isViki = config.type === 'viki';
  // The test register has none.
  const connection = describe(config.connection as RegisterConnection);
  // No maker's driver has one yet.
  const hasEmergencyMode = TEST_VENDORS.includes(vendor);
  // Shared by both frames. An empty name falls back to the general title as well, which `??` would
  // not do.
  const frame = { title: name || settingsTxt('fr-settings.title'), onDisconnect: disconnect };
  // Built once and placed in whichever frame fits, so a row or switch added here appears for each
  // type of register.
  const content = (
    <>
      {!isViki && (
        <>
          <FRSettings.FRProperty name={settingsTxt('fr-settings.serial-number')} value={fr.sn} />
          {connection && <FRSettings.FRProperty name={settingsTxt('fr-settings.connection')} value={connection} />}
        </>
      )}
      <FRSettings.FRProperty name={settingsTxt('fr-settings.fiscal-storage')} value={fr.fnNumber} />
      <FRSettings.FRProperty name={settingsTxt('fr-settings.data-format')} value={fr.state?.ffd?.device} />
      {isSilent && (
        <Flex mt={16}>
          <Notification type="warning">{settingsTxt('fr-settings.silent')}</Notification>
        </Flex>
      )}
      <Box mt={16}>
        <SwitchWithDescription
          dataAttr="fr-send-name-and-inn"
          checked={fr.sendNameAndInn}
          handle={toggleBuyer}
          label={settingsTxt('fr-settings.buyer-label', { taxNumber: taxNumber.name })}
          description={settingsTxt('fr-settings.buyer-description')}
        />
        {hasEmergencyMode && (
          <SwitchWithDescription
            dataAttr="fr-emergency-mode"
            checked={fr.enableEmergencyMode}
            handle={toggleEmergency}
            label={settingsTxt('fr-settings.emergency-label')}
            description={settingsTxt('fr-settings.emergency-description')}
          />
        )}
      </Box>
    </>
  );
  // Another register can be connected while this one is still in place, without disconnecting it
  // first.
  return (
    <Flex direction="column" gap={32}>
      {isViki ? (
        <VikiFRSettings {...frame} connectionConfig={config.connection as ConnectionRecord}>
          {content}
        </VikiFRSettings>
      ) : (
        <FRSettings {...frame}>{content}</FRSettings>
      )}
      {/* Below the button that takes the connected one away: that concerns none of these. */}
      {registers.length > 0 ? (
        <ConnectRegister workstation={workstation} label={settingsTxt('fr-settings.connect-another')} />
      ) : (
        <Notification type="warning">{settingsTxt('fr-settings.none-in-country')}</Notification>
      )}
    </Flex>
  );
}

/**
 * The order of the checks matters: where the country's rules prescribe a fiscal module, its view
 * is drawn even if a register is on record. After that a connected register goes before the offer
 * to connect one.
 */
function FiscalRegisterSettings({ workstation }: Props) {
  const { fr } = useAppSelector(localSettingsSlice.selectSlice);
  const { hasFiscalModule, registers } = useCountryRules();
  if (hasFiscalModule) return <FiscalModuleSettings workstation={workstation} fr={fr} />;
  if (fr) return <ConnectedRegister workstation={workstation} fr={fr} />;
  // A country without registers gets the description alone, with no buttons under it. With at
  // least one, the same place says that none is connected and offers the makers.
  const isOffered = registers.length > 0;
  return (
    <SettingsView
      title={settingsTxt('fr-settings.title')}
      description={settingsTxt(isOffered ? 'fr-settings.not-connected' : 'fr-settings.none-in-country')}
    >
      {isOffered && <ConnectRegister workstation={workstation} />}
    </SettingsView>
  );
}

export const fiscalRegisterSection: Section = {
  id: 'fiscal-register',
  // A function, so the text is looked up when the title is needed and not once as the module
  // loads.
  title: () => settingsTxt('fr-settings.title'),
  View: FiscalRegisterSettings,
};
