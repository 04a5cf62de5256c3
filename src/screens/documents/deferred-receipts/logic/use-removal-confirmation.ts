import { useState } from 'react';
import type { RunAction } from './use-action-lock.ts';

/** The selected receipt, or every one. */
export type RemovalScope = 'one' | 'all';

type Options = {
  runAction: RunAction;
  /** What the cashier has to know first; empty where there is nothing. It never fails. */
  getWarning?: (scope: RemovalScope) => Promise<string>;
  onRemoveReceipt: () => unknown;
  onRemoveAll: () => unknown;
};

/** Nothing is removed before the cashier has said so. */
export function useRemovalConfirmation({
  runAction,
  getWarning = async () => '',
  onRemoveReceipt,
  onRemoveAll,
}: Options) {
  const [removal, setRemoval] = useState<{ readonly scope: RemovalScope; readonly warning?: string }>();
  return {
    confirmation: removal?.scope,
    /** Absent until it is found out. */
    warning: removal?.warning,
    requestRemoval(scope: RemovalScope) {
      const asked = { scope };
      setRemoval(asked);
      void getWarning(scope).then((warning) =>
        setRemoval((current) => (current === asked ? { scope, warning } : current)),
      );
    },
    cancelRemoval: () => setRemoval(undefined),
    async confirmRemoval() {
      if (!removal) return;
      setRemoval(undefined);
      await runAction(removal.scope === 'all' ? onRemoveAll : onRemoveReceipt);
    },
  };
}
