import type { BusTransport } from '../core.ts';
import type { CallMessage } from '../worker-messages.ts';
import { createSafePostMessage, type HandlerRegistry, serveCall } from './serve-calls.ts';

const HANDLER_REGISTRY: HandlerRegistry = new Map();
let isListening = false;

/** The port to the process that started this one; absent in a process that was started otherwise. */
export function getParentPort() {
  if (!process.connected) return undefined;
  return {
    postMessage: (message: unknown) => void process.send?.(message, undefined, undefined, () => {}),
    on: (_event: 'message', listener: (event: { data: unknown }) => void) => {
      process.on('message', (data) => listener({ data }));
    },
  };
}

const safePostMessage = createSafePostMessage(getParentPort, 'процесса');

/** Serves the main process from a worker process. */
export const utilityProcessTransport: BusTransport = {
  busType: 'utilityProcess',
  handle(subChannel, handler, context) {
    HANDLER_REGISTRY.set(subChannel, { handler, context });
    const port = isListening ? undefined : getParentPort();
    if (!port) return;
    isListening = true;
    port.on('message', ({ data }) => void serveCall(data as CallMessage, HANDLER_REGISTRY, safePostMessage));
    // A worker that outlives its parent would keep the serial port from the next start.
    process.on('disconnect', () => process.exit());
  },
  send() {
    throw new Error('utilityProcessTransport.send() не поддерживается в дочернем процессе');
  },
  on: () => () => {},
};
