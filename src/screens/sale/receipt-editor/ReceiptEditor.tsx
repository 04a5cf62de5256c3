/*
 * Connects an editor session to its window. The component subscribes to the session's view, draws
 * the slots listed there inside EditorFrame, and turns the window's callbacks into cancel, delete
 * and submit on the session. The session owns the data; the one piece of state here remembers that
 * the window has been shown.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { EditorFrame } from './EditorFrame.tsx';
import { positionAmounts } from './plugins/pricing/amounts.ts';
import type { ReceiptEditorPosition } from './session/plugin.ts';
import type { ReceiptEditorSession, SessionView } from './session/session.ts';

export const positionAmount = (position: ReceiptEditorPosition): Kopecks => toKopecks(positionAmounts(position).total);

/** A position that needs no input is saved unseen; the editor shows itself when that fails. */
export function editorVisible(session: ReceiptEditorSession): boolean {
  // Checked first, so a closed session or a silent save in progress hides the window whatever the
  // other two answers are.
  if (session.isClosed() || session.isSilentlySubmitting()) return false;
  return session.needsInput() || session.isSilentSubmitRevealed();
}

export const useSessionView = (session: ReceiptEditorSession): SessionView =>
  useSyncExternalStore(session.subscribe, session.getState);

type Props = { session: ReceiptEditorSession; mode: 'add' | 'edit' };

/** The window in which a position gets its quantity, price and discount. */
export function ReceiptEditor({ session, mode }: Props) {
  const view = useSessionView(session);
  const [wasVisible, setWasVisible] = useState(false);
  const isVisible = wasVisible || editorVisible(session);
  // Once shown, the window stays until the session closes, even if editorVisible turns false
  // later. Setting state during rendering makes React render again at once; the condition keeps
  // that from looping.
  if (isVisible && !wasVisible) setWasVisible(true);
  // The cleanup runs on unmount and also when another session is passed in, so the one left behind
  // is abandoned.
  useEffect(() => () => session.abandon(), [session]);

  if (!isVisible || view.closed) return null;
  const { submitting, submissionError, canDelete, slots } = view;
  return (
    <EditorFrame
      mode={mode}
      amount={positionAmount(session.getPosition())}
      canDelete={canDelete}
      submitting={submitting}
      error={submissionError}
      onCancel={() => session.cancel()}
      onDelete={() => !submitting && runInBackground(session.delete(), 'Позиция не удалена')}
      onSubmit={() => !submitting && runInBackground(session.submit(), 'Позиция не сохранена')}
    >
      {slots.map(({ id, View, props }) => (
        <View key={id} {...props} />
      ))}
    </EditorFrame>
  );
}
