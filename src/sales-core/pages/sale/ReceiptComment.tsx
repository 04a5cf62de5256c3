/*
 * Edits the receipt's comment as a draft in a modal window. Nothing reaches the owner until OK or
 * Enter hands over the trimmed text.
 */
import { type KeyboardEvent, useState } from 'react';
import { Modal, Text, TextArea } from '#ui-kit/index.ts';
import { documentTxt } from '../../texts/document-txt.ts';

const MAX_LENGTH = 500;

type Props = { comment: string; onSave: (comment: string) => void; onClose: () => void };

/** What the cashier notes about the sale. */
export function ReceiptComment({ comment, onSave, onClose }: Props) {
  // The prop is read at mounting only, so a later change of it does not overwrite what is being
  // typed.
  const [text, setText] = useState(comment);
  const save = () => onSave(text.trim());
  function handleKey(event: KeyboardEvent) {
    // With Shift it begins a new line.
    if (event.key !== 'Enter' || event.shiftKey || event.target instanceof HTMLButtonElement) return;
    // Keeps Enter from adding a line to the text and from reaching key handlers further up. On a
    // button Enter has already been let through, so it presses that button.
    event.preventDefault();
    event.stopPropagation();
    // Repeats of a held key are swallowed above but save nothing, so one press saves once.
    if (!event.repeat) save();
  }
  return (
    <Modal
      open
      title={documentTxt('receipt.comment')}
      okText={documentTxt('receipt.comment-save')}
      onOk={save}
      onClose={onClose}
      options={{
        closable: true,
        actionButton: null,
        cancelButton: null,
        autoFocusable: true,
        containerProps: { onKeyDown: handleKey },
      }}
    >
      <TextArea
        autoFocus
        fullWidth
        maxLength={MAX_LENGTH}
        dataTestId="receipt-comment"
        ariaLabel={documentTxt('receipt.comment')}
        value={text}
        onChange={setText}
      />
      <Text variant="caption-s" color="var(--color-text-secondary)">
        {documentTxt('receipt.comment-hint')}
      </Text>
    </Modal>
  );
}
