import { workerData } from 'node:worker_threads';
import { createBusClient } from '#bus/core.ts';
import { createMainProcessTransport } from '#bus/worker/main-process.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { createWebFetch } from '#shell/node/http.ts';
import { HttpClient } from '../../client.ts';
import { failureToText } from '../../errors.ts';
import { synchronise } from '../synchronise.ts';
import { LOAD_HOST_CHANNEL, type LoadOrder } from '../thread.ts';

hideHostName();
writeLogToFile();
const { isFull, settings, headers, authorization } = workerData as LoadOrder;
const http = new HttpClient(settings, { send: createWebFetch(headers), authorization });
const main = createBusClient(LOAD_HOST_CHANNEL, createMainProcessTransport());
try {
  // The main process ends this thread when the load is to end.
  const { signal } = new AbortController();
  await synchronise({ http, db: main, onStage: main.onStage, onProgress: main.onProgress }, signal, isFull);
} catch (failure) {
  // Of an error only its words reach the main process.
  throw new Error(failureToText(failure));
}
process.exit();
