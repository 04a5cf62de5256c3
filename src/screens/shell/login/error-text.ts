import { wordsForCashier } from '#shared/errors/for-cashier.ts';

/** What the form tells of a failure; the empty text without one. */
export const errorText = (error: string | Error | null): string =>
  error instanceof Error ? wordsForCashier(error) : (error ?? '');
