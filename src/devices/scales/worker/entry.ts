/*
 * Starts the scales' worker process: sets up host name and log first, then serves a MassaK on the
 * bus.
 */
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { MassaK } from './massa-k.ts';
import { loadMassaKLibrary } from './massa-k-library.ts';
import { registerScalesWorkerBus } from './serve.ts';

hideHostName();
writeLogToFile();
// The loader is passed uncalled; MassaK runs it at each `connect`.
registerScalesWorkerBus(new MassaK(loadMassaKLibrary));
