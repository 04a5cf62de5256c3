import { useEffect, useRef, useState } from 'react';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import type { FoundCounterparty } from './CounterpartySearchTableRow.tsx';

export type FoundCounterparties = {
  readonly rows: readonly FoundCounterparty[];
  readonly total: number;
  /** The service is away: the register looked among those that it keeps. */
  readonly isOffline: boolean;
};
export type SearchCounterparties = (text: string, offset: number, limit: number) => Promise<FoundCounterparties>;

export const PAGE_SIZE = 100;

type State = FoundCounterparties & { version: number; offset: number; error?: string };
const NOTHING: State = { rows: [], total: 0, isOffline: false, version: 0, offset: 0 };

/** The newest question's answer; those of older ones change nothing. */
export function useCounterpartySearch(search: SearchCounterparties) {
  const [found, setFound] = useState(NOTHING);
  const [inProgress, setInProgress] = useState(false);
  const last = useRef(0);

  /** Answers what was found, unless something else is searched for by then. */
  async function find(text: string, offset = 0): Promise<FoundCounterparties | undefined> {
    last.current += 1;
    const version = last.current;
    setInProgress(true);
    const answer = await search(text.trim(), offset, PAGE_SIZE).catch((failure: unknown) => ({
      ...NOTHING,
      error: wordsForCashier(failure),
    }));
    if (version !== last.current) return undefined;
    setInProgress(false);
    setFound({ ...answer, version, offset });
    return answer;
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first page, once
  useEffect(() => {
    void find('');
    return () => {
      last.current = -1;
    };
  }, []);
  return { found, inProgress, find };
}
