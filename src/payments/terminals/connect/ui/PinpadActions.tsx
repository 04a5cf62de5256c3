import { useState } from 'react';
import { Button, Flex, showAlert, Text } from '#ui-kit/index.ts';
import type { PinpadRecord } from '../../contract.ts';
import { findVendor } from '../../page/vendors.ts';
import { sbrfFiles } from '../../sberbank/page/files.ts';
import { pinpadTxt } from '../texts.ts';
import { ConfirmationDisconnectPinpad } from './ConfirmationDisconnectPinpad.tsx';
import { KaspiPinpadInfo } from './KaspiPinpadInfo.tsx';

type Props = { pinpad: PinpadRecord; onReconnect: () => Promise<unknown>; onDisconnect: () => void };

/** The connected terminal and what can be done with it. */
export function PinpadActions({ pinpad, onReconnect, onDisconnect }: Props) {
  const [isConnecting, setConnecting] = useState(false);
  const { vendor, connection, device } = pinpad;
  const reconnect = () => {
    setConnecting(true);
    onReconnect()
      .then(
        () => showAlert({ type: 'success', duration: 5000, content: pinpadTxt('pinpad.reconnected') }),
        ({ message }: Error) => showAlert({ content: message }),
      )
      .finally(() => setConnecting(false));
  };
  return (
    <Flex direction="column" gap={16} alignItems="flex-start">
      <Text dataTestId="pinpad-connected">
        {pinpadTxt('pinpad.connected', { name: findVendor(vendor)?.title ?? vendor })}
      </Text>
      {connection && (
        <Text>{pinpadTxt('pinpad.address', { address: `${connection.ipAddress}:${connection.port}` })}</Text>
      )}
      {device.terminalId && <KaspiPinpadInfo {...device} />}
      {vendor === 'sberbank' && (
        <Button view="secondary" tabIndex={0} onClick={() => void sbrfFiles.toggleOrRestart()}>
          {pinpadTxt('pinpad.files-button')}
        </Button>
      )}
      <Button view="secondary" tabIndex={0} testId="reconnect-pinpad" loading={isConnecting} onClick={reconnect}>
        {pinpadTxt('pinpad.reconnect-button')}
      </Button>
      <ConfirmationDisconnectPinpad id="settings" onConfirm={onDisconnect} />
    </Flex>
  );
}
