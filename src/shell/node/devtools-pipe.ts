import type { Readable, Writable } from 'node:stream';

export type Params = Record<string, unknown>;
export type DevtoolsEvent = { method: string; params: Params; sessionId?: string };
type Reply = { id: number; result?: Params; error?: { message: string } };
type Call = { resolve(result: Params): void; reject(reason: Error): void; sessionId: string | undefined };

/** The command found its window, page or browser gone. Whoever gives orders to a window may pass over it. */
export class GoneError extends Error {
  override name = 'GoneError';
}

const GONE =
  /Cannot find context|uniqueContextId not found|Session with given id|navigated or closed|Not attached|No target with given id|crashed/i;

/** The browser's debugging pipe: JSON messages, each ended by a zero byte. */
export class DevtoolsPipe {
  readonly #output: Writable;
  readonly #calls = new Map<number, Call>();
  #lastId = 0;
  #isClosed = false;

  constructor(input: Readable, output: Writable, onEvent: (event: DevtoolsEvent) => void) {
    this.#output = output;
    let parts: Buffer[] = [];
    input.on('data', (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        parts.push(chunk.subarray(start, end));
        const text = Buffer.concat(parts).toString();
        parts = [];
        start = end + 1;
        try {
          const message: Reply | DevtoolsEvent = JSON.parse(text);
          if ('id' in message) this.#settle(message);
          else onEvent(message);
        } catch (failure) {
          // The other messages of this moment hold the answers that somebody waits for.
          queueMicrotask(() => {
            throw failure;
          });
        }
      }
      if (start < chunk.length) parts.push(chunk.subarray(start));
    });
    input.on('close', () => this.#close());
    // The browser may end while a message is on its way; what waits is told by the closing above.
    output.on('error', () => {});
  }

  send(method: string, params: Params = {}, sessionId?: string): Promise<Params> {
    return new Promise((resolve, reject) => {
      if (this.#isClosed) return reject(new GoneError(`${method}: the browser has ended`));
      const id = ++this.#lastId;
      this.#calls.set(id, { resolve, reject, sessionId });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /** Fails what still waits for an answer from a window that is gone. */
  endSession(sessionId: string) {
    this.#fail((call) => call.sessionId === sessionId, 'the window has been closed');
  }

  #settle({ id, result = {}, error }: Reply) {
    const call = this.#calls.get(id);
    this.#calls.delete(id);
    if (!error) call?.resolve(result);
    else call?.reject(GONE.test(error.message) ? new GoneError(error.message) : new Error(error.message));
  }

  #close() {
    this.#isClosed = true;
    this.#fail(() => true, 'the browser has ended');
  }

  #fail(concerned: (call: Call) => boolean, reason: string) {
    for (const [id, call] of this.#calls) {
      if (!concerned(call)) continue;
      this.#calls.delete(id);
      call.reject(new GoneError(reason));
    }
  }
}
