/*
 * Holds what the cashier enters on an expense receipt and sends it on. The rows, the comment and
 * the totals reach the same form state through `FormProvider`. Both the submit button and
 * Ctrl+Enter end in `send`, which checks the values, prepares them and then either submits them at
 * once or parks them in `asked` until the fiscal question is answered. While the caller's promise
 * is pending, the fields are disabled and a further submit is dropped. Each change is also
 * reported upwards, so that the window knows whether closing would lose anything.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { FormProvider, useFieldArray, useForm } from 'react-hook-form';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { Button } from '#ui-kit/index.ts';
import { AddExpenseRow } from './AddExpenseRow.tsx';
import { FiscalConfirmDialog } from './dialogs/FiscalConfirmDialog.tsx';
import styles from './ExpenseReceipt.module.css';
import { ExpenseReceiptRow } from './ExpenseReceiptRow.tsx';
import { FieldComment } from './fields/FieldComment.tsx';
import { ReceiptSum } from './fields/sums.tsx';
import { useRevalidateInvalidFieldsOnChange, validate } from './form.ts';
import {
  DEFAULT_EXPENSE_RECEIPT_FORM_DATA,
  type ExpenseReceiptFormData,
  MAX_EXPENSE_RECEIPT_ITEMS,
} from './model/constants.ts';
import { checkFormHasChanges, prepareFormData } from './model/form-data.ts';
import { expenseReceiptTxt } from './texts.ts';

/** `fiscal`: printed as a receipt of its own, not as a mere payment out of the drawer. */
export type SubmitExpense = (data: ExpenseReceiptFormData, how: { fiscal: boolean }) => Promise<void>;

type Props = {
  defaultValues?: ExpenseReceiptFormData;
  onSubmit: SubmitExpense;
  isCommentInputVisible: boolean;
  onDirtyChange: (isDirty: boolean) => void;
  isFiscalAllowed: boolean;
};

/**
 * In the order of the cells in `ExpenseReceiptRow`; the row number and the remove button have
 * headings of their own around these.
 */
const COLUMNS = ['name', 'type', 'price', 'quantity', 'unit', 'sum'] as const;

export function ExpenseReceiptForm(props: Props) {
  const { defaultValues, onSubmit, isCommentInputVisible, onDirtyChange, isFiscalAllowed } = props;
  // `reValidateMode` keeps the library from checking again at each change after a failed submit;
  // `useRevalidateInvalidFieldsOnChange` does that for the faulty field alone.
  const form = useForm<ExpenseReceiptFormData>({
    defaultValues: defaultValues ?? DEFAULT_EXPENSE_RECEIPT_FORM_DATA,
    resolver: validate,
    reValidateMode: 'onSubmit',
  });
  const { fields, append, remove } = useFieldArray({ control: form.control, name: 'receiptItems' });
  // Data already checked and prepared that waits for the fiscal answer; undefined means that no
  // question is open.
  const [asked, setAsked] = useState<ExpenseReceiptFormData>();
  const [isSubmitting, setSubmitting] = useState(false);
  // Read by a second key before the next drawing.
  const isRunning = useRef(false);
  useRevalidateInvalidFieldsOnChange(form);

  const report = useLatest(onDirtyChange);
  const { watch, getValues } = form;
  // Tells once at the start, as restored values may already count as changes, and then at each
  // change. The callback goes through `report.current`, so a new `onDirtyChange` needs no new
  // subscription.
  useEffect(() => {
    const tell = () => report.current(checkFormHasChanges(getValues()));
    tell();
    return watch(tell).unsubscribe;
  }, [watch, getValues, report]);

  // The question closes first, even if the call is then dropped because another one is running. A
  // failure still passes through `finally`, which frees the form for another try.
  async function submit(data: ExpenseReceiptFormData, fiscal: boolean) {
    setAsked(undefined);
    if (isRunning.current) return;
    isRunning.current = true;
    setSubmitting(true);
    try {
      await onSubmit(data, { fiscal });
    } finally {
      isRunning.current = false;
      setSubmitting(false);
    }
  }
  // Runs its callback only with values that `validate` has passed. With the fiscal question it
  // ends as soon as the dialog opens; the dialog's answer calls `submit` later with the same data.
  const send = form.handleSubmit((values) => {
    const data = prepareFormData(values);
    return isFiscalAllowed ? setAsked(data) : submit(data, false);
  });
  // Ctrl+Enter sends from any field of the form, while a plain Enter is left to the field. The
  // default is prevented even when a question is open, so that the browser doesn't submit the form
  // on the same press.
  function handleKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' || !event.ctrlKey || event.defaultPrevented) return;
    event.preventDefault();
    if (!asked) void send();
  }

  return (
    <FormProvider {...form}>
      <form className={styles.form} onSubmit={(event) => void send(event)} onKeyDown={handleKey}>
        <fieldset disabled={isSubmitting} className={styles.fields}>
          <table className={styles.rows}>
            <thead>
              <tr>
                <th>№</th>
                {COLUMNS.map((column) => (
                  <th key={column}>{expenseReceiptTxt(`columns.${column}`)}</th>
                ))}
                <th />
              </tr>
            </thead>
            <tbody>
              {fields.map(({ id }, index) => (
                <ExpenseReceiptRow
                  key={id}
                  rowIndex={index}
                  isDisableRemove={fields.length === 1}
                  onRemove={(row) => remove(row)}
                />
              ))}
            </tbody>
          </table>
          <div>
            <AddExpenseRow onAdd={append} isLimitReached={fields.length >= MAX_EXPENSE_RECEIPT_ITEMS} />
          </div>
          {isCommentInputVisible && <FieldComment />}
        </fieldset>
        <div className={styles.end}>
          <ReceiptSum />
          <Button
            type="submit"
            size="medium"
            fullWidth
            testId="expense-submit"
            title="Ctrl+Enter"
            loading={isSubmitting}
          >
            {expenseReceiptTxt('expense-receipt-modal.ok-button-text')}
            <kbd>Ctrl+Enter</kbd>
          </Button>
        </div>
      </form>
      <FiscalConfirmDialog
        open={asked !== undefined}
        onConfirmFiscal={() => void submit(asked!, true)}
        onConfirmNonFiscal={() => void submit(asked!, false)}
        onClose={() => setAsked(undefined)}
      />
    </FormProvider>
  );
}
