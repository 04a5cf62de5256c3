import { oneByOne } from '#shared/utils/turns.ts';

interface Edges {
  /** Waits until no payment by card is unfinished. */
  untilFree(): Promise<void>;
  /** Compares the payment terminal's totals with the bank; nothing to do without a terminal. */
  reconcile(): Promise<void>;
  /** The totals of all shifts that are closed by now are right. */
  onRight(): Promise<void>;
  onEnd(): Promise<void>;
}

/** Compares the terminal's totals. The terminal may need minutes for that, or never answer: no shift waits for it. */
export function createReconciliation({ untilFree, reconcile, onRight, onEnd }: Edges) {
  const inTurn = oneByOne();
  let newest: Promise<void> | undefined;
  return {
    isRunning: () => newest !== undefined,
    /** `closed`: the close of the shift, which comes before the comparison. */
    run(closed?: Promise<void>): Promise<void> {
      const own = inTurn(async () => {
        await closed;
        await untilFree();
        await reconcile();
        // A shift that was closed meanwhile has totals of its own.
        if (newest === own) await onRight();
      }).finally(() => {
        if (newest === own) newest = undefined;
        return onEnd();
      });
      newest = own;
      return own;
    },
  };
}
