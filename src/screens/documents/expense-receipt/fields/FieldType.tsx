/*
 * Picks the type of a position and keeps its unit among those which that type allows. A new unit
 * goes through `useChangeUnit`, which may round the quantity too.
 */
import { Select } from '#ui-kit/index.ts';
import { useExpenseForm, useRowField } from '../form.ts';
import { type ExpenseType, isUom, TYPES, UOM_BY_POSITION_TYPE } from '../model/constants.ts';
import { expenseReceiptTxt } from '../texts.ts';
import { useChangeUnit } from './use-change-unit.ts';

export function FieldType({ rowIndex }: { rowIndex: number }) {
  const { value, error, onChange, onBlur } = useRowField(rowIndex, 'type');
  const { getFieldState, getValues } = useExpenseForm();
  const changeUnit = useChangeUnit(rowIndex);

  // With ч touched, going from работа to услуга keeps ч; with кг, going from товар to услуга gives
  // шт, the first unit of the list. A unit counts as touched once its select has lost the focus.
  function changeType(type: ExpenseType) {
    onChange(type);
    const path = `receiptItems.${rowIndex}.uom` as const;
    const units = UOM_BY_POSITION_TYPE[type];
    const unit = getValues(path);
    // A unit that the cashier has chosen stays, if it can.
    const stays = getFieldState(path).isTouched && isUom(unit) && units.includes(unit);
    if (!stays) changeUnit(units[0]!);
  }
  return (
    <Select
      fullWidth
      aria-label={expenseReceiptTxt('field-type.item-type-aria-label', { rowNumber: rowIndex + 1 })}
      isError={error !== undefined}
      value={value}
      onChange={changeType}
      onBlur={onBlur}
    >
      {Object.entries(TYPES).map(([type, label]) => (
        <Select.Option key={type} value={type}>
          {label}
        </Select.Option>
      ))}
    </Select>
  );
}
