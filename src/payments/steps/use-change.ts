import { useMemo } from 'react';

/** What the customer gets back of the amount that he gave; all in kopecks. */
export const useChange = (sum: number, amount: number): number =>
  useMemo(() => Math.max(0, amount - sum), [sum, amount]);
