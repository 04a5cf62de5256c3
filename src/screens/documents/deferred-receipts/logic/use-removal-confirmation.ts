import { useState } from 'react';
import type { RunAction } from './use-action-lock.ts';

/** The selected receipt, or every one. */
export type RemovalScope = 'one' | 'all';

type Options = {
  runAction: RunAction;
  onRemoveReceipt: () => unknown;
  onRemoveAll: () => unknown;
};

/** Nothing is removed before the cashier has said so. */
export function useRemovalConfirmation({ runAction, onRemoveReceipt, onRemoveAll }: Options) {
  const [confirmation, setConfirmation] = useState<RemovalScope>();
  return {
    confirmation,
    requestRemoval: (scope: RemovalScope) => setConfirmation(scope),
    cancelRemoval: () => setConfirmation(undefined),
    async confirmRemoval() {
      if (!confirmation) return;
      setConfirmation(undefined);
      await runAction(confirmation === 'all' ? onRemoveAll : onRemoveReceipt);
    },
  };
}
