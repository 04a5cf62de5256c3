/** The part of `fetch` that the checks use; the page hands in the one that has no cross-origin limits. */
export type Fetch = (
  url: string,
  request: { method: string; headers: Record<string, string>; body?: string; signal: AbortSignal },
) => Promise<{ status: number; text(): Promise<string> }>;

export interface CheckLoggers {
  /** A line on how a check goes on. */
  logInfo(text: string): void;
  /** One exchange with the marking system. Nobody waits for it. */
  log(method: string, url: string, body: string, status: number, response: string): void;
}

/** The peer gave no answer. The failure's own text stays out, for it may quote a header and with it a token. */
export class TransportFailure extends Error {
  override name = 'TransportFailure';
  readonly isOutOfTime: boolean;

  constructor({ name, code, cause }: { name?: string; code?: string; cause?: { code?: string } }) {
    super([name, code ?? cause?.code].filter(Boolean).join(' '));
    this.isOutOfTime = name === 'TimeoutError';
  }
}

export interface Exchange {
  method: string;
  url: string;
  headers: Record<string, string>;
  body?: string;
  /** Milliseconds for the whole exchange. */
  timeout: number;
}

export async function exchange(fetch: Fetch, { method, url, headers, body, timeout }: Exchange) {
  try {
    const response = await fetch(url, {
      method,
      headers: { 'Content-Type': 'application/json', Connection: 'close', ...headers },
      body,
      signal: AbortSignal.timeout(timeout),
    });
    return { status: response.status, text: await response.text() };
  } catch (failure) {
    throw new TransportFailure(failure as object);
  }
}

function isSilence(failure: unknown): boolean {
  const { name, isOutOfTime, cause } = (failure ?? {}) as Partial<TransportFailure>;
  return isOutOfTime || name === 'TimeoutError' || (cause !== undefined && isSilence(cause));
}

/** The codes of a receipt wait together: a service that has kept silent about one isn't asked about the next. */
export class SharedPatience {
  readonly #rest: number;
  #silence: unknown;
  #silentSince = 0;

  /** `rest`: milliseconds for which a silent service is left alone, whoever comes next. */
  constructor(rest = 0) {
    this.#rest = rest;
  }

  /** The service is asked again, but for one that has kept silent within the last `rest` milliseconds. */
  renew(rest = this.#rest): void {
    if (performance.now() - this.#silentSince >= rest) this.#silence = undefined;
  }

  /** The service has answered something else: it is asked again at once. */
  endSilence(): void {
    this.#silence = undefined;
  }

  async ask<T>(call: () => Promise<T>): Promise<T> {
    if (this.#silence) throw this.#silence;
    return call().catch((failure: unknown) => {
      if (isSilence(failure)) {
        this.#silence = failure;
        this.#silentSince = performance.now();
      }
      throw failure;
    });
  }
}

export const isSuccess = (status: number) => status >= 200 && status <= 299;
