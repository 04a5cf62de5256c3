/*
 * Starts the thread that works with fiscal registers. The steps run from top to bottom: the log
 * file and the names for error reports are prepared before reporting starts, and the worker itself
 * comes last, so that its start is already covered.
 */
import { workerData } from 'node:worker_threads';
import { workerThreadsTransport } from '#bus/worker/thread.ts';
import { teachErrorTypes } from '#maintenance/error-reports/identify.ts';
import { startErrorReports } from '#maintenance/error-reports/reporter.ts';
import { teachNames } from '#maintenance/error-reports/vocabulary.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { FR_DRIVER_METHOD_NAMES } from '../channel.ts';
import * as fiscalErrors from '../errors.ts';
import { startFrWorker } from './start.ts';

hideHostName();
writeLogToFile();
teachErrorTypes(fiscalErrors);
teachNames({ commands: FR_DRIVER_METHOD_NAMES });
startErrorReports({
  process: 'worker',
  // Looked up when called, not when the reports are set up.
  getAddress: () => workerData.errorReportUrl,
  post: fetch,
  // The page connects a register that this thread doesn't know yet, and asks again.
  isExpected: (error) =>
    error === fiscalErrors.ProviderNotFoundException || error === fiscalErrors.DriverNotFoundException,
});
await startFrWorker(workerThreadsTransport, workerData);
