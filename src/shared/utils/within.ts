/** A call that gave no answer in its time; named like the platform's own. */
export class TimeLimitError extends Error {
  override name = 'TimeoutError';
}

/** The answer of a call, or a `TimeLimitError` when it hasn't come in time. The call itself runs on. */
export function within<T>(milliseconds: number, call: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new TimeLimitError(`No answer in ${milliseconds} ms`)), milliseconds);
    call.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
