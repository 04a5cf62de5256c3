/*
 * Lays out a window's cancel and confirm buttons, each of which the caller can replace or remove
 * through its slot.
 */
import type { ReactNode } from 'react';
import { Button } from '../button/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { slotNode } from './slots.ts';
import { WindowFooter } from './WindowParts.tsx';

type Props = {
  closable?: boolean;
  okText?: string;
  cancelText?: string;
  cancelButton?: ReactNode;
  okButton?: ReactNode;
  hideFooter?: boolean;
  onClose?: () => void;
  onOk?: () => void;
};

export function ModalFooter(props: Props) {
  // Closable counts as true when absent. With false there is no standard cancel button, but a node
  // given as cancelButton still shows, and the confirm button stays.
  const { closable = true, okText, cancelText = sharedUiTxt('modal.cancel'), onClose, onOk } = props;
  if (props.hideFooter) return null;
  const cancel = closable && (
    <Button view="secondary" size="medium" fullWidth testId="modal-cancel-btn" onClick={() => onClose?.()}>
      {cancelText}
    </Button>
  );
  const ok = (
    <Button size="medium" fullWidth testId="modal-ok-btn" onClick={() => onOk?.()}>
      {okText}
    </Button>
  );
  return (
    <WindowFooter data-test="modal-footer">
      {slotNode(props.cancelButton, cancel)}
      {slotNode(props.okButton, ok)}
    </WindowFooter>
  );
}
