/*
 * Frames the editor in a modal: a title, the plugins' slots, an error under them and a footer with
 * the buttons. It holds no receipt data: the amount, the flags and the callbacks come in as props.
 * The footer's buttons and the keys handled here lead to the same onSubmit and onDelete.
 */
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Flex, IconButton, Modal, Text } from '#ui-kit/index.ts';
import { EditorActions } from './EditorActions.tsx';
import { receiptEditorTxt } from './texts.ts';

export const FRAME_WIDTH = 800;

type Props = {
  mode: 'add' | 'edit';
  /** In kopecks. */
  amount: number;
  canDelete: boolean;
  submitting: boolean;
  error?: string;
  onCancel: () => void;
  onDelete: () => void;
  onSubmit: () => void;
  /** The plugins' slots. */
  children: ReactNode;
};

/** The editor's window with its keys: Enter saves, Delete deletes, Escape leaves. */
export function EditorFrame(props: Props) {
  const { mode, amount, canDelete, submitting, error, onCancel, onDelete, onSubmit, children } = props;
  const slots = useRef<HTMLElement>(null);
  const isAdding = mode === 'add';
  // Adding rules deletion out whatever canDelete says. The footer's button and the Delete key both
  // go by this value, so they can't disagree.
  const showDelete = !isAdding && canDelete;

  const handleKey = (event: KeyboardEvent) => {
    const target = event.target as Element;
    // A field that has dealt with the key itself says so through preventDefault. The contains
    // check drops events that React passes up from a portal, whose nodes lie outside this element
    // in the DOM.
    if (event.defaultPrevented || submitting || !event.currentTarget.contains(target)) return;
    if (event.key === 'Enter') {
      const isPlain = !event.ctrlKey && !event.metaKey && !event.altKey;
      // Enter on a button has to press that button and not save as well. Shift is not among the
      // modifiers tested, so Shift+Enter saves too.
      if (!isPlain || target.closest('button')) return;
      event.preventDefault();
      event.stopPropagation();
      onSubmit();
    } else if (event.key === 'Delete') {
      // Inside the slots Delete is left to the field being edited, unless the target lies within
      // an element with this attribute, as the pricing fields do. Elsewhere in the window, such as
      // on the footer, it is the window's shortcut.
      const isOwn = slots.current?.contains(target) && !target.closest('[data-receipt-editor-delete-hotkey]');
      if (isOwn) return;
      event.preventDefault();
      if (showDelete) onDelete();
    }
  };

  return (
    <Modal
      open
      title={receiptEditorTxt(isAdding ? 'editor.add-title' : 'editor.edit-title')}
      onClose={() => !submitting && onCancel()}
      options={{
        actionButton: null,
        closeButton: (
          <IconButton
            icon={Icons.Close}
            dataTestId="editor-close"
            aria-label={receiptEditorTxt(isAdding ? 'editor.close-add-aria-label' : 'editor.close-edit-aria-label')}
            onClick={onCancel}
          />
        ),
        closable: !submitting,
        overlayClosable: true,
        autoFocusable: true,
        containerProps: { onKeyDown: handleKey },
        footer: (
          <EditorActions
            mode={mode}
            amount={amount}
            submitting={submitting}
            showDelete={showDelete}
            onSubmit={onSubmit}
            onDelete={onDelete}
          />
        ),
        width: FRAME_WIDTH,
      }}
    >
      <section
        ref={slots}
        aria-label={receiptEditorTxt(isAdding ? 'editor.add-slots-aria-label' : 'editor.edit-slots-aria-label')}
      >
        <Flex direction="column" gap={24}>
          {children}
        </Flex>
      </section>
      {error && (
        <Text as="p" role="alert" variant="body-s" color="var(--color-danger-text)" style={{ marginTop: 16 }}>
          {error}
        </Text>
      )}
    </Modal>
  );
}
