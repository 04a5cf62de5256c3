/*
 * Picks the unit of a position from those that its type allows.
 */
import { useWatch } from 'react-hook-form';
import { Select } from '#ui-kit/index.ts';
import { useExpenseForm, useRowField } from '../form.ts';
import { UOM_BY_POSITION_TYPE, UOM_OPTIONS } from '../model/constants.ts';
import { expenseReceiptTxt } from '../texts.ts';
import { useChangeUnit } from './use-change-unit.ts';

export function FieldUoM({ rowIndex }: { rowIndex: number }) {
  const { control } = useExpenseForm();
  // Watched, so that the options follow the type at once.
  const type = useWatch({ control, name: `receiptItems.${rowIndex}.type` });
  // The field's own `onChange` is left out on purpose: `changeUnit` sets the unit and also rounds
  // the quantity, so 2,5 кг becomes 3 шт. `onBlur` marks the unit as touched, which `FieldType`
  // relies on.
  const { value, error, onBlur } = useRowField(rowIndex, 'uom');
  const changeUnit = useChangeUnit(rowIndex);
  return (
    <Select
      fullWidth
      aria-label={expenseReceiptTxt('field-uom.item-uom-aria-label', { rowNumber: rowIndex + 1 })}
      isError={error !== undefined}
      value={value}
      onChange={(unit) => changeUnit(unit as keyof typeof UOM_OPTIONS)}
      onBlur={onBlur}
    >
      {(UOM_BY_POSITION_TYPE[type] ?? []).map((unit) => (
        <Select.Option key={unit} value={unit}>
          {UOM_OPTIONS[unit].label}
        </Select.Option>
      ))}
    </Select>
  );
}
