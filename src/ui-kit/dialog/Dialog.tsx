import type { ComponentProps, ReactNode } from 'react';
import { ModalFrame } from '../modal/ModalFrame.tsx';
import { ModalStackRegistration } from '../modal/ModalStackRegistration.tsx';
import { DIALOG_BASE_Z_INDEX } from '../modal/stack.ts';
import { useModalStack } from '../modal/use-modal-stack.ts';
import styles from './Dialog.module.css';
import { DialogFooter } from './DialogFooter.tsx';
import { DialogHeader } from './DialogHeader.tsx';

type Props = ComponentProps<typeof DialogFooter> & {
  open: boolean;
  /** Of the element only: several dialogs may share one. */
  id?: string;
  dataTestId?: string;
  title?: string;
  /** Has a cross; Escape cancels without one, too. */
  closable?: boolean;
  overlayClosable?: boolean;
  onCancel?: () => void;
  baseZIndex?: number;
  tabIndex?: number;
  /** The first control takes the focus, not the window. */
  autoFocusable?: boolean;
  children?: ReactNode;
};

/** A question to the cashier. Escape, the cross and a press beside it cancel; the cancel button does what its caller says. Without `onCancel` it must be answered. */
export function Dialog(props: Props) {
  const { open, title, closable = true, overlayClosable = false, onCancel, children } = props;
  const stack = useModalStack({ open, onClose: onCancel });
  if (!open) return null;
  return (
    <>
      <ModalStackRegistration id={stack.id} baseZIndex={props.baseZIndex ?? DIALOG_BASE_Z_INDEX} />
      <ModalFrame
        trapId={stack.id}
        zIndex={stack.zIndex}
        autoFocusable={props.autoFocusable}
        onOverlayPress={overlayClosable ? onCancel : undefined}
        id={props.id}
        tabIndex={props.tabIndex ?? -1}
        aria-label={title}
        data-test={props.dataTestId}
        className={styles.dialog}
      >
        <DialogHeader title={title} closable={closable} onClose={onCancel} />
        {children && <div className={styles.body}>{children}</div>}
        <DialogFooter
          okText={props.okText}
          onOk={props.onOk}
          cancelButton={props.cancelButton}
          okButtonProps={props.okButtonProps}
        />
      </ModalFrame>
    </>
  );
}
