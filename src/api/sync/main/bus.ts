import { setImmediate as turn } from 'node:timers/promises';
import { createBus } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { writeGtins } from '#storage/gtins.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { db } from '#storage/main/database.ts';
import { createConnection } from '#storage/query-db.ts';
import { type ApiConnection, type ApiSettings, HttpClient } from '../../client.ts';
import { failureToText } from '../../errors.ts';
import { SYNC_BUS_CHANNEL, type SyncStage, type SyncType } from '../contract.ts';
import { synchronise } from '../synchronise.ts';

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
  const { run, get, all, values, batch } = dbBusClientMain;
  return { run: inTurn(run), get: inTurn(get), all: inTurn(all), values: inTurn(values), batch: inTurn(batch) };
}

export type SyncHost = {
  settings: ApiSettings;
  send: ApiConnection['send'];
  onStage(stage: SyncStage, step: 'started' | 'finished', type: SyncType): void;
};

/** Loads the store's data where the database is: on the way through a page they would take several times as long. */
export function createSyncBus({ settings, send, onStage }: SyncHost) {
  const connection: ApiConnection = { send };
  const http = new HttpClient(settings, connection);
  let running: { end: AbortController; done: Promise<void> } | undefined;

  function start(type: SyncType) {
    const end = new AbortController();
    const database = openDatabase(end.signal);
    const edges = {
      http,
      db: database,
      updateGtins: (version: number) => writeGtins(createConnection(database), version),
      onStage: (stage: SyncStage, step: 'started' | 'finished') => onStage(stage, step, type),
      onProgress: (progress: object) => emitToAllWindows('progress', SYNC_BUS_CHANNEL, progress),
    };
    const done = synchronise(edges, end.signal, type === 'manual').finally(() => {
      running = undefined;
    });
    return { end, done };
  }

  return createBus(
    SYNC_BUS_CHANNEL,
    {
      load({ type, authorization }) {
        connection.authorization = authorization;
        running ??= start(type);
        return running.done;
      },
      async stop() {
        running?.end.abort();
        await running?.done.catch(() => {});
      },
      progress() {},
    },
    createWindowTransport(),
    { serializeErrors: failureToText },
  );
}
