/*
 * Draws the editor window's footer: a wide button that saves and, when asked for, a button that
 * deletes. It keeps no state; the mode picks the wording, and submitting disables both buttons.
 */
import { priceInText } from '#shared/format/price.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon } from '#ui-kit/index.ts';
import { WindowFooter } from '#ui-kit/modal/WindowParts.tsx';
import { receiptEditorTxt } from './texts.ts';

type Props = {
  mode: 'add' | 'edit';
  /** In kopecks. */
  amount: number;
  submitting: boolean;
  showDelete: boolean;
  onSubmit: () => void;
  onDelete: () => void;
};

export function EditorActions({ mode, amount, submitting, showDelete, onSubmit, onDelete }: Props) {
  const isAdding = mode === 'add';
  // While a save is under way the waiting text replaces the verb and the amount together, so no
  // sum is shown then.
  const label = submitting
    ? receiptEditorTxt('editor.pending')
    : `${receiptEditorTxt(isAdding ? 'editor.add-button' : 'editor.save-button')} ${priceInText(amount)}`;
  // Puts a button's text into a phrase for the add or the edit window. The delete button shows
  // only an icon, so it takes its accessible name from here.
  const named = (name: string) =>
    receiptEditorTxt(isAdding ? 'editor.in-add-window-aria-label' : 'editor.in-edit-window-aria-label', {
      label: name,
    });
  return (
    <WindowFooter>
      <Button
        size="medium"
        fullWidth
        testId="editor-save"
        aria-label={named(label)}
        disabled={submitting}
        loading={submitting}
        onClick={() => !submitting && onSubmit()}
      >
        {label}
      </Button>
      {showDelete && (
        <Button
          view="secondary-danger"
          size="medium"
          testId="remove-button"
          title="Ctrl+Delete"
          aria-label={named(receiptEditorTxt('editor.delete-button'))}
          style={{ flexGrow: 0 }}
          disabled={submitting}
          onClick={() => !submitting && onDelete()}
        >
          <Icon data={Icons.Delete} />
        </Button>
      )}
    </WindowFooter>
  );
}
