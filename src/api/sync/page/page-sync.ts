/*
 * Runs the load with the requests and database handed in: progress goes to the listeners, and a
 * second call while one load runs gets the same promise.
 */
import type { SyncOperations, SyncProgress } from '../contract.ts';
import { createOneLoad } from '../one-load.ts';
import { type SyncEdges, synchronise } from '../synchronise.ts';

/** Loads the store's data through the page's own requests, called like the main process. */
export function createPageSync(edges: Pick<SyncEdges, 'http' | 'db'>) {
  const listeners = new Set<(progress: SyncProgress) => void>();
  const onProgress = (progress: SyncProgress) => {
    for (const listener of listeners) listener(progress);
  };
  // Only 'manual' forces a full load; other types bring the changes alone once a full load has
  // ended.
  const { load, stop } = createOneLoad((type, signal) =>
    synchronise({ ...edges, onProgress }, signal, type === 'manual'),
  );
  return {
    load: ({ type }: Parameters<SyncOperations['load']>[0]) => load(type),
    stop,
    progress: { on: (listener: (progress: SyncProgress) => void) => void listeners.add(listener) },
  };
}
