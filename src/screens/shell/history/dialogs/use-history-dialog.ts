/*
 * Keeps the state behind a history dialog and decides what a button or a key may start. Both meet
 * in triggerAction, which shows a notice, runs the action or ignores the request. Deletion takes
 * two steps: requestDelete opens the question, and deleteOperation closes it and calls onDelete.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { clampRow } from '#shared/page/row-steps.ts';
import type { HistoryAction, Shortcut } from './actions.ts';

export type HistoryDialogLists = {
  actions?: readonly HistoryAction[];
  headerActions?: readonly HistoryAction[];
  toolbarActions?: readonly HistoryAction[];
  bodyActions?: readonly HistoryAction[];
  /** Addresses of pictures. */
  qrCodes?: readonly string[];
  onDelete?: () => void;
};

/**
 * Letters go by the physical key, so Ctrl+D also works in a Russian layout, where event.key is not
 * 'd'.
 */
const SHORTCUTS: Record<string, Shortcut> = { KeyD: 'comment', KeyE: 'contact', Equal: 'add', NumpadAdd: 'add' };
const shortcutOf = ({ key, code }: KeyboardEvent) => (key === 'Enter' ? 'submit' : SHORTCUTS[code]);

/** The actions of a dialog, by their buttons and by their keys. */
export function useHistoryDialog(lists: HistoryDialogLists) {
  const { actions = [], headerActions = [], toolbarActions = [], bodyActions = [], qrCodes = [], onDelete } = lists;
  const [confirmDelete, setConfirmDelete] = useState(false);
  const [notice, setNotice] = useState<string>();
  const [qrOffset, setQrOffset] = useState(0);
  // Clamped again on each render, since the list may have become shorter than the stored offset.
  const currentQr = clampRow(qrOffset, qrCodes.length);
  // A ref, because a second click can come before a render would show new state.
  const running = useRef<Promise<unknown>>(undefined);

  function triggerAction({ disabled, notice: told, onClick }: HistoryAction) {
    if (disabled) return;
    if (told !== undefined) return setNotice(told);
    // A second start would register the same again.
    if (running.current) return;
    const answer = onClick();
    if (!(answer instanceof Promise)) return;
    const end = () => {
      running.current = undefined;
    };
    // Cleared after success and failure alike, so a failed action can be tried again. The failure
    // itself is still carried by `answer`, which goes to runInBackground.
    running.current = answer.then(end, end);
    runInBackground(answer, 'Действие с операцией не удалось');
  }

  function handleKeyDown(event: KeyboardEvent) {
    const { key, ctrlKey, target } = event;
    // React events also bubble out of portals, whose nodes lie outside this element; those are
    // ignored.
    if (event.defaultPrevented || !event.currentTarget.contains(target as Node)) return;
    const isArrow = key === 'ArrowLeft' || key === 'ArrowRight';
    // In a text field the arrows have to move the caret.
    if (isArrow && !ctrlKey && qrCodes.length > 1 && !(target as Element).matches('input, textarea')) {
      event.preventDefault();
      setQrOffset(clampRow(currentQr + (key === 'ArrowLeft' ? -1 : 1), qrCodes.length));
      return;
    }
    const shortcut = ctrlKey ? shortcutOf(event) : undefined;
    const all = [...actions, ...headerActions, ...toolbarActions, ...bodyActions];
    // The first enabled match wins, so a disabled footer action lets a header action with the same
    // shortcut run.
    const action = shortcut && all.find((one) => one.shortcut === shortcut && !one.disabled);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    triggerAction(action);
  }

  return {
    confirmDelete,
    notice,
    currentQr,
    setQrOffset,
    triggerAction,
    handleKeyDown,
    requestDelete: () => setConfirmDelete(true),
    cancelDelete: () => setConfirmDelete(false),
    deleteOperation() {
      setConfirmDelete(false);
      onDelete?.();
    },
    closeNotice: () => setNotice(undefined),
  };
}
