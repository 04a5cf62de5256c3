import { useState } from 'react';
import type { RunAction } from './use-action-lock.ts';

/** The selected receipt, or every one. */
export type RemovalScope = 'one' | 'all';

export type Removal = {
  readonly scope: RemovalScope;
  /** What the cashier has to know first, or nothing; absent until that is found out. */
  readonly warning?: string;
};

type Options = {
  runAction: RunAction;
  getWarning: (scope: RemovalScope) => Promise<string>;
  onRemoveReceipt: () => unknown;
  onRemoveAll: () => unknown;
};

/** Nothing is removed before the cashier has said so. */
export function useRemovalConfirmation({ runAction, getWarning, onRemoveReceipt, onRemoveAll }: Options) {
  const [confirmation, setConfirmation] = useState<Removal>();
  return {
    confirmation,
    requestRemoval(scope: RemovalScope) {
      const asked = { scope };
      setConfirmation(asked);
      void getWarning(scope).then((warning) =>
        setConfirmation((current) => (current === asked ? { scope, warning } : current)),
      );
    },
    cancelRemoval: () => setConfirmation(undefined),
    async confirmRemoval() {
      if (!confirmation) return;
      setConfirmation(undefined);
      await runAction(confirmation.scope === 'all' ? onRemoveAll : onRemoveReceipt);
    },
  };
}
