/*
 * Carries bus calls from a page to the main process and turns error records back into thrown
 * errors. A call goes out through request; a rejection there is logged and rethrown normalized,
 * while an answer with a text in its error field becomes an Error. Events come the other way
 * through onMessage.
 */
import { logger } from '#shared/logger/logger.ts';
import { maskSecrets } from '#shared/logger/mask.ts';
import { build } from '#shared/run/build.ts';
import { onMessage, request } from '#shell/page/requests.ts';
import type { BusTransport } from '../core.ts';
import { normalizeBusError, normalizeBusErrorMessage } from '../error-text.ts';
import { callMetaChannel } from '../meta.ts';

/** Makes the error of its own kind again out of its text, where a channel has such errors. */
interface ErrorSerializer {
  fromString(text: string): Error | undefined;
}

export interface WindowTransportOptions {
  errorSerializer?: () => ErrorSerializer | undefined;
}

/** Calls the main process from a page. */
export function createWindowTransport({ errorSerializer }: WindowTransportOptions = {}): BusTransport {
  async function send(subChannel: string, ...args: unknown[]): Promise<unknown> {
    debug(`Инициирована отправка события ${subChannel} в главный поток`, args);
    let answer: unknown;
    try {
      answer = await request(subChannel, ...args);
    } catch (failure) {
      logger.error(`Непредвиденная ошибка при отправке события ${subChannel}: ${failure}`);
      throw normalizeBusError(failure);
    }
    const failure = errorTextOf(answer);
    if (failure === undefined) return answer;
    const text = normalizeBusErrorMessage(failure);
    // The serializer is asked for only at a failure, so it may be set up after the transport.
    // Where it is absent or doesn't know the text, a plain Error is thrown.
    throw errorSerializer?.()?.fromString(text) ?? new Error(text);
  }
  return {
    busType: 'window',
    name: 'window',
    send,
    // The metadata travels as the first argument, and the suffixed channel tells the receiver so:
    // a call on `x` goes to `x#meta`.
    sendWithMeta: (subChannel, meta, ...args) => send(callMetaChannel(subChannel), meta, ...args),
    on: (subChannel) => (listener) => {
      debug(`Произошло событие ${subChannel} из главного потока. Вызов привязанного слушателя`);
      onMessage(subChannel, listener);
    },
  };
}

function errorTextOf(answer: unknown): string | undefined {
  // An answer such as { error: 5 } counts as an ordinary result, since only a text marks a
  // failure.
  if (typeof answer !== 'object' || answer === null || !('error' in answer)) return undefined;
  return typeof answer.error === 'string' ? answer.error : undefined;
}

/** The browser keeps and passes on every line of the console: production does without these. */
function debug(text: string, args: unknown[] = []) {
  if (!build.IS_PROD) console.debug(text, ...(maskSecrets(args) as unknown[]));
}
