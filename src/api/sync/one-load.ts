import type { SyncType } from './contract.ts';

/** One load at a time: whoever asks for another meanwhile waits for the end of this one. */
export function createOneLoad(run: (type: SyncType, signal: AbortSignal) => Promise<void>) {
  let running: { end: AbortController; done: Promise<void> } | undefined;

  function start(type: SyncType) {
    const end = new AbortController();
    const done = run(type, end.signal).finally(() => {
      running = undefined;
    });
    return { end, done };
  }

  return {
    load(type: SyncType): Promise<void> {
      running ??= start(type);
      return running.done;
    },
    async stop() {
      running?.end.abort();
      await running?.done.catch(() => {});
    },
  };
}
