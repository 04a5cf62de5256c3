import { runInBackground } from '#shared/logger/logger.ts';

/** Makes a handler that must not answer a promise out of one that does; its failure is logged. */
export const wrapAsyncFn =
  <Args extends unknown[]>(func: (...args: Args) => Promise<unknown>) =>
  (...args: Args): void =>
    runInBackground(func(...args), 'Ошибка при вызове асинхронной функции');
