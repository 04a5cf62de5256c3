import type { ComponentProps, KeyboardEvent, ReactNode } from 'react';
import { nextRowIndex } from '#shared/page/row-steps.ts';
import { ModalFrame } from '../modal/ModalFrame.tsx';
import { ModalStackRegistration } from '../modal/ModalStackRegistration.tsx';
import { DIALOG_BASE_Z_INDEX } from '../modal/stack.ts';
import { useModalStack } from '../modal/use-modal-stack.ts';
import { WindowBody } from '../modal/WindowParts.tsx';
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
  /** Its main button gives money away. */
  isMoneyOut?: boolean;
  children?: ReactNode;
};

/** The arrows go from answer to answer, and into them from the window itself. */
function walkAnswers({ key, target, currentTarget }: KeyboardEvent<HTMLElement>) {
  const step = key === 'ArrowRight' ? 1 : key === 'ArrowLeft' ? -1 : 0;
  const answers = Array.from(currentTarget.querySelectorAll<HTMLElement>('[data-answers] button:enabled'));
  const index = answers.indexOf(target as HTMLElement);
  if (step === 0 || (index < 0 && target !== currentTarget)) return;
  answers[nextRowIndex(index < 0 ? undefined : index, step, answers.length) ?? 0]?.focus();
}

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
        data-money-out={props.isMoneyOut || undefined}
        className={styles.dialog}
        onKeyDown={walkAnswers}
      >
        <DialogHeader title={title} closable={closable} onClose={onCancel} />
        {children && <WindowBody>{children}</WindowBody>}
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
