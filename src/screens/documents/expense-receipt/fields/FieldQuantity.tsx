/*
 * Edits the quantity of one position and lets the row's unit decide whether fractions may be
 * entered.
 */
import { useWatch } from 'react-hook-form';
import { Decimal } from '#shared/domain/decimal.ts';
import { InputGroup, NumberInput } from '#ui-kit/index.ts';
import { useExpenseForm, useRowField } from '../form.ts';
import { isFractional, MAX_EXPENSE_RECEIPT_QUANTITY } from '../model/constants.ts';
import { expenseReceiptTxt } from '../texts.ts';

export function FieldQuantity({ rowIndex }: { rowIndex: number }) {
  const { control } = useExpenseForm();
  // Watched, so that the input changes as soon as another field sets the unit: кг allows
  // fractions, шт doesn't.
  const unit = useWatch({ control, name: `receiptItems.${rowIndex}.uom` });
  // The value is wrapped in `Decimal` again on each change. Rounding a fraction that is already
  // there isn't done here but in `useChangeUnit`, when the unit changes.
  const { value, error, onChange, ...field } = useRowField(rowIndex, 'quantity');
  return (
    <InputGroup
      name={field.name}
      ariaLabel={expenseReceiptTxt('field-quantity.aria-label-quantity-for-item', { rowNumber: rowIndex + 1 })}
      errorText={error}
      InputComponent={({ id, isError, ariaLabel }) => (
        <NumberInput.Quantity
          {...field}
          id={id}
          showStepper
          fractional={isFractional(unit)}
          max={MAX_EXPENSE_RECEIPT_QUANTITY}
          ariaLabel={ariaLabel}
          isError={isError}
          value={value.toNumber()}
          onChange={(quantity) => onChange(new Decimal(quantity))}
        />
      )}
    />
  );
}
