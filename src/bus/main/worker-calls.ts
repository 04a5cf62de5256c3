import type { ErrorAnswer } from '../contract.ts';
import { failureText } from '../core.ts';
import type { CallMeta } from '../meta.ts';
import type { AnswerMessage, CallMessage } from '../worker-messages.ts';

type Call = { subChannel: string; resolve(answer: unknown): void; reject(failure: Error): void };

/** The calls under way to one worker. It hears the worker once, however many of them there are. */
export class WorkerCalls {
  readonly #post: (message: CallMessage) => void;
  readonly #nextId: () => number;
  readonly #calls = new Map<number, Call>();
  #exitCode: number | null | undefined;

  constructor(nextId: () => number, post: (message: CallMessage) => void) {
    this.#nextId = nextId;
    this.#post = post;
  }

  /** Answers an error record when the worker's handler failed; fails when the worker ends before its answer. */
  send(subChannel: string, args: unknown[], meta?: CallMeta): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.#exitCode !== undefined) throw endedError(this.#exitCode, subChannel);
      const callId = this.#nextId();
      this.#post({ ch: subChannel, callId, args, ...(meta && { meta }) });
      this.#calls.set(callId, { subChannel, resolve, reject });
    });
  }

  settle({ ch, callId, result, error }: AnswerMessage) {
    const call = this.#calls.get(callId);
    if (call?.subChannel !== ch) return;
    this.#calls.delete(callId);
    call.resolve(error === undefined ? result : ({ error: failureText(error) } satisfies ErrorAnswer));
  }

  end(exitCode: number | null) {
    this.#exitCode = exitCode;
    for (const { subChannel, reject } of this.#calls.values()) reject(endedError(exitCode, subChannel));
    this.#calls.clear();
  }
}

const endedError = (exitCode: number | null, subChannel: string) =>
  new Error(`Дочерний процесс завершился (код ${exitCode}) до ответа на «${subChannel}»`);

/** Numbers for the calls of one kind of link, from 1. */
export function callNumbers() {
  let last = 0;
  return () => ++last;
}
