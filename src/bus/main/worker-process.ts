import { type ChildProcess, fork } from 'node:child_process';
import type { ErrorAnswer } from '../contract.ts';
import type { BusTransport } from '../core.ts';
import { callNumbers, WorkerCalls } from './worker-calls.ts';

const nextId = callNumbers();
const links = new WeakMap<ChildProcess, WorkerCalls>();

/** Starts a worker process from its entry. */
export function startWorkerProcess(entry: string, args: string[] = [], execArgv = process.execArgv): ChildProcess {
  // The plain form would drop absent values and byte arrays. Windows would open a black window for it, which somebody closes.
  const options = { serialization: 'advanced', execArgv, windowsHide: true } as const;
  const child = fork(entry, args, options);
  // One that could not start tells of no exit, and whoever has called it would wait for good.
  child.on('error', () => child.pid ?? child.emit('exit', child.exitCode, null));
  return child;
}

function link(child: ChildProcess): WorkerCalls {
  const calls = new WorkerCalls(nextId, (message) => {
    // A channel that is closing is told by the exit that follows.
    child.send(message, () => {});
  });
  child.on('message', (answer) => calls.settle(answer as never));
  child.on('exit', (exitCode) => calls.end(exitCode));
  if (child.exitCode !== null) calls.end(child.exitCode);
  links.set(child, calls);
  return calls;
}

/** Calls a worker process. */
export function createUtilityProcessTransport(child: ChildProcess): BusTransport<ErrorAnswer> {
  const calls = links.get(child) ?? link(child);
  return {
    busType: 'utilityProcess',
    send: (subChannel, ...args) => calls.send(subChannel, args),
    on: () => () => {},
  };
}
