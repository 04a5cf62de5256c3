/*
 * Asks for a sum and a comment, checks both, and hands them to the caller, who moves the cash. The
 * sum arrives in currency units, is kept in kopecks while it is edited, and leaves in units again:
 * 12.5 becomes 1250 and then 12.5. The button and the keys lead to the same submit. While the move
 * runs, neither a second submit nor closing gets through, and it is the caller who takes the
 * window away after success.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { type Kopecks, toKopecks, toUnits } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { finishByEnter } from '#shared/page/finish-by-enter.ts';
import { NumberInput, TextArea } from '#ui-kit/index.ts';
import { shiftTxt } from '../texts.ts';
import { CashField, CashModal } from './CashModal.tsx';

export const MAX_COMMENT_LENGTH = 500;

/** Amounts are in currency units. */
export type DrawerCashRequest = { kind: 'cashIn' | 'cashOut'; amount: number; comment: string };

type Props = {
  dialog: DrawerCashRequest;
  /** The window stays until it is closed: over it the cashier reads why nothing was moved, which this answers by false. */
  onSubmit: (amount: number, comment: string) => Promise<boolean>;
  onClose: () => void;
};

/** Cash put into the drawer or taken out of it during the shift. */
export function DrawerCashDialog({ dialog, onSubmit, onClose }: Props) {
  // Whole kopecks inside: sums of fractions drift.
  const [amount, setAmount] = useState<number>(() => toKopecks(dialog.amount));
  const [comment, setComment] = useState(dialog.comment);
  // Set anew by each submit, so a mark stays while the cashier types and goes at the next try.
  const [errors, setErrors] = useState({ amount: false, comment: false });
  const [isMoving, setMoving] = useState(false);

  const amountField = useRef<HTMLInputElement>(null);
  const commentField = useRef<HTMLTextAreaElement>(null);

  async function move() {
    setMoving(true);
    try {
      // On false the window is still there, so the focus returns to the sum for another try.
      if (!(await onSubmit(toUnits(amount as Kopecks), comment))) amountField.current?.focus();
    } finally {
      // Runs after a rejection too, else the window could be neither submitted nor closed again.
      setMoving(false);
    }
  }

  function submit() {
    if (isMoving) return;
    // A comment of spaces alone counts as empty, though the text is passed on untrimmed.
    const found = { amount: amount <= 0, comment: comment.trim() === '' };
    setErrors(found);
    // Both fields may be marked, but the focus goes to the first wrong one: with 0 and no comment,
    // to the sum.
    if (found.amount) amountField.current?.focus();
    else if (found.comment) commentField.current?.focus();
    else runInBackground(move(), 'Наличные не проведены');
  }

  function handleKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' || !event.ctrlKey) {
      // The comment may have several lines.
      if (!event.shiftKey) finishByEnter(submit)(event);
      return;
    }
    event.preventDefault();
    // The shift page's main button has the same Ctrl+Enter, so the key must not travel further up
    // from here.
    event.stopPropagation();
    submit();
  }

  return (
    <CashModal
      id="drawerCash"
      title={shiftTxt(dialog.kind === 'cashIn' ? 'drawer-cash.title-cash-in' : 'drawer-cash.title')}
      submitText={shiftTxt('drawer-cash.save-button')}
      submitTitle="Ctrl+Enter"
      submitLogId="DrawerCashUI/Save"
      autoFocusable
      isMoneyOut={dialog.kind === 'cashOut'}
      isWorking={isMoving}
      onSubmit={submit}
      onClose={() => isMoving || onClose()}
      onKeyDown={handleKey}
    >
      <CashField
        dataTestId="amount-field"
        label={shiftTxt('drawer-cash.amount-label')}
        error={errors.amount ? shiftTxt('drawer-cash.amount-must-be-greater-than-0') : undefined}
      >
        <NumberInput.Price
          ref={amountField}
          autoFocus
          emptyZero
          placeholder="0"
          inputSize="large"
          dataTestId="amount-input"
          isError={errors.amount}
          value={amount}
          onChange={setAmount}
        />
      </CashField>
      <CashField
        dataTestId="comment-field"
        label={shiftTxt('drawer-cash.comment-label')}
        error={errors.comment ? shiftTxt('drawer-cash.comment-cannot-be-empty') : undefined}
      >
        <TextArea
          ref={commentField}
          id="description"
          dataTestId="description-input"
          fullWidth
          maxLength={MAX_COMMENT_LENGTH}
          isError={errors.comment}
          value={comment}
          onChange={setComment}
        />
      </CashField>
    </CashModal>
  );
}
