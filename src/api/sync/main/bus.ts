import { setImmediate as turn } from 'node:timers/promises';
import { createBus } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { db } from '#storage/main/database.ts';
import { type ApiConnection, type ApiSettings, HttpClient } from '../../client.ts';
import { failureToText } from '../../errors.ts';
import { SYNC_BUS_CHANNEL, type SyncStage, type SyncType } from '../contract.ts';
import { createOneLoad } from '../one-load.ts';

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

export type SyncHost = {
  settings: ApiSettings;
  send: ApiConnection['send'];
  onStage(stage: SyncStage, step: 'started' | 'finished', type: SyncType): void;
};

/** Loads the store's data where the database is: on the way through a page they would take several times as long. */
export function createSyncBus({ settings, send, onStage }: SyncHost) {
  const connection: ApiConnection = { send };
  const http = new HttpClient(settings, connection);
  const { load, stop } = createOneLoad((type, signal) => {
    return {
      http,
      db: openDatabase(signal),
      onStage: (stage, step) => onStage(stage, step, type),
      onProgress: (progress) => emitToAllWindows('progress', SYNC_BUS_CHANNEL, progress),
    };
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
