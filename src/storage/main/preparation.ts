import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { emitToAllWindows } from '#bus/main/window.ts';
import { tellLongWork } from '#shared/run/main/long-work.ts';
import { getAppPath } from '#shared/run/registry.ts';
import { DB_BUS_CHANNEL, type DbProgress, type PreparedDb } from '../contract.ts';

/** What the thread tells. */
export type PreparationStep = { progress: DbProgress } | { prepared: PreparedDb };

/** A page that was reloaded, or another sign-in, waits for the work that runs already. */
const running = new Map<string, Promise<PreparedDb>>();

/** Prepares an account's file in a thread of its own: the windows stay alive and hear how far it is. */
export function prepareInThread(path: string, scripts: string): Promise<PreparedDb> {
  const known = running.get(path);
  if (known) return known;
  const prepared = new Promise<PreparedDb>((resolve, reject) => {
    const thread = new Worker(join(getAppPath(), 'dbWorker.js'), { workerData: { path, scripts } });
    thread.on('message', (step: PreparationStep) => {
      if ('prepared' in step) resolve(step.prepared);
      else emitToAllWindows('preparing', DB_BUS_CHANNEL, step.progress);
    });
    thread.on('error', reject);
    thread.on('exit', () => reject(new Error('База данных не подготовлена')));
  }).finally(() => running.delete(path));
  running.set(path, prepared);
  tellLongWork(prepared);
  return prepared;
}
