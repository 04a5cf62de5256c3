/*
 * Lets a worker thread call the main process through parentPort, with WorkerCalls matching the
 * answers. An error record is thrown here as an Error, so the caller sees a rejection and not the
 * record.
 */
import { parentPort } from 'node:worker_threads';
import type { ErrorAnswer } from '../contract.ts';
import type { BusTransport } from '../core.ts';
import { callNumbers, WorkerCalls } from '../main/worker-calls.ts';

/** Calls the main process from a worker thread that answers no calls itself. */
export function createMainProcessTransport(): BusTransport {
  const calls = new WorkerCalls(callNumbers(), (message) => parentPort!.postMessage(message));
  parentPort!.on('message', (answer) => calls.settle(answer));
  return {
    busType: 'workerThreads',
    async send(subChannel, ...args) {
      const answer = await calls.send(subChannel, args);
      // A handler may answer undefined or null, and neither can be destructured.
      const { error } = (answer ?? {}) as Partial<ErrorAnswer>;
      if (error !== undefined) throw new Error(error);
      return answer;
    },
    on: () => () => {},
  };
}
