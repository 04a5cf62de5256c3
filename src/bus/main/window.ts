/*
 * Connects bus handlers to requests from the program's own windows, and sends events back to those
 * windows. Both forms of a request, with and without metadata, meet in one function that builds
 * the handler's context.
 */
import { ownWindows } from '#shell/node/own-windows.ts';
import { serveRequest } from '#shell/node/requests.ts';
import type { BusApi, BusWindow } from '../contract.ts';
import type { BusServer } from '../core.ts';
import { callMetaChannel, normalizeCallMeta } from '../meta.ts';

/** Serves the pages of our windows. */
export function createWindowTransport(): BusServer {
  return {
    busType: 'window',
    name: 'window',
    handle(subChannel, handler, context) {
      const serve = (values: unknown[], metaValue?: unknown) => {
        // A lone undefined counts as no arguments: [undefined] becomes [], and the context is then
        // the handler's first argument. [undefined, 1] stays as it is.
        const args = values.length === 1 && values[0] === undefined ? [] : values;
        context.logger.debug('[WINDOW_TRANSPORT] Обработка события', subChannel, 'c параметрами', args);
        const meta = normalizeCallMeta(metaValue);
        const api: BusApi = {
          broadcast: broadcastFactory(subChannel, args, context),
          ...context,
          ...(meta && { meta }),
        };
        return handler(...args, api);
      };
      serveRequest(subChannel, (values) => serve(values));
      // Here the metadata travels as the first value and is taken off before the handler's
      // arguments are counted.
      serveRequest(callMetaChannel(subChannel), ([meta, ...values]) => serve(values, meta));
    },
  };
}

/** Gives a handler the way to pass its call on to other windows. */
export function broadcastFactory(subChannel: string, args: unknown[], { logger }: BusApi) {
  return (filter: (windows: readonly BusWindow[]) => readonly BusWindow[]) => {
    // The filter gets a copy, so sorting or cutting it leaves ownWindows unchanged.
    const chosen = filter([...ownWindows]);
    for (const window of ownWindows) {
      if (!chosen.includes(window)) continue;
      logger.debug(`Отправляем событие ${subChannel} в окно ${window.title}`, args);
      window.send(subChannel, ...args);
    }
  };
}

/** Tells every window of ours that listens to the channel. */
export function emitToAllWindows(event: string, channel: string, ...args: unknown[]) {
  for (const window of ownWindows) window.send(`${channel}:${event}`, ...args);
}
