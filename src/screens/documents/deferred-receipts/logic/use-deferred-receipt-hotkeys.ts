/*
 * Turns key presses on the document into actions of the page. Presses are dropped while the page
 * is blocked, an action is pending or another handler has taken the event. Otherwise actionOf
 * chooses by key and target, and the browser's default is prevented only when there is something
 * to run.
 */
import type { RefObject } from 'react';
import { isForWindow } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { isActionButton, isReceiptListItem, isTextEntry } from './key-targets.ts';
import { nextOf, type ReadyState } from './state.ts';
import type { RemovalScope } from './use-removal-confirmation.ts';

type Options = {
  blocked: boolean;
  actionPending: RefObject<boolean>;
  ready: ReadyState | undefined;
  onRunSync: (isFast: boolean) => void;
  onSelect: (index: number) => void;
  makeReceipt: () => void;
  requestRemoval: (scope: RemovalScope) => void;
};

/** What a key does on the page; nothing for one that belongs to somebody else. */
function actionOf(event: KeyboardEvent, options: Options): (() => void) | undefined {
  const { key, ctrlKey, target } = event;
  const { ready, onSelect, makeReceipt, requestRemoval } = options;
  // Stands before the check for ready, so that a sync can be started from a loading or empty page
  // too.
  if (ctrlKey && key === 'F5') return () => options.onRunSync(true);
  if (!ready) return undefined;
  // Comes before the text field check, so it works while typing, and before the switch, where
  // plain Delete means one receipt.
  if (ctrlKey && key === 'Delete') return () => requestRemoval('all');
  if (isTextEntry(target)) return undefined;
  switch (key) {
    case 'ArrowDown':
    case 'ArrowUp': {
      // The list moves both selection and focus for its own rows.
      if (isReceiptListItem(target)) return undefined;
      const step = key === 'ArrowDown' ? 1 : -1;
      return () => onSelect(nextOf(ready.selectedIndex, step, ready.receipts.length));
    }
    case 'Enter':
      // On other buttons Enter is their own press; on a row it goes on with the receipt instead of
      // clicking the row.
      if (isActionButton(target) && !isReceiptListItem(target)) return undefined;
      return makeReceipt;
    case 'Delete':
      return () => requestRemoval('one');
  }
}

export function useDeferredReceiptHotkeys(options: Options): void {
  // On the document: every control has had the key before, and the shell keeps it from the browser only afterwards.
  useDocumentKeyDown((event) => {
    const { blocked, actionPending } = options;
    // blocked dates from the last drawing; the ref also catches an action begun since.
    if (blocked || actionPending.current || event.defaultPrevented || isForWindow(event)) return;
    const action = actionOf(event, options);
    if (!action) return;
    event.preventDefault();
    action();
  });
}
