/*
 * Edits the price of one position, in kopecks.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { InputGroup, NumberInput } from '#ui-kit/index.ts';
import { useRowField } from '../form.ts';
import { expenseReceiptTxt } from '../texts.ts';

/**
 * The input works with plain numbers and the form with `Decimal`, so the value is converted both
 * ways: 12,34 is held as 1234. `validate` refuses a price that isn't a `Decimal` above zero.
 */
export function FieldPrice({ rowIndex }: { rowIndex: number }) {
  const { value, error, onChange, ...field } = useRowField(rowIndex, 'price');
  return (
    <InputGroup
      name={field.name}
      ariaLabel={expenseReceiptTxt('field-price.aria-label-item-price', { rowNumber: rowIndex + 1 })}
      errorText={error}
      InputComponent={({ id, isError, ariaLabel }) => (
        <NumberInput.Price
          {...field}
          id={id}
          emptyZero
          placeholder="0,00"
          ariaLabel={ariaLabel}
          isError={isError}
          value={value.toNumber()}
          onChange={(kopecks) => onChange(new Decimal(kopecks))}
        />
      )}
    />
  );
}
