import type { BusApi } from '../contract.ts';
import { type AnyHandler, failureText } from '../core.ts';
import { normalizeCallMeta } from '../meta.ts';
import type { AnswerMessage, CallMessage } from '../worker-messages.ts';

/** What a worker serves, by sub-channel. */
export type HandlerRegistry = Map<string, { handler: AnyHandler; context: BusApi }>;

/** Runs the handler of one call and posts its answer. */
export async function serveCall(
  { ch, callId, args, meta: metaValue }: CallMessage,
  registry: HandlerRegistry,
  post: (answer: AnswerMessage) => void,
) {
  try {
    const served = registry.get(ch);
    if (!served) throw new Error(`Не найден обработчик для «${ch}»`);
    const meta = normalizeCallMeta(metaValue);
    const context = meta ? { ...served.context, meta } : served.context;
    post({ ch, callId, result: await served.handler(...args, context) });
  } catch (failure) {
    post({ ch, callId, result: undefined, error: toCloneableError(failure) });
  }
}

/** Posts an answer; one that cannot cross is replaced by the reason. */
export function createSafePostMessage(
  getPort: () => { postMessage(message: unknown): void } | undefined,
  subject: 'процесса' | 'воркера',
) {
  return (answer: AnswerMessage) => {
    try {
      getPort()?.postMessage(answer);
    } catch (failure) {
      const error = new Error(`Не удалось отправить ответ ${subject} через postMessage: ${failureText(failure)}`);
      try {
        getPort()?.postMessage({ ch: answer.ch, callId: answer.callId, result: undefined, error });
      } catch {
        // The parent is gone, and with it whoever asked.
      }
    }
  };
}

/** The failure as a plain error: an error's further fields may hold what cannot cross. */
export function toCloneableError(failure: unknown): Error {
  if (!(failure instanceof Error)) return new Error(String(failure));
  const error = new Error(failure.message);
  error.name = failure.name;
  if (typeof failure.stack === 'string') error.stack = failure.stack;
  return error;
}
