import { useEffect, useLayoutEffect, useRef } from 'react';
import { wrapAsyncFn } from '#shared/page/wrap-async-fn.ts';
import { type DeferredReceiptState, getReadyState, type ReadyState } from './state.ts';
import { useActionLock } from './use-action-lock.ts';
import { useDeferredReceiptHotkeys } from './use-deferred-receipt-hotkeys.ts';
import { type RemovalScope, useRemovalConfirmation } from './use-removal-confirmation.ts';

export type DeferredReceiptCallbacks = {
  showMainMenu: () => void;
  onRunSync: (isFast: boolean) => void;
  /** A new function is a new request to load: hand in the same one. */
  onLoad: () => void;
  onSelect: (index: number) => void;
  /** While a promise of one of these is open, no other action begins. Each reports its own failure. */
  onRemoveReceipt: () => unknown;
  onRemoveAll: () => unknown;
  /** What the cashier has to know before he removes them; empty where there is nothing. It never fails. */
  getWarning?: (scope: RemovalScope) => Promise<string>;
  onMakeReceipt: () => unknown;
  onPrintPreReceipt: () => unknown;
};

/** The state that is drawn: while a reload runs, the last one that was ready. */
function useVisibleReady(state: DeferredReceiptState): ReadyState | undefined {
  const ready = getReadyState(state);
  const last = useRef(ready);
  useEffect(() => {
    if (ready || state.status === 'empty') last.current = ready;
  }, [state.status, ready]);
  return ready ?? (state.status === 'loading' ? last.current : undefined);
}

/** When each of the page's actions may run, its keys, and where the focus goes. */
export function useDeferredReceiptPage({
  state,
  ...callbacks
}: DeferredReceiptCallbacks & { state: DeferredReceiptState }) {
  const { onRunSync, onLoad, onSelect, onMakeReceipt, onPrintPreReceipt } = callbacks;
  const pageRef = useRef<HTMLDivElement>(null);
  const ready = getReadyState(state);
  const visibleReady = useVisibleReady(state);
  const processing = ready?.processing ?? false;

  const { busy, actionPending, runAction } = useActionLock(processing);
  const { confirmation, warning, requestRemoval, cancelRemoval, confirmRemoval } = useRemovalConfirmation({
    runAction,
    ...callbacks,
  });
  const isDisabled = busy || processing;
  const blocked = isDisabled || confirmation !== undefined;

  useLayoutEffect(() => {
    if (state.status === 'loading') onLoad();
  }, [state.status, onLoad]);

  const isFocusWanted = useRef(true);
  useEffect(() => {
    if (confirmation || !isFocusWanted.current) return;
    isFocusWanted.current = false;
    pageRef.current?.focus();
  }, [confirmation]);

  const makeReceipt = wrapAsyncFn(() => runAction(onMakeReceipt));
  useDeferredReceiptHotkeys({
    ...{ blocked, actionPending, ready, onRunSync, onSelect, makeReceipt, requestRemoval },
  });

  return {
    pageRef,
    visibleReady,
    blocked,
    itemsDisabled: blocked || !ready,
    buttonsDisabled: isDisabled || !ready,
    processing,
    confirmation,
    warning,
    requestRemoval,
    cancelRemoval,
    confirmRemoval: wrapAsyncFn(() => {
      isFocusWanted.current = confirmation !== undefined;
      return confirmRemoval();
    }),
    makeReceipt,
    printPreReceipt: wrapAsyncFn(() => {
      pageRef.current?.focus();
      return runAction(onPrintPreReceipt);
    }),
  };
}
