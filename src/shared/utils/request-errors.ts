/** A request that was cancelled or ran out of time. */
export function isAbortedError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null || !('name' in error)) return false;
  return error.name === 'AbortError' || error.name === 'TimeoutError';
}

const NETWORK_MESSAGE = /ECONNREFUSED|ENOTFOUND|ETIMEDOUT|ECONNRESET|fetch failed|network/i;

/** A failure of the network. A request that can't reach its server fails with a `TypeError`. */
export function isNetworkError(error: unknown): boolean {
  return (
    error instanceof TypeError ||
    isAbortedError(error) ||
    (error instanceof Error && NETWORK_MESSAGE.test(error.message))
  );
}

/** The other side is in trouble or too busy: its answer says nothing of what it was asked, and may be another soon. */
export const isBadMoment = (status: number) => status >= 500 || status === 408 || status === 429;
