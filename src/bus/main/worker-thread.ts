import type { Worker } from 'node:worker_threads';
import type { ErrorAnswer } from '../contract.ts';
import type { BusTransport } from '../core.ts';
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
