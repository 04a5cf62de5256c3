/*
 * Puts the expense form into a window and guards the way out of it. The form reports whether it
 * holds changes, and `close` uses that to leave at once or to ask first. The caller decides
 * whether the comment field is shown and blocks closing while a submit is running.
 */
import { useState } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Modal } from '#ui-kit/index.ts';
import { ConfirmLeaveFormDialog } from './dialogs/ConfirmLeaveFormDialog.tsx';
import { ExpenseReceiptForm, type SubmitExpense } from './ExpenseReceiptForm.tsx';
import type { ExpenseReceiptFormData } from './model/constants.ts';
import { expenseReceiptTxt } from './texts.ts';

type Props = {
  open: boolean;
  onClose: () => void;
  /**
   * Works both ways: true shows the button, false shows the comment field in the form instead.
   */
  isAddCommentButtonVisible: boolean;
  onClickAddCommentButton: () => void;
  onSubmitForm: SubmitExpense;
  isFiscalAllowed: boolean;
  /** What the cashier had entered before. */
  defaultValues?: ExpenseReceiptFormData;
  /**
   * Set while the expense is being booked: requests to close are then ignored, without a question.
   */
  closeHandlingDisabled?: boolean;
};

/**
 * The form's key changes when `defaultValues` appear or go, because the form takes its starting
 * values when it mounts.
 */
export function ExpenseReceiptModal(props: Props) {
  const { open, onClose, isAddCommentButtonVisible, defaultValues, closeHandlingDisabled = false } = props;
  // Follows `checkFormHasChanges` in the form, so a comment alone is enough to make it true.
  const [isFormDirty, setFormDirty] = useState(false);
  const [isConfirmShown, setConfirmShown] = useState(false);

  // A request that comes while the question is already open does nothing; the answer has to come
  // from the dialog.
  function close() {
    if (closeHandlingDisabled || isConfirmShown) return;
    if (isFormDirty) setConfirmShown(true);
    else onClose();
  }
  return (
    <>
      <Modal
        open={open}
        onClose={close}
        title={expenseReceiptTxt('expense-receipt-modal.title')}
        okText={expenseReceiptTxt('expense-receipt-modal.ok-button-text')}
        dataTestId="expense-receipt-modal"
        options={{
          fullWidth: true,
          footer: null,
          autoFocusable: true,
          isMoneyOut: true,
          closeButton: isAddCommentButtonVisible ? (
            <Button view="outlined-info" onClick={() => props.onClickAddCommentButton()}>
              <Icon data={Icons.Comment24} size={24} aria-hidden="true" />
              {expenseReceiptTxt('expense-receipt-modal.add-comment-button')}
            </Button>
          ) : null,
        }}
      >
        <ExpenseReceiptForm
          key={defaultValues ? 'restored' : 'new'}
          defaultValues={defaultValues}
          onSubmit={props.onSubmitForm}
          isCommentInputVisible={!isAddCommentButtonVisible}
          isFiscalAllowed={props.isFiscalAllowed}
          onDirtyChange={setFormDirty}
        />
      </Modal>
      <ConfirmLeaveFormDialog
        open={isConfirmShown}
        onOk={() => {
          setConfirmShown(false);
          // The dialog goes first, and gives the focus back.
          requestAnimationFrame(() => onClose());
        }}
        onCancel={() => setConfirmShown(false)}
      />
    </>
  );
}
