/*
 * Runs the page's actions one at a time. runAction holds the lock until the action's promise
 * settles, and also refuses while the caller is processing. The lock itself is a ref, seen at
 * once; busy repeats it as state so that the controls are redrawn.
 */
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';

export type RunAction = (action: () => unknown) => Promise<void>;

/** One action at a time; what comes meanwhile is dropped. */
export function useActionLock(processing: boolean): {
  busy: boolean;
  actionPending: RefObject<boolean>;
  runAction: RunAction;
} {
  const [busy, setBusy] = useState(false);
  // Read by a second key before the next drawing.
  const actionPending = useRef(false);
  // An action may outlive the page: the lock is still released then, but no state is set.
  const isShown = useRef(true);
  const latestProcessing = useLatest(processing);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const runAction = useCallback<RunAction>(
    async (action) => {
      if (actionPending.current || latestProcessing.current) return;
      actionPending.current = true;
      setBusy(true);
      try {
        // A failure releases the lock as well, then goes on to whoever called runAction.
        await action();
      } finally {
        actionPending.current = false;
        if (isShown.current) setBusy(false);
      }
    },
    [latestProcessing],
  );
  return { busy, actionPending, runAction };
}
