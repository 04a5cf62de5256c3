import { useEffect } from 'react';
import {
  type FieldErrors,
  type FieldPath,
  type Resolver,
  type UseFormReturn,
  useController,
  useFormContext,
} from 'react-hook-form';
import { Decimal } from '#shared/domain/decimal.ts';
import type { ExpenseReceiptFormData, ExpenseReceiptFormItem } from './model/constants.ts';
import { isDefaultReceiptItem } from './model/form-data.ts';
import { expenseReceiptTxt } from './texts.ts';

type Form = UseFormReturn<ExpenseReceiptFormData>;

export const useExpenseForm = () => useFormContext<ExpenseReceiptFormData>();

/** One field of a row: what it holds, how to change it, and what is wrong about it. */
export function useRowField<Name extends keyof ExpenseReceiptFormItem>(rowIndex: number, name: Name) {
  const { field, fieldState } = useController<ExpenseReceiptFormData>({ name: `receiptItems.${rowIndex}.${name}` });
  return { ...field, value: field.value as ExpenseReceiptFormItem[Name], error: fieldState.error?.message };
}

const error = (key: Parameters<typeof expenseReceiptTxt>[0]) => ({ type: 'validate', message: expenseReceiptTxt(key) });

function faultsOf({ name, price, quantity }: ExpenseReceiptFormItem) {
  return {
    ...(!name.trim() && { name: error('error.name') }),
    ...(!(price instanceof Decimal && price.gt(0)) && { price: error('error.price') }),
    ...(!(quantity instanceof Decimal && quantity.gt(0)) && { quantity: error('error.quantity') }),
  };
}

/** Rows that were never filled in are no fault, unless there is nothing else. */
export const validate: Resolver<ExpenseReceiptFormData> = (data) => {
  const { receiptItems } = data;
  const isEmpty = receiptItems.every(isDefaultReceiptItem);
  const faults = receiptItems.map((item, index) =>
    isDefaultReceiptItem(item) && !(isEmpty && index === 0) ? {} : faultsOf(item),
  );
  const isValid = faults.every((fault) => Object.keys(fault).length === 0);
  if (isValid) return { values: data, errors: {} };
  return { values: {}, errors: { receiptItems: faults } as unknown as FieldErrors<ExpenseReceiptFormData> };
};

/** What is wrong about a field goes as soon as the cashier has put it right. */
export function useRevalidateInvalidFieldsOnChange({
  watch,
  trigger,
  getFieldState,
}: Pick<Form, 'watch' | 'trigger' | 'getFieldState'>) {
  useEffect(() => {
    const { unsubscribe } = watch((_, { name, type }) => {
      if (type === 'change' && name && getFieldState(name).invalid)
        void trigger(name as FieldPath<ExpenseReceiptFormData>);
    });
    return unsubscribe;
  }, [watch, trigger, getFieldState]);
}
