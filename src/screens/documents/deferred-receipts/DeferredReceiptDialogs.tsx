/*
 * Asks the cashier to confirm a removal, and shows progress while receipts are worked on. Both
 * dialogs are always rendered and opened by props: confirmation picks the question, and closes it
 * by being undefined. The confirm button waits for warning to become a string, so nobody agrees
 * before the text that goes with the removal is known.
 */
import { Button, Dialog, ProgressModal } from '#ui-kit/index.ts';
import { uiTxt } from '#ui-kit/legacy/dialogs/index.ts';
import styles from './DeferredReceipts.module.css';
import { deferredReceiptTxt } from './logic/texts.ts';
import type { RemovalScope } from './logic/use-removal-confirmation.ts';

type Props = {
  confirmation: RemovalScope | undefined;
  /** What the cashier has to know before he confirms it; absent until that is found out. */
  warning?: string;
  /**
   * The progress dialog's onClose does nothing, so it is for this flag alone to take the dialog
   * away.
   */
  processing: boolean;
  onCancelRemoval: () => void;
  onConfirmRemoval: () => void;
};

const QUESTIONS = {
  one: 'deferred-receipt-ui.confirm-dialog-remove-receipt-message',
  all: 'deferred-receipt-ui.confirm-delete-all-receipts',
} as const;

/**
 * An empty warning is not an absent one: '' enables the confirm button and draws no box, undefined
 * keeps the button disabled.
 */
export function DeferredReceiptDialogs(props: Props) {
  const { confirmation, warning, processing, onCancelRemoval, onConfirmRemoval } = props;
  const title = deferredReceiptTxt('deferred-receipt.receipt-processing');
  return (
    <>
      <Dialog
        id="ConfirmingDialogElement"
        open={confirmation !== undefined}
        closable={false}
        overlayClosable={false}
        autoFocusable
        title={confirmation && deferredReceiptTxt(QUESTIONS[confirmation])}
        onCancel={onCancelRemoval}
        cancelButton={
          <Button size="medium" view="secondary" onClick={() => onCancelRemoval()}>
            {uiTxt('confirm-dialog.cancel-button-label')}
          </Button>
        }
        okText={uiTxt('confirm-dialog.confirm-button-label')}
        // The first control has the focus: it removes nothing.
        okButtonProps={{ view: 'primary-danger', disabled: warning === undefined }}
        onOk={onConfirmRemoval}
      >
        {warning && <div className={styles.warning}>{warning}</div>}
      </Dialog>
      <ProgressModal open={processing} status="IN_PROGRESS" title={title} contentText={title} onClose={() => {}} />
    </>
  );
}
