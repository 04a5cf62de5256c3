import { useExpenseForm } from '../form.ts';
import { isFractional, type Uom } from '../model/constants.ts';

/** Half of a piece can't be sold: a quantity whose unit becomes whole becomes whole with it. */
export function useChangeUnit(rowIndex: number) {
  const { getValues, setValue } = useExpenseForm();
  return (unit: Uom) => {
    const path = `receiptItems.${rowIndex}` as const;
    setValue(`${path}.uom`, unit);
    if (!isFractional(unit)) setValue(`${path}.quantity`, getValues(`${path}.quantity`).round(0));
  };
}
