import { DravikError } from '#api/errors.ts';

/** What the form tells of a failure; the empty text without one. */
export function errorText(error: string | Error | null): string {
  if (error === null || typeof error === 'string') return error ?? '';
  return (error instanceof DravikError ? error.getErrors()[0]?.error : undefined) || error.message;
}
