import { join } from 'node:path';
import { setImmediate as turn } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { createThreadServer } from '#bus/main/worker-thread.ts';
import { getAppPath } from '#shared/run/registry.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { db } from '#storage/main/database.ts';
import { type ApiConnection, type ApiSettings, HttpClient } from '../../client.ts';
import { failureFromText, failureToText } from '../../errors.ts';
import { SYNC_BUS_CHANNEL, type SyncStage, type SyncType } from '../contract.ts';
import { createOneLoad } from '../one-load.ts';
import { isLoaded, synchronise } from '../synchronise.ts';
import { LOAD_HOST_CHANNEL, type LoadHost, type LoadOrder } from '../thread.ts';

/** The database that is open now, for a load that goes on for minutes: others get their turn before each statement. */
function openDatabase(signal: AbortSignal) {
  const { path } = db;
  const inTurn =
    <Args extends unknown[], Answer>(call: (...args: Args) => Promise<Answer>) =>
    async (...args: Args) => {
      await turn();
      signal.throwIfAborted();
      if (db.path !== path) throw new Error('Открыта другая база данных');
      return call(...args);
    };
  const { get, values, batch } = dbBusClientMain;
  return { get: inTurn(get), values: inTurn(values), batch: inTurn(batch) };
}

/** A thread asks the service and makes its answers ready: that takes as long as writing them, and goes on meanwhile. */
function loadInThread(order: LoadOrder, host: Handlers<LoadHost>, signal: AbortSignal): Promise<void> {
  const thread = new Worker(join(getAppPath(), 'syncWorker.js'), { workerData: order });
  createBus(LOAD_HOST_CHANNEL, host, createThreadServer(thread)).register();
  signal.addEventListener('abort', () => void thread.terminate());
  return new Promise((resolve, reject) => {
    thread.on('error', ({ message }) => reject(failureFromText(message) ?? new Error(message)));
    thread.on('exit', (code) => (code === 0 ? resolve() : reject(signal.reason)));
  });
}

export type SyncHost = {
  settings: ApiSettings;
  send: ApiConnection['send'];
  /** What `send` adds to each request. */
  headers: Record<string, string>;
  onStage(stage: SyncStage, step: 'started' | 'finished', type: SyncType): void;
};

/** Loads the store's data where the database is: on the way through a page they would take several times as long. */
export function createSyncBus({ settings, send, headers, onStage }: SyncHost) {
  const connection: ApiConnection = { send };
  const http = new HttpClient(settings, connection);
  const { load, stop } = createOneLoad(async (type, signal) => {
    const database = openDatabase(signal);
    const events: Pick<LoadHost, 'onStage' | 'onProgress'> = {
      onStage: (stage, step) => onStage(stage, step, type),
      onProgress: (progress) => emitToAllWindows('progress', SYNC_BUS_CHANNEL, progress),
    };
    const isFull = type === 'manual';
    // The few changes since the last load are here before a thread has started.
    if (!isFull && (await isLoaded(database))) return synchronise({ http, db: database, ...events }, signal);
    const { posApiUrl, httpTimeout } = settings;
    const order = { isFull, settings: { posApiUrl, httpTimeout }, headers, authorization: connection.authorization };
    return loadInThread(order, { ...database, ...events }, signal);
  });

  return createBus(
    SYNC_BUS_CHANNEL,
    {
      load({ type, authorization }) {
        connection.authorization = authorization;
        return load(type);
      },
      stop,
      progress() {},
    },
    createWindowTransport(),
    { serializeErrors: failureToText },
  );
}
