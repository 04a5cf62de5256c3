/*
 * Draws the first step of the connection dialog: the instructions, the choice of port and the
 * button that starts the search. Submitting sends the chosen port to the model and moves the
 * dialog to `SEARCHING`, at which the parent replaces this form with the searching view. Errors
 * and the port list come back through the model's stores, so they are still there when the form is
 * mounted again.
 */
import { useUnit } from 'effector-react';
import { Button, Flex, Text } from '#ui-kit/index.ts';
import { customerDisplaySettingsTxt } from '../../second-display/settings/texts.ts';
import { DeviceError } from '../../settings/DeviceError.tsx';
import { PortField } from '../../settings/PortField.tsx';
import {
  $error,
  $portListError,
  $portListMapped,
  $selectedPort,
  connectTestDriver,
  findQrDisplayEv,
  setNextStep,
  setSelectedPort,
} from './model.ts';

/** Only automated runs press it. */
const ConnectTestDriver = () => (
  <button
    type="button"
    data-test="test-qr-display"
    data-log-id="test-qr-display"
    style={{ display: 'none' }}
    onClick={() => {
      // The button has the type `button`, so pressing it does not submit the form around it. The
      // vendor name does not reach the search: the model answers this event with the fixed test
      // port.
      setNextStep('SEARCHING');
      connectTestDriver('mertech');
    }}
  >
    Test QR display driver
  </button>
);

export function ConnectContent() {
  // When both errors are set, that of the connection is shown and that of the port list is hidden.
  const [error, listError, ports, selected] = useUnit([$error, $portListError, $portListMapped, $selectedPort]);
  return (
    <form
      onSubmit={(event) => {
        // The browser would otherwise submit the form itself and reload the page.
        event.preventDefault();
        findQrDisplayEv(selected);
        setNextStep('SEARCHING');
      }}
    >
      <Flex direction="column" gap={16} alignItems="stretch">
        <Text variant="body-s">{customerDisplaySettingsTxt('qr-display-settings.connect-step-one')}</Text>
        <Text variant="body-s">{customerDisplaySettingsTxt('qr-display-settings.turn-on-display-instruction')}</Text>
        <PortField
          label={customerDisplaySettingsTxt('qr-display-settings.port-label')}
          ports={ports}
          value={selected}
          onChange={setSelectedPort}
        />
        <Button type="submit">{customerDisplaySettingsTxt('qr-display-settings.find-button')}</Button>
        <Text variant="caption-s">
          {customerDisplaySettingsTxt('qr-display-settings.mertech-qr-displays-only-label')}
        </Text>
        <DeviceError alt={customerDisplaySettingsTxt('qr-display-settings.alert-error')} error={error ?? listError} />
      </Flex>
      <ConnectTestDriver />
    </form>
  );
}
