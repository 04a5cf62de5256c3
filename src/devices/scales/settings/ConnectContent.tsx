/*
 * Draws the first step of connecting the scales: instructions, a choice of port and the button
 * that starts the search. The chosen port is kept in the component and reaches the model only on
 * submitting, together with the move to the `SEARCHING` step. Errors come from the model's stores,
 * but outside Windows any of them is replaced by a message about the system.
 */
import { useUnit } from 'effector-react';
import { useState } from 'react';
import { registry } from '#shared/run/registry.ts';
import { Button, Flex, Text } from '#ui-kit/index.ts';
import { DeviceError } from '../../settings/DeviceError.tsx';
import { PortField } from '../../settings/PortField.tsx';
import { $error, $portListError, $portListMapped, findScaleEv, getPortList, setNextStep } from './model.ts';
import { scalesSettingsTxt } from './texts.ts';

export function ConnectContent() {
  const [error, listError, ports] = useUnit([$error, $portListError, $portListMapped]);
  // The empty string is also the first entry offered in the list, so the form can be submitted
  // without naming a port.
  const [port, setPort] = useState('');
  // An error of the search outranks one of the port list.
  const failure = error ?? listError;
  // Elsewhere nothing else is worth trying.
  const reason = failure && !registry.isWin32 ? new Error(scalesSettingsTxt('scales-settings.windows-only')) : failure;
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        // The empty choice is sent as `undefined`, so the model never gets an empty string for a
        // port name.
        findScaleEv(port || undefined);
        setNextStep('SEARCHING');
      }}
    >
      <Flex direction="column" gap={16}>
        <Text variant="body-s">{scalesSettingsTxt('scales-settings.usb-connection-step-1')}</Text>
        <Text variant="body-s">{scalesSettingsTxt('connect-content.port-type-hint')}</Text>
        <PortField
          label={scalesSettingsTxt('scales-settings.port-label')}
          ports={['', ...ports]}
          value={port}
          onChange={setPort}
          // Whatever was plugged in meanwhile appears.
          onFocus={() => getPortList()}
        />
        <DeviceError alt={scalesSettingsTxt('connect-content.alert-error-image-alt')} error={reason} />
        <Button type="submit" size="medium" tabIndex={0}>
          {scalesSettingsTxt('connect-content.find-button')}
        </Button>
      </Flex>
    </form>
  );
}
