/*
 * Plays the worker under test, as a thread or as a process; a forked process runs it on its main
 * thread, which picks the transport. Its handlers produce late answers, failures, an answer that
 * cannot be cloned and an early exit.
 */
import { isMainThread } from 'node:worker_threads';
import type { Channel } from '../contract.ts';
import { createBus } from '../core.ts';
import type { CallMeta } from '../meta.ts';
import { utilityProcessTransport } from './process.ts';
import { workerThreadsTransport } from './thread.ts';

export interface EchoOperations {
  echo(value: unknown, after: number): unknown;
  meta(): CallMeta | null;
  fail(message: string): void;
  unsendable(): unknown;
  end(exitCode: number): void;
}
export const ECHO_CHANNEL: Channel<EchoOperations> = 'echoWorkerBus';

createBus(
  ECHO_CHANNEL,
  {
    echo: (value, after) => new Promise((resolve) => setTimeout(resolve, after, value)),
    // The context is passed after the arguments, and with none of those it comes first.
    meta: ({ meta }) => meta ?? null,
    fail(message) {
      throw new RangeError(message);
    },
    unsendable: () => () => {},
    end: (exitCode) => process.exit(exitCode),
  },
  isMainThread ? utilityProcessTransport : workerThreadsTransport,
).register();
