/*
 * Connects the customer fields of the UI kit with the form state, its validation and the submit.
 * Typed text goes in through bound fields, and errors come back the same way or, when they concern
 * the customer as a whole, in a header above. A button outside the form submits through the ref
 * and Enter through the form's own event; both end in the same function.
 */
import { type KeyboardEventHandler, type Ref, useImperativeHandle } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { ErrorHeader } from '#ui-kit/legacy/components/ErrorHeader.tsx';
import { type BoundField, CounterpartyFields, type FieldPath } from '#ui-kit/widgets/create-counterparty/index.ts';
import styles from './CounterpartyForm.module.css';
import { type CounterpartyFormOptions, useCounterpartyForm } from './use-counterparty-form.ts';

export type CounterpartyFormRef = { submit(): void };

type Props = CounterpartyFormOptions & {
  ref?: Ref<CounterpartyFormRef>;
  onKeyDown?: KeyboardEventHandler<HTMLFormElement>;
};

/** A new customer, with what the store wants to know of him. */
export function CounterpartyForm({ ref, onKeyDown, ...options }: Props) {
  const { register, watch, getFieldState, formState, handleSubmit } = useCounterpartyForm(options);
  // The check is asynchronous and nobody awaits it here, so a rejection is left to the background
  // runner.
  const submit = () => runInBackground(handleSubmit(), 'Карточка покупателя не проверена');
  useImperativeHandle(ref, () => ({ submit }));

  // Only the phone's message is shown as text; other fields are just marked as wrong. An error
  // anywhere in the name marks its three parts together.
  function bind(path: FieldPath): BoundField {
    const field = register(path);
    const { invalid, error } = getFieldState(path, formState);
    // The registered handlers expect a DOM-like event, while the widgets give a bare string.
    const report = (type: 'change' | 'blur', value: string) => ({ type, target: { name: path, value } });
    return {
      value: watch(path),
      // The others speak to developers.
      error:
        error?.type === 'phone' ? error.message : invalid || (path.startsWith('fio.') && 'fio' in formState.errors),
      onChange: (text) => void field.onChange(report('change', text)),
      onBlur: () => void field.onBlur(report('blur', watch(path))),
    };
  }
  // An error of the whole object has no field name, so it may be kept under the root or under an
  // empty key.
  const identityError =
    formState.errors.root?.message ?? (formState.errors as Record<string, { message?: string }>)['']?.message;
  return (
    <form
      noValidate
      className={styles.form}
      onKeyDown={onKeyDown}
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and reload the page.
        event.preventDefault();
        submit();
      }}
    >
      {identityError && <ErrorHeader text={identityError} testId="identity-error" />}
      <CounterpartyFields bind={bind} required={options.requiredFields} />
      <input type="submit" hidden />
    </form>
  );
}
