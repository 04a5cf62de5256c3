/*
 * Translates the window props of the history into the options of the kit's Modal. One button
 * serves for closing or going back: with onBack it is an arrow in the place of the action button,
 * without it a cross to the right of the header actions. The window is open for as long as it is
 * rendered, so closing it means that the owner stops rendering it.
 */
import type { KeyboardEventHandler, ReactNode } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, IconButton, Modal } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';

export type HistoryModalProps = {
  id: string;
  title: string;
  /** Absent: the window stays until its owner takes it away. */
  onClose?: () => void;
  /** One step back instead of the end. */
  onBack?: () => void;
  fullWidth?: boolean;
  isMoneyOut?: boolean;
  className?: string;
  headerActions?: ReactNode;
  headerContent?: ReactNode;
  footer?: ReactNode;
  onKeyDown?: KeyboardEventHandler<HTMLDivElement>;
  children?: ReactNode;
};

/** The window that all dialogs of the history share. */
export function HistoryModal(props: HistoryModalProps) {
  const { id, title, onClose, onBack, fullWidth, className, headerActions, headerContent, footer, children } = props;
  // Depends on onClose: with onBack alone there is no button at all.
  const close = onClose && (
    <IconButton
      icon={onBack ? Icons.ArrowLeft : Icons.Close}
      dataTestId="modal-close"
      title="Escape"
      aria-label={historyTxt('demand-view.close-window-button')}
      aria-keyshortcuts="Escape"
      onClick={onBack ?? onClose}
    />
  );
  const right = (
    <Flex gap={16} alignItems="center">
      {headerActions}
      {!onBack && close}
    </Flex>
  );
  // `right` is an element and so always truthy; its parts are tested instead, to pass null when it
  // would be empty.
  return (
    <Modal
      open
      title={title}
      onClose={onClose}
      dataTestId={id}
      options={{
        closable: onClose !== undefined,
        actionButton: (onBack && close) || null,
        closeButton: headerActions || (close && !onBack) ? right : null,
        footer: footer ?? null,
        fullWidth,
        isMoneyOut: props.isMoneyOut,
        containerClassname: className,
        containerProps: { onKeyDown: props.onKeyDown },
      }}
    >
      {headerContent}
      {children}
    </Modal>
  );
}
