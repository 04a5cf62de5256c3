/*
 * Assembles a window of the history from lists of actions and optional content. The state sits in
 * useHistoryDialog: the notice, the delete question, the QR picture in view and the action still
 * running. Buttons drawn here and keys pressed in the window both reach an action through the
 * hook's triggerAction, so they obey the same checks. HistoryModal supplies the frame, and the
 * notice and the delete question are small dialogs inside it.
 */
import { clsx } from 'clsx';
import type { KeyboardEvent, ReactNode } from 'react';
import { Button, type ButtonProps, Dialog } from '#ui-kit/index.ts';
import { WindowFooter } from '#ui-kit/modal/WindowParts.tsx';
import { historyTxt } from '../texts.ts';
import type { HistoryAction, InformationItem } from './actions.ts';
import styles from './HistoryDialog.module.css';
import { HistoryModal, type HistoryModalProps } from './HistoryModal.tsx';
import {
  HistoryActionButton,
  HistoryAlerts,
  HistoryMessages,
  HistoryOperationBanner,
  HistoryWarnings,
  InformationTable,
  type MessageStatus,
} from './parts.tsx';
import { type HistoryDialogLists, useHistoryDialog } from './use-history-dialog.ts';

/**
 * The three omitted props are filled in here. headerActions returns through HistoryDialogLists as
 * a list of actions instead of a ready node.
 */
export type HistoryDialogProps = Omit<HistoryModalProps, 'headerActions' | 'footer' | 'onKeyDown'> &
  HistoryDialogLists & {
    /** Of the bar that the actions stand in. */
    actionsClassName?: string;
    /**
     * Goes to the footer buttons only; a view set here wins over the view of the action.
     */
    actionButtonProps?: ButtonProps;
    /** What the actions will do: in sight above them, however long the content is. */
    outcome?: ReactNode;
    information?: readonly InformationItem[];
    messages?: readonly string[];
    status?: MessageStatus;
    warnings?: readonly string[];
    alerts?: readonly string[];
    banner?: { title: string; text: string };
    /** There is nothing to fill in: Enter closes it like Escape. */
    closesOnEnter?: boolean;
    children?: ReactNode;
  };

/** A window of the history with its actions, which also have keys. */
export function HistoryDialog(props: HistoryDialogProps) {
  const { actions = [], headerActions = [], toolbarActions = [], bodyActions = [], qrCodes = [], onDelete } = props;
  const { actionsClassName, actionButtonProps, information = [], messages = [], status = 'ready' } = props;
  const { outcome, id, title, onClose, onBack, className, fullWidth, headerContent, isMoneyOut, children } = props;
  const dialog = useHistoryDialog({ actions, headerActions, toolbarActions, bodyActions, qrCodes, onDelete });
  // While either small dialog is open, the window gets no key handler, so that a shortcut or Enter
  // can't act behind the question.
  const isAsking = dialog.notice !== undefined || dialog.confirmDelete;

  function handleKeyDown(event: KeyboardEvent) {
    // Must run first: it prevents the default of a key that it uses, and the check of
    // defaultPrevented below then keeps the same key from closing the window too.
    dialog.handleKeyDown(event);
    const { key, ctrlKey, target } = event;
    // Enter already has a meaning on a button or a link and in a field. closest also finds the
    // control when the target is an element inside it, such as an icon.
    const isForControl = target instanceof Element && target.closest('button, a, input, textarea');
    if (!props.closesOnEnter || key !== 'Enter' || ctrlKey || event.defaultPrevented || isForControl) return;
    event.preventDefault();
    // Without onClose the Enter is still consumed, but the window stays.
    onClose?.();
  }

  // The label doubles as the React key, so the labels within one list have to differ.
  const buttons = (list: readonly HistoryAction[], buttonProps?: ButtonProps, iconOnly?: boolean) =>
    list.map((action) => (
      <HistoryActionButton
        key={action.label}
        action={action}
        iconOnly={iconOnly}
        buttonProps={buttonProps}
        onAction={dialog.triggerAction}
      />
    ));
  // An empty list of header actions is passed as false, because HistoryModal tests that prop for
  // truth and an empty array would count as content. The QR caption counts from one: index 0 of
  // three pictures reads 1 / 3, and a single picture has no caption.
  return (
    <HistoryModal
      {...{ id, title, onClose, onBack, fullWidth, headerContent, isMoneyOut }}
      className={clsx(styles.dialog, className)}
      headerActions={headerActions.length > 0 && buttons(headerActions, { view: 'secondary' }, true)}
      footer={
        actions.length > 0 && (
          <WindowFooter className={actionsClassName}>
            {outcome}
            {buttons(actions, actionButtonProps)}
          </WindowFooter>
        )
      }
      onKeyDown={isAsking ? undefined : handleKeyDown}
    >
      <HistoryOperationBanner banner={props.banner} onDelete={onDelete} requestDelete={dialog.requestDelete} />
      <HistoryWarnings warnings={props.warnings ?? []} />
      <HistoryAlerts alerts={props.alerts ?? []} />
      {toolbarActions.length > 0 && (
        <div className={styles.toolbar}>{buttons(toolbarActions, { view: 'secondary' })}</div>
      )}
      {children}
      <InformationTable information={information} />
      {qrCodes.length > 0 && (
        <figure className={styles.qrCode}>
          <img src={qrCodes[dialog.currentQr]} alt={historyTxt('operation-view.fiscal-code')} data-test="qrcode" />
          {qrCodes.length > 1 && (
            <figcaption>
              ← {dialog.currentQr + 1} / {qrCodes.length} →
            </figcaption>
          )}
        </figure>
      )}
      {bodyActions.length > 0 && <div className={styles.toolbar}>{buttons(bodyActions)}</div>}
      <HistoryMessages messages={messages} status={status} />
      <Dialog
        open={dialog.notice !== undefined}
        title={title}
        okText="OK"
        okButtonProps={{ view: 'primary' }}
        onOk={dialog.closeNotice}
        onCancel={dialog.closeNotice}
      >
        {dialog.notice}
      </Dialog>
      <Dialog
        open={dialog.confirmDelete}
        title={historyTxt('operation-view-elements.delete-question')}
        okText={historyTxt('operation-view-elements.delete-button')}
        onOk={dialog.deleteOperation}
        onCancel={dialog.cancelDelete}
        cancelButton={
          <Button size="medium" view="secondary" onClick={dialog.cancelDelete}>
            {historyTxt('operation-view-elements.keep-button')}
          </Button>
        }
      />
    </HistoryModal>
  );
}
