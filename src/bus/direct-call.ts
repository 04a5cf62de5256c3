/*
 * Joins a bus client to its handlers inside one process: handle files each handler under its
 * method name, and send looks it up and appends the context. Register the handlers before the
 * first call.
 */
import { logger } from '#shared/logger/logger.ts';
import type { BusApi } from './contract.ts';
import type { AnyHandler, BusTransport } from './core.ts';

/** The method behind a sub-channel; empty when there is none. */
export const methodOf = (subChannel: string) => subChannel.slice(subChannel.lastIndexOf(':') + 1);

/** Calls within one process, by the method's name alone. */
export function createDirectCallTransport(): BusTransport {
  const handlers = new Map<string, AnyHandler>();
  const context: BusApi = { logger };

  function namedMethod(subChannel: string) {
    // "testBus:sum" gives "sum", while "testBus:" gives an empty name and throws.
    const method = methodOf(subChannel);
    if (!method) throw new Error(`Неверный формат канала: ${subChannel}`);
    return method;
  }

  return {
    busType: 'directCallTransport',
    // The channel is not part of the key, so on one transport a later handler of the same name
    // replaces the earlier.
    handle: (subChannel, handler) => void handlers.set(namedMethod(subChannel), handler),
    async send(subChannel, ...args) {
      const method = namedMethod(subChannel);
      const handler = handlers.get(method);
      if (!handler) throw new Error(`Не найден обработчик для метода: ${method}`);
      logger.info(`(прямой транспорт шины) Инициирована отправка метода: ${method}`);
      return handler(...args, context);
    },
    on: () => () => {
      throw new Error('Method not implemented.');
    },
  };
}
