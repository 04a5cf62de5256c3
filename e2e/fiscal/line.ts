import { Worker } from 'node:worker_threads';
import { registerFrDriverBus } from '#fiscal/main/relay.ts';
import { createFrWorkerHost } from '#fiscal/main/worker-host.ts';
import type { FrWorkerData } from '#fiscal/worker-data.ts';
import { encode } from '#shell/codec.ts';
import { answerRequests } from '#shell/node/requests.ts';
import type { ShellWindow } from '#shell/node/window.ts';

// The page's and the main process's end of the shell's channel, joined in this process.
const scope = globalThis as {
  shellSend?: (text: string) => void;
  shellReceive?: (topic: string, text: string) => void;
};
const page = { mayRequest: true } as ShellWindow;
scope.shellSend = (text) =>
  answerRequests(text.slice('request '.length), page, (message) => scope.shellReceive?.('request', encode(message)));

const entry = new URL('../../src/fiscal/worker/entry.ts', import.meta.url);
const threadCode = `import('tsx/esm/api').then(({ register }) => (register(), import(${JSON.stringify(entry)})))`;

/** What the worker is started with; change it before a start. */
export const workerData: FrWorkerData = {};
/** How its thread is started; a test may choose the built one. */
export const thread = {
  start: (data: FrWorkerData) => new Worker(threadCode, { eval: true, workerData: data, stdout: true, stderr: true }),
};
export const host = createFrWorkerHost((data) => thread.start(data));
registerFrDriverBus(() => host.getWorkerInstance(workerData));

/** The page's fiscal calls, over the main process to a real worker thread. */
export const calls = await import('#fiscal/page/calls.ts');
