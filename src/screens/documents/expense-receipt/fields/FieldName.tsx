/*
 * Edits the name of a position and keeps it to one line, whether the text is typed or pasted.
 */
import type { KeyboardEvent } from 'react';
import { InputGroup, TextArea } from '#ui-kit/index.ts';
import { useRowField } from '../form.ts';
import { MAX_LENGTH_HINT_MESSAGE, MAX_NAME_LENGTH } from '../model/constants.ts';
import { expenseReceiptTxt } from '../texts.ts';

/** On to the price: a name is printed in one line. */
function goOn(event: KeyboardEvent<HTMLElement>) {
  // Ctrl+Enter is let through to the form, which submits on it.
  if (event.key !== 'Enter' || event.ctrlKey) return;
  event.preventDefault();
  // Finds the first `input` of the row; the name itself is a `textarea` and so doesn't match.
  event.currentTarget.closest('tr')?.querySelector('input')?.focus();
}

/**
 * A pasted line break and the blanks around it become one space: "Окна \n двери" is stored as
 * "Окна двери". The field takes the focus when it mounts, so a newly added row can be typed into
 * at once. Reaching the longest length shows a hint, not an error.
 */
export function FieldName({ rowIndex }: { rowIndex: number }) {
  const { value, error, onChange, ...field } = useRowField(rowIndex, 'name');
  return (
    <InputGroup
      name={field.name}
      ariaLabel={expenseReceiptTxt('field-name.item-aria-label', { positionNumber: rowIndex + 1 })}
      errorText={error}
      description={value.length >= MAX_NAME_LENGTH ? MAX_LENGTH_HINT_MESSAGE() : undefined}
      InputComponent={({ id, isError, ariaLabel }) => (
        <TextArea
          {...field}
          id={id}
          fullWidth
          autoFocus
          rows={1}
          minHeight={60}
          maxHeight={120}
          maxLength={MAX_NAME_LENGTH}
          placeholder={expenseReceiptTxt('field-name.item-name-placeholder')}
          ariaLabel={ariaLabel}
          isError={isError}
          value={value}
          onChange={(text) => onChange(text.replace(/\s*\n\s*/g, ' '))}
          onKeyDown={goOn}
        />
      )}
    />
  );
}
