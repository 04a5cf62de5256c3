import { workerData } from 'node:worker_threads';
import { workerThreadsTransport } from '#bus/worker/thread.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { startFrWorker } from './start.ts';

hideHostName();
writeLogToFile();
await startFrWorker(workerThreadsTransport, workerData);
