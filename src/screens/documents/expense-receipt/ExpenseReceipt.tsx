import { useState } from 'react';
import type { SubmitExpense } from './ExpenseReceiptForm.tsx';
import { ExpenseReceiptModal } from './ExpenseReceiptModal.tsx';

type Props = {
  isFiscalAllowed: boolean;
  /** Answers once the money is booked; fails while the cashier can try again, after telling him why. */
  onSubmit: SubmitExpense;
  onClose: () => void;
};

/** Cash that the shop pays out of the drawer for goods, work or services. */
export function ExpenseReceipt({ isFiscalAllowed, onSubmit, onClose }: Props) {
  const [hasComment, setHasComment] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);

  const submit: SubmitExpense = async (data, how) => {
    setSubmitting(true);
    try {
      await onSubmit(data, how);
      onClose();
    } catch {
      // The cashier has been told, and the form keeps what he has entered.
    } finally {
      setSubmitting(false);
    }
  };
  return (
    <ExpenseReceiptModal
      open
      onClose={onClose}
      isAddCommentButtonVisible={!hasComment}
      onClickAddCommentButton={() => setHasComment(true)}
      onSubmitForm={submit}
      isFiscalAllowed={isFiscalAllowed}
      closeHandlingDisabled={isSubmitting}
    />
  );
}
