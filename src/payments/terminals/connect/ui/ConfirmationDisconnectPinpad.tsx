/*
 * Draws the button that disconnects a terminal and puts a question before the act. The button only
 * opens the dialog; `onConfirm` runs on its OK alone, and cancelling just closes it. Whether the
 * question is open is kept here, so the parent hears nothing of a cancelled one.
 */
import { useState } from 'react';
import { processTabKey } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { Button, Dialog } from '#ui-kit/index.ts';
import { pinpadTxt } from '../texts.ts';

/** Whoever walks through the list of settings keeps the focus there. */
const isInMenu = () => document.getElementById('settingsMenu')?.contains(document.activeElement) ?? false;

/** `id`: the element in which Tab stays while this is shown. */
export function ConfirmationDisconnectPinpad({ id, onConfirm }: { id?: string; onConfirm: () => void }) {
  const [isAsking, setAsking] = useState(false);
  const close = () => setAsking(false);
  // Listens on the whole document, so Tab is caught wherever the focus stands. Without an `id`
  // there is no element to stay in, and Tab is left to the browser.
  useDocumentKeyDown((event) => {
    if (id && event.code === 'Tab') processTabKey(event, id);
  });
  return (
    <>
      <Button
        view="secondary-danger"
        testId="button"
        tabIndex={0}
        autoFocus={!isInMenu()}
        onClick={() => setAsking(true)}
      >
        {pinpadTxt('pinpad.disconnect-button')}
      </Button>
      <Dialog
        open={isAsking}
        id={id}
        title={pinpadTxt('pinpad.disconnect-confirmation-title')}
        okText={pinpadTxt('pinpad.disconnect-confirmation-ok-button')}
        okButtonProps={{ view: 'secondary-danger' }}
        onOk={() => {
          // Closing comes first, so the question is gone even if `onConfirm` throws.
          close();
          onConfirm();
        }}
        cancelButton={
          <Button size="medium" view="secondary" testId="cancel-btn" onClick={close}>
            {pinpadTxt('pinpad.confirmation-disconnect-pinpad.cancel-button')}
          </Button>
        }
        onCancel={close}
      >
        {pinpadTxt('pinpad.disconnect-confirmation-message')}
      </Dialog>
    </>
  );
}
