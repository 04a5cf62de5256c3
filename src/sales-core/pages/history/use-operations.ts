import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import type { PastOperation } from '../../journal/history.ts';
import type { Journal } from '../../journal/journal.ts';
import { explain } from '../../tell-cashier.ts';

/** As many as a cashier looks through before he types another word. */
const PORTION = 30;

type State = {
  readonly operations: readonly PastOperation[];
  /** Of the last search that was started. */
  readonly query: string;
  readonly loading: boolean;
  readonly error?: string;
  readonly limit: number;
};

/** The operations of a shift, or what a text finds; only the answer to the latest question counts. */
export function useOperations(journal: Pick<Journal, 'find' | 'onCommit'>, shiftId: string) {
  const [state, setState] = useState<State>({ operations: [], query: '', loading: true, limit: PORTION });
  const latest = useRef<symbol>(undefined);

  const load = useCallback(
    async (query: string, limit: number) => {
      const own = Symbol();
      latest.current = own;
      setState((before) => ({ ...before, query, limit, loading: true, error: undefined }));
      const answer = await journal
        // One more tells whether there are others.
        .find({ shiftId, text: query, limit: limit + 1 })
        .then(
          (operations) => ({ operations }),
          (failure: unknown) => ({ operations: [], error: explain(failure) }),
        );
      if (latest.current === own) setState((before) => ({ ...before, ...answer, loading: false }));
    },
    [journal, shiftId],
  );
  useEffect(() => {
    void load('', PORTION);
    return () => {
      latest.current = undefined;
    };
  }, [load]);

  const { operations, query, limit, ...rest } = state;
  // What ends meanwhile, such as a sale that was left open, stands in the list at once.
  const reload = useLatest(() => void load(query, limit));
  useEffect(() => journal.onCommit(() => reload.current()), [journal, reload]);

  return {
    ...rest,
    query,
    operations: useMemo(() => operations.slice(0, limit), [operations, limit]),
    hasMore: operations.length > limit,
    search: (text: string) => void load(text, PORTION),
    loadMore: () => void load(query, limit + PORTION),
  };
}
