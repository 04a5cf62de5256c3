/*
 * Edits the comment on the receipt as a whole. The form mounts it only once the cashier asks for a
 * comment, and it takes the cursor at that moment.
 */
import { useEffect, useRef } from 'react';
import { useController } from 'react-hook-form';
import { InputGroup, TextArea } from '#ui-kit/index.ts';
import type { ExpenseReceiptFormData } from '../model/constants.ts';
import { expenseReceiptTxt } from '../texts.ts';

export function FieldComment() {
  const { field, fieldState } = useController<ExpenseReceiptFormData, 'comment'>({ name: 'comment' });
  const area = useRef<HTMLTextAreaElement>(null);
  // Scrolls first and then focuses with `preventScroll`, as a plain focus could make the browser
  // scroll again and lose the centred position.
  useEffect(() => {
    area.current?.scrollIntoView({ block: 'center' });
    area.current?.focus({ preventScroll: true });
  }, []);
  return (
    <InputGroup
      name="comment"
      label={expenseReceiptTxt('field-comment.comment-label')}
      errorText={fieldState.error?.message}
      InputComponent={({ id, isError }) => (
        <TextArea
          id={id}
          ref={area}
          fullWidth
          dataTestId="description-input"
          maxLength={500}
          isError={isError}
          value={field.value}
          onChange={field.onChange}
          onBlur={field.onBlur}
        />
      )}
    />
  );
}
