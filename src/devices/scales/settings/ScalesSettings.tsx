/*
 * Shows either the connected scales with a button to disconnect them, or a button that opens the
 * connecting dialog. All state lives in the stores of the model: the component reads them through
 * `useUnit` and answers clicks by calling the model's functions, which in turn bring about the
 * next render. The dialog shows one step at a time, and the current step picks both the content
 * and the target of the back button from a single table.
 */
import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { registry } from '#shared/run/registry.ts';
import { Button, Flex, Text } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { DeviceModal } from '../../settings/DeviceModal.tsx';
import { ConnectContent } from './ConnectContent.tsx';
import * as model from './model.ts';
import { SearchingContent } from './SearchingContent.tsx';
import { SelectTypeConnectContent } from './SelectTypeConnectContent.tsx';
import { SelectVendorContent } from './SelectVendorContent.tsx';
import { salesCoreSharedTxt, scalesSettingsTxt } from './texts.ts';

/**
 * `before` is the step that the back button leads to; where it is undefined, the dialog gets no
 * `onBack`. Every value that `$step` can take needs a row here, because the row is destructured
 * without a check.
 */
const STEPS = {
  SELECT_VENDOR: { View: SelectVendorContent, before: undefined },
  SELECT_TYPE_CONNECT: { View: SelectTypeConnectContent, before: 'SELECT_VENDOR' },
  CONNECT: { View: ConnectContent, before: 'SELECT_TYPE_CONNECT' },
  SEARCHING: { View: SearchingContent, before: undefined },
} as const;

export function ScalesSettings() {
  const { isModalOpen, step, settings, isInitialized } = useUnit({
    isModalOpen: model.$isModalOpen,
    step: model.$step,
    settings: model.$scaleSetting,
    isInitialized: model.$isInitialized,
  });
  // Runs once per mount. While there are no settings and `$isInitialized` is still false, neither
  // button is drawn.
  useEffect(() => model.loadSettings(), []);
  // At CONNECT, for example, this gives ConnectContent and 'SELECT_TYPE_CONNECT', so going back
  // calls `setNextStep('SELECT_TYPE_CONNECT')`.
  const { View, before } = STEPS[step];
  return (
    <SettingsView
      title={salesCoreSharedTxt('scales.title')}
      description={scalesSettingsTxt(registry.isWin32 ? 'scales-settings.description' : 'scales-settings.windows-only')}
    >
      {settings ? (
        <Flex direction="column" gap={16} alignItems="flex-start">
          <Text variant="body-m">
            {scalesSettingsTxt('scales-settings.connected', {
              name: String(settings.name ?? settings.vendor),
              port: settings.port,
            })}
          </Text>
          <Button view="secondary-danger" tabIndex={0} onClick={() => model.disconnect()}>
            {scalesSettingsTxt('scales-settings.disconnect-button')}
          </Button>
        </Flex>
      ) : (
        isInitialized && (
          <Button tabIndex={0} onClick={() => model.setModalOpen(true)}>
            {scalesSettingsTxt('scales-settings.connect-button')}
          </Button>
        )
      )}
      <DeviceModal
        open={isModalOpen}
        title={scalesSettingsTxt('scales-settings.modal-title')}
        step={step}
        onClose={() => model.giveUp()}
        onBack={before && (() => model.setNextStep(before))}
      >
        <View />
      </DeviceModal>
    </SettingsView>
  );
}
