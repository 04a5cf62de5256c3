/*
 * Asks whether an expense that has been filled in may be thrown away.
 */
import { Button, Dialog, Text } from '#ui-kit/index.ts';
import { expenseReceiptTxt } from '../texts.ts';

type Props = { open: boolean; onOk: () => void; onCancel: () => void };

/**
 * The button that returns to editing has the focus, so a hasty Enter keeps what was entered.
 * Closing the dialog calls the same `onCancel`; only `onOk` gives the receipt up.
 */
export const ConfirmLeaveFormDialog = ({ open, onOk, onCancel }: Props) => (
  <Dialog
    open={open}
    autoFocusable
    title={expenseReceiptTxt('confirm-leave-form-dialog.title')}
    okText={expenseReceiptTxt('confirm-leave-form-dialog.delete-receipt-button')}
    okButtonProps={{ view: 'primary' }}
    onOk={onOk}
    onCancel={onCancel}
    cancelButton={
      <Button view="secondary" size="medium" autoFocus onClick={() => onCancel()}>
        {expenseReceiptTxt('confirm-leave-form-dialog.return-to-editing-button')}
      </Button>
    }
  >
    <Text variant="body-l">{expenseReceiptTxt('confirm-leave-form-dialog.delete-expense-receipt-question')}</Text>
  </Dialog>
);
