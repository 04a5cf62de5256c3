/*
 * Shows the sum of one position and the total of the receipt, both worked out anew from the form's
 * values and stored nowhere.
 */
import { useWatch } from 'react-hook-form';
import { priceInText } from '#shared/format/price.ts';
import { Text } from '#ui-kit/index.ts';
import { useExpenseForm } from '../form.ts';
import { getPositionSum, getReceiptSum, toFiniteNumber } from '../model/form-data.ts';
import { expenseReceiptTxt } from '../texts.ts';

/**
 * Takes kopecks: 26234 is shown as 262,34.
 */
const money = (sum: { toNumber(): number }) => priceInText(toFiniteNumber(sum.toNumber()));

/**
 * Watches the price and quantity of its own row alone.
 */
export function PositionSum({ rowIndex }: { rowIndex: number }) {
  const { control } = useExpenseForm();
  const [price, quantity] = useWatch({
    control,
    name: [`receiptItems.${rowIndex}.price`, `receiptItems.${rowIndex}.quantity`],
  });
  return (
    <Text as="div" variant="header3" align="right">
      {money(getPositionSum(price, quantity))}
    </Text>
  );
}

/**
 * Watches the whole list, so that the total also follows rows being added or removed.
 */
export function ReceiptSum() {
  const { control } = useExpenseForm();
  const items = useWatch({ control, name: 'receiptItems' });
  return (
    <Text variant="header2" dataTestId="expense-total">
      {expenseReceiptTxt('receipt-sum.total-label')} {money(getReceiptSum(items))}
    </Text>
  );
}
