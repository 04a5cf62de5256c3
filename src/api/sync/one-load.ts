import type { SyncType } from './contract.ts';
import { type SyncEdges, synchronise } from './synchronise.ts';

/** One load at a time: whoever asks for another meanwhile waits for the end of this one. */
export function createOneLoad(openEdges: (type: SyncType, signal: AbortSignal) => SyncEdges) {
  let running: { end: AbortController; done: Promise<void> } | undefined;

  function start(type: SyncType) {
    const end = new AbortController();
    const done = synchronise(openEdges(type, end.signal), end.signal, type === 'manual').finally(() => {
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
