/*
 * Asks whether the expense is to be printed as a fiscal receipt.
 */
import { Button, Dialog } from '#ui-kit/index.ts';
import { expenseReceiptTxt } from '../texts.ts';

/**
 * Three ways out, not two: both confirmations submit the expense, while `onClose` drops the
 * question and leaves the form as it was. The button in the cancel place is therefore an answer
 * and doesn't call `onClose`.
 */
type Props = { open: boolean; onConfirmFiscal: () => void; onConfirmNonFiscal: () => void; onClose: () => void };

export const FiscalConfirmDialog = ({ open, onConfirmFiscal, onConfirmNonFiscal, onClose }: Props) => (
  <Dialog
    open={open}
    title={expenseReceiptTxt('fiscal-confirm-dialog.title')}
    okText={expenseReceiptTxt('fiscal-confirm-dialog.ok-text')}
    // Both answers book the expense: neither has the focus.
    okButtonProps={{ view: 'primary', autoFocus: false, alwaysShowFocusRing: true }}
    onOk={onConfirmFiscal}
    onCancel={onClose}
    cancelButton={
      <Button view="secondary" size="medium" onClick={() => onConfirmNonFiscal()}>
        {expenseReceiptTxt('fiscal-confirm-dialog.cancel-button')}
      </Button>
    }
  />
);
