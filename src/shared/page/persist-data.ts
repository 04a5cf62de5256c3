/*
 * Wraps a request so that its answer is copied to a JSON file, and a later failure falls back to
 * that copy. An aborted or timed-out request is the exception: its error goes to the caller.
 * Callers must expect null, which means that neither an answer nor a readable copy exists.
 */
import { logger } from '#shared/logger/logger.ts';
import { persistDataBusClient } from '#shared/page/bus-clients.ts';
import { isAbortedError } from '#shared/utils/request-errors.ts';

type TextFiles = {
  readFile(filePath: string): Promise<string | null>;
  writeFile(filePath: string, content: string): Promise<void>;
};

/** Keeps the last good answer of a request in a file and gives it when the request fails. */
export function createPersistData(storage: TextFiles) {
  const pathOf = (cacheName: string) => `${cacheName}.json`;

  async function read<T>(cacheName: string): Promise<T | null> {
    try {
      // A missing file becomes the text 'null' and so parses to null without an error in the log;
      // broken JSON throws and is logged.
      return JSON.parse((await storage.readFile(pathOf(cacheName))) ?? 'null');
    } catch (error) {
      logger.error(`persistData: не удалось прочитать кэш (${pathOf(cacheName)})`, error);
      return null;
    }
  }

  async function load<T>(cacheName: string, request: () => Promise<T>, options?: { signal?: AbortSignal }) {
    let data: T;
    try {
      data = await request();
      // An answer that arrives after the caller has given up is thrown away here, before it could
      // replace the copy.
      options?.signal?.throwIfAborted();
    } catch (error) {
      if (isAbortedError(error)) throw error;
      logger.error(`persistData: запрос не удался (${cacheName}), откат к кэшу`, error);
      return read<T>(cacheName);
    }
    // The fresh answer is good without its copy.
    await storage.writeFile(pathOf(cacheName), JSON.stringify(data, null, 2)).catch(() => {});
    return data;
  }

  return { load, read };
}

export const persistData = createPersistData({
  readFile: (filePath) => persistDataBusClient.readFile(filePath),
  writeFile: (filePath, content) => persistDataBusClient.writeFile(filePath, content),
});
