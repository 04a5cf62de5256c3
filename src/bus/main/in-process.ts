import type { LoggerWrapper } from '#shared/logger/logger.ts';
import type { AnyHandler, BusTransport } from '../core.ts';
import { methodOf } from '../direct-call.ts';

const sharedHandlers = new Map<string, AnyHandler>();

/** The main process's console takes what a handler logs for a caller of the same process. */
const context = { logger: console as unknown as LoggerWrapper };

/** Calls from the main process to buses of its own, by the method's name alone. */
export const mainInProcessTransport = {
  busType: 'mainInProcessBus',
  name: 'mainInProcessBus',
  sharedHandlers,
  /** Adds handlers; their names must differ from those of the other tables. */
  setHandlers(table: object) {
    for (const [method, handler] of Object.entries(table)) sharedHandlers.set(method, handler);
  },
  send(subChannel: string, ...args: unknown[]): Promise<unknown> {
    const method = methodOf(subChannel);
    if (!method) throw new Error(`Неверный формат канала: ${subChannel}`);
    const handler = sharedHandlers.get(method);
    if (!handler) {
      const names = [...sharedHandlers.keys()].join(', ');
      throw new Error(`Не найден обработчик для метода: ${method}. Доступные обработчики: ${names}`);
    }
    return Promise.resolve(handler(...args, context));
  },
  on: () => () => {
    throw new Error('Нет реализации on() для main процесса');
  },
} satisfies BusTransport & Record<string, unknown>;
