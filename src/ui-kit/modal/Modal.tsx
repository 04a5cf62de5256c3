import { clsx } from 'clsx';
import type { ComponentPropsWithoutRef, ReactNode } from 'react';
import styles from './Modal.module.css';
import { ModalFooter } from './ModalFooter.tsx';
import { ModalFrame } from './ModalFrame.tsx';
import { ModalHeader } from './ModalHeader.tsx';
import { ModalStackRegistration } from './ModalStackRegistration.tsx';
import { useModalStack } from './use-modal-stack.ts';
import { WindowBody } from './WindowParts.tsx';

/** A slot is empty for null, the standard control when absent or false, otherwise the given node. */
export type ModalOptions = {
  /**
   * false: Escape doesn't close the window, and none of the standard back, close and cancel controls shows.
   * An arrow leads one step back; true adds the cross. A window without such a step has `actionButton: null`.
   */
  closable?: boolean;
  /** The content focuses a control of its own. */
  autoFocusable?: boolean;
  /** A press beside the window closes it. */
  overlayClosable?: boolean;
  actionButton?: ReactNode;
  closeButton?: ReactNode;
  okButton?: ReactNode;
  cancelButton?: ReactNode;
  header?: ReactNode;
  /** Stands under the title. */
  subheader?: ReactNode;
  /** null: no footer. */
  footer?: ReactNode;
  width?: number;
  fullWidth?: boolean;
  containerClassname?: string;
  containerProps?: ComponentPropsWithoutRef<'div'>;
  /** The window stands near the top. */
  isSmallTop?: boolean;
  /** Its main button gives money away. */
  isMoneyOut?: boolean;
};

type Props = {
  open: boolean;
  onClose?: () => void;
  onBack?: () => void;
  title?: string;
  okText?: string;
  cancelText?: string;
  onOk?: () => void;
  dataTestId?: string;
  options?: ModalOptions;
  children?: ReactNode;
};

export function Modal(props: Props) {
  const { open, onClose, onBack, title, okText, cancelText, onOk, dataTestId, options = {}, children } = props;
  const { closable, containerProps } = options;
  const { id, zIndex } = useModalStack({ open, onClose, closable });
  if (!open) return null;

  const header = options.header ?? (
    <ModalHeader
      actionButton={options.actionButton}
      closeButton={options.closeButton}
      closable={closable}
      title={title}
      subheader={options.subheader}
      onClose={onClose}
      onBack={onBack}
    />
  );
  const footer =
    options.footer === undefined ? (
      <ModalFooter
        closable={closable}
        okText={okText}
        cancelText={cancelText}
        cancelButton={options.cancelButton}
        okButton={options.okButton}
        onClose={onClose}
        onOk={onOk}
      />
    ) : (
      options.footer
    );
  return (
    <>
      <ModalStackRegistration id={id} />
      <ModalFrame
        {...containerProps}
        trapId={id}
        zIndex={zIndex}
        autoFocusable={options.autoFocusable}
        onOverlayPress={options.overlayClosable ? onClose : undefined}
        overlayClassName={clsx(options.isSmallTop && styles.smallTop)}
        aria-label={title}
        data-test={dataTestId}
        data-money-out={options.isMoneyOut || undefined}
        style={{ width: options.fullWidth ? undefined : options.width, ...containerProps?.style }}
        className={clsx(options.fullWidth && styles.fullWidth, containerProps?.className, options.containerClassname)}
      >
        {header}
        <WindowBody tabIndex={-1} data-modal-body="">
          {children}
        </WindowBody>
        {footer}
      </ModalFrame>
    </>
  );
}
