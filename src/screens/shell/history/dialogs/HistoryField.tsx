/*
 * Draws a label, a field and its error in one of three forms: a text area, a plain input or a
 * number field. The first two hand each change straight to the owner. The number field goes
 * through useDraftInput, which shows the text as typed while the owner gets it without spaces.
 */
import { clsx } from 'clsx';
import type { KeyboardEvent, Ref } from 'react';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Input, TextArea } from '#ui-kit/index.ts';
import { NumberTextField } from '#ui-kit/number-input/NumberTextField.tsx';
import { validateInteger } from '#ui-kit/number-input/validators.ts';
import styles from './HistoryDialog.module.css';
import { useDraftInput } from './use-draft-input.ts';

type Props = {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Enter in a field of one line. */
  onSubmit?: () => void;
  /** An arrow up or down in a number. */
  onArrow?: (event: KeyboardEvent) => void;
  /**
   * Any string counts, even an empty one: it marks the field and adds the alert below it.
   */
  error?: string;
  multiline?: boolean;
  /** A number, with a fraction or without. */
  decimal?: boolean;
  disabled?: boolean;
  testId?: string;
  /** Only screen readers read the label. */
  hideLabel?: boolean;
  /** Of a number. */
  inputRef?: Ref<HTMLInputElement>;
};

/**
 * Kept outside the component so that the function stays the same between renders. React calls a
 * new ref callback again, which would throw the caret to the end in the middle of typing.
 */
const caretToEnd = (area: HTMLTextAreaElement | null) => area?.setSelectionRange(area.value.length, area.value.length);

export function HistoryField(props: Props) {
  const {
    label,
    value,
    onChange,
    onSubmit,
    error,
    multiline,
    decimal,
    disabled,
    testId,
    hideLabel,
    inputRef,
    onArrow,
  } = props;
  const id = useUniqueId();
  // Called for every form, since a hook can't be conditional, though only the number field uses
  // the result.
  const draft = useDraftInput(value, onChange, decimal);
  const common = { id, ariaLabel: label, disabled, isError: error !== undefined, dataTestId: testId };

  function submitByEnter(event: KeyboardEvent) {
    // Ctrl+Enter is left alone, because the window takes it as the submit shortcut.
    if (!onSubmit || event.key !== 'Enter' || event.ctrlKey) return;
    event.preventDefault();
    onSubmit();
  }
  // For decimal, undefined differs from false: undefined gives a text input, false a whole number
  // and true a number with a fraction. multiline wins over all three.
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={clsx(hideLabel && styles.hidden)}>
        {label}
      </label>
      {multiline && <TextArea {...common} ref={caretToEnd} fullWidth value={value} onChange={onChange} />}
      {!multiline && decimal === undefined && (
        <Input {...common} value={value} onChange={onChange} onKeyDown={submitByEnter} />
      )}
      {!multiline && decimal !== undefined && (
        <NumberTextField
          {...common}
          {...draft}
          ref={inputRef}
          inputMode="decimal"
          validate={decimal ? undefined : validateInteger}
          onKeyDown={(event) => {
            if (event.key === 'ArrowUp' || event.key === 'ArrowDown') onArrow?.(event);
            submitByEnter(event);
          }}
        />
      )}
      {error !== undefined && (
        <span role="alert" data-test="field-error" className={styles.error}>
          {error}
        </span>
      )}
    </div>
  );
}
