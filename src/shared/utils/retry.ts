export interface RetryRequest<T> {
  operation: () => Promise<T>;
  /** Whether this result asks for another attempt. */
  retryCondition: (result: T) => boolean;
  /** Milliseconds to wait before the attempt of this number. */
  delay: (attempt: number) => number;
  /** The number of the attempt about to run. */
  attempt?: number;
  maxAttempts?: number;
}

export function delay(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Repeats an operation while its result asks for it. A failure ends it at once: only results are retried. */
export async function retryOperation<T>(request: RetryRequest<T>): Promise<T> {
  const { operation, retryCondition, maxAttempts = 1 } = request;
  for (let attempt = request.attempt ?? 1; ; attempt++) {
    const result = await operation();
    if (attempt >= maxAttempts || !retryCondition(result)) return result;
    await delay(request.delay(attempt + 1));
  }
}
