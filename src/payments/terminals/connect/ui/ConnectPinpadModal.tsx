import { useRef, useState } from 'react';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Modal } from '#ui-kit/index.ts';
import { usualAddressOf } from '../../page/vendors.ts';
import type { ConnectPinpadFormData } from '../address-form.ts';
import { pinpadStore } from '../store.ts';
import { pinpadTxt } from '../texts.ts';
import { AddressForm } from './AddressForm.tsx';
import { ConnectionLoading } from './ConnectionLoading.tsx';

type Props = {
  isLoading: boolean;
  open: boolean;
  onClose: () => void;
  onSubmit: (address: ConnectPinpadFormData) => void;
};

/** Asks for the address of the terminal's service, and waits for the terminal. */
export function ConnectPinpadModal({ isLoading, open, onClose, onSubmit }: Props) {
  const form = useRef<{ submit(): void }>(null);
  // A terminal that didn't answer is mostly sought once more with one digit changed.
  const [sought, setSought] = useState<Partial<Record<string, ConnectPinpadFormData>>>({});
  const vendor = useSelector(pinpadStore, (state) => state.vendor) ?? 'unitodi';
  const search = (address: ConnectPinpadFormData) => {
    setSought({ ...sought, [vendor]: address });
    onSubmit(address);
  };
  return (
    <Modal
      open={open}
      title={pinpadTxt('connect-pinpad-modal.title')}
      okText={pinpadTxt('connect-pinpad-modal.find-button')}
      onOk={() => form.current?.submit()}
      onClose={onClose}
      dataTestId={`${vendor}-connection-modal`}
      options={{
        // The search ends by itself, and soon: left alone it would connect behind the cashier's back.
        closable: isLoading ? false : undefined,
        autoFocusable: true,
        overlayClosable: !isLoading,
        closeButton: null,
        cancelButton: null,
        ...(isLoading && { okButton: null, actionButton: null }),
      }}
    >
      {isLoading ? (
        <ConnectionLoading />
      ) : (
        <AddressForm ref={form} vendor={vendor} address={sought[vendor] ?? usualAddressOf(vendor)!} onSubmit={search} />
      )}
    </Modal>
  );
}
