/*
 * Answers the main process's calls inside a worker thread. Handlers gather in one registry for the
 * whole thread, and a single listener, added with the first of them, looks them up by sub-channel.
 */
import { parentPort } from 'node:worker_threads';
import type { BusTransport } from '../core.ts';
import { createSafePostMessage, type HandlerRegistry, serveCall } from './serve-calls.ts';

const WORKER_HANDLER_REGISTRY: HandlerRegistry = new Map();
const safePostMessage = createSafePostMessage(() => parentPort ?? undefined, 'воркера');

/** Serves the main process from a worker thread. */
export const workerThreadsTransport: BusTransport = {
  busType: 'workerThreads',
  handle(subChannel, handler, context) {
    // Calls wait in the port until somebody listens.
    if (WORKER_HANDLER_REGISTRY.size === 0) {
      parentPort?.on('message', (call) => serveCall(call, WORKER_HANDLER_REGISTRY, safePostMessage));
    }
    // This must follow the check above, which takes an empty registry to mean that nobody listens
    // yet.
    WORKER_HANDLER_REGISTRY.set(subChannel, { handler, context });
  },
  send() {
    throw new Error('workerThreadsTransport.send() не поддерживается в worker thread');
  },
  on: () => () => {},
};
