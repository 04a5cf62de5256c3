import { useRef, useState } from 'react';
import { Modal } from '#ui-kit/index.ts';
import type { ConnectPinpadFormData } from '../address-form.ts';
import { pinpadTxt } from '../texts.ts';
import { ConnectionLoading } from './ConnectionLoading.tsx';
import { UnitodiAddressForm } from './UnitodiAddressForm.tsx';

type Props = {
  isLoading: boolean;
  open: boolean;
  onClose: () => void;
  onSubmit: (address: ConnectPinpadFormData) => void;
};

/** Asks for the address of the Unitodi terminal's service, and waits for the terminal. */
export function ConnectPinpadModal({ isLoading, open, onClose, onSubmit }: Props) {
  const form = useRef<{ submit(): void }>(null);
  // A terminal that didn't answer is mostly sought once more with one digit changed.
  const [sought, setSought] = useState<ConnectPinpadFormData>();
  const search = (address: ConnectPinpadFormData) => {
    setSought(address);
    onSubmit(address);
  };
  return (
    <Modal
      open={open}
      title={pinpadTxt('connect-pinpad-modal.title')}
      okText={pinpadTxt('connect-pinpad-modal.find-button')}
      onOk={() => form.current?.submit()}
      onClose={onClose}
      dataTestId="unitodi-connection-modal"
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
      {isLoading ? <ConnectionLoading /> : <UnitodiAddressForm ref={form} address={sought} onSubmit={search} />}
    </Modal>
  );
}
