/*
 * Links the main process and its worker threads in both directions. For calls into a thread, one
 * WorkerCalls per Worker posts numbered messages and matches answers by number and sub-channel, so
 * several transports over one worker share a single set of listeners. For calls out of a thread, a
 * registry is filled by handle and read as messages arrive.
 */
import type { Worker } from 'node:worker_threads';
import type { ErrorAnswer } from '../contract.ts';
import type { BusServer, BusTransport } from '../core.ts';
import { type HandlerRegistry, serveCall } from '../worker/serve-calls.ts';
import { callNumbers, WorkerCalls } from './worker-calls.ts';

const nextId = callNumbers();
const links = new WeakMap<Worker, WorkerCalls>();

function link(worker: Worker): WorkerCalls {
  const calls = new WorkerCalls(nextId, (message) => worker.postMessage(message));
  worker.on('message', (answer) => calls.settle(answer));
  worker.on('exit', (exitCode) => calls.end(exitCode));
  links.set(worker, calls);
  return calls;
}

/** Calls a worker thread. */
export function createWorkerTransport(worker: Worker): BusTransport<ErrorAnswer> {
  const calls = links.get(worker) ?? link(worker);
  return {
    busType: 'workerThreads',
    send: (subChannel, ...args) => calls.send(subChannel, args),
    sendWithMeta: (subChannel, meta, ...args) => calls.send(subChannel, args, meta),
    on: () => () => {},
  };
}

/** Serves a worker thread that calls the main process and answers no calls itself. */
export function createThreadServer(worker: Worker): BusServer {
  const served: HandlerRegistry = new Map();
  // This listener takes each message for a call, so a worker also given to createWorkerTransport
  // would have its answers refused here as unknown calls.
  worker.on('message', (call) => void serveCall(call, served, (answer) => worker.postMessage(answer)));
  return {
    busType: 'workerThreads',
    handle: (subChannel, handler, context) => void served.set(subChannel, { handler, context }),
  };
}
