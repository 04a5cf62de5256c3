/*
 * Shows the button that adds a row to the expense receipt, or a hint in its place once the limit
 * is reached.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Text } from '#ui-kit/index.ts';
import {
  DEFAULT_EXPENSE_RECEIPT_FORM_ITEM,
  type ExpenseReceiptFormItem,
  MAX_EXPENSE_RECEIPT_ITEMS_HINT,
} from './model/constants.ts';
import { expenseReceiptTxt } from './texts.ts';

type Props = { onAdd: (row: ExpenseReceiptFormItem) => void; isLimitReached: boolean };

/**
 * Hands over a copy of the default row, so that the shared constant itself isn't put into the
 * form.
 */
export const AddExpenseRow = ({ onAdd, isLimitReached }: Props) =>
  isLimitReached ? (
    <Text variant="body-s">{MAX_EXPENSE_RECEIPT_ITEMS_HINT()}</Text>
  ) : (
    <Button view="outlined-info" type="button" onClick={() => onAdd({ ...DEFAULT_EXPENSE_RECEIPT_FORM_ITEM })}>
      <Icon data={Icons.Plus24} size={24} aria-hidden="true" />
      {expenseReceiptTxt('add-expense-row.add-item-button')}
    </Button>
  );
