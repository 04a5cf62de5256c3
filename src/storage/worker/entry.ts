/*
 * Runs in a worker thread: prepares the account's database named in the worker's data and posts
 * messages to the thread that started it.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import type { PreparationStep } from '../main/preparation.ts';
import { prepareAccount } from '../main/prepare.ts';

hideHostName();
writeLogToFile();
const tell = (step: PreparationStep) => parentPort!.postMessage(step);
const { path, scripts } = workerData as { path: string; scripts: string };
try {
  // Progress is posted while prepareAccount works, the prepared message only once it has returned.
  tell({ prepared: prepareAccount(path, scripts, (progress) => tell({ progress })) });
} catch (failure) {
  // The library's own kind of error would leave this thread without its words.
  throw new Error((failure as Error).message);
}
