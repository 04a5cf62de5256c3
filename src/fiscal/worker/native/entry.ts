/*
 * Runs in a child process and answers another process's requests over the bus. A load request
 * picks a factory by driver name and keeps the new driver in one variable of the module; a run
 * request then calls that driver's method by name, so load has to come first. Failures travel back
 * as text: the serialized exception, or the plain message where the serializer gives nothing.
 */
import { Worker } from 'node:worker_threads';
import { createBus } from '#bus/core.ts';
import { utilityProcessTransport } from '#bus/worker/process.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { FRExceptionSerializer } from '../../errors.ts';
import { AtolNativeDriver } from './atol.ts';
import { ATOL_10_LIBRARY_NAME, Atol10NativeDriver, LIBRARY_BASE_NAME } from './atol10.ts';
import { NATIVE_DRIVER_CHANNEL, type NativeDrivers } from './drivers.ts';
import { PiritNativeDriver } from './pirit/driver.ts';
import { PiritNativeLibrary } from './pirit/library.ts';

const DRIVERS: { [Name in keyof NativeDrivers]: (libraryPaths: string[]) => NativeDrivers[Name] } = {
  // A path that names the ATOL 10 library wins, then the first path; with an empty list the bare
  // library name is used.
  atol10: (paths) =>
    new Atol10NativeDriver(paths.find((path) => path.includes(ATOL_10_LIBRARY_NAME)) ?? paths[0] ?? LIBRARY_BASE_NAME),
  atol: ([path]) => new AtolNativeDriver(path!),
  pirit: ([path, older]) => new PiritNativeDriver(loadEither(path!, older!)),
};

function loadEither(path: string, older: string): PiritNativeLibrary {
  try {
    return new PiritNativeLibrary(path);
  } catch (refusal) {
    // With equal paths a second try would open the same file again. With different ones, the
    // caller sees the failure of the older library, not this one.
    if (older === path) throw refusal;
    return new PiritNativeLibrary(older);
  }
}

/** The operations of the loaded driver, which another process of ours calls by name. */
let driver: Record<string, (...args: unknown[]) => unknown>;

// A call that hangs doesn't hear that the register has ended, and would keep the port from its next start.
const WATCH = `const { ppid } = process;
setInterval(() => {
  try { process.kill(ppid, 0) } catch { process.kill(process.pid, 'SIGKILL') }
}, 1000)`;
// A native call blocks the event loop of its thread, timers included, so the watch runs in a
// thread of its own. Unreferenced, it doesn't keep the process alive.
new Worker(WATCH, { eval: true }).unref();

hideHostName();
writeLogToFile();
createBus(
  NATIVE_DRIVER_CHANNEL,
  {
    load(name, libraryPaths) {
      driver = DRIVERS[name](libraryPaths) as unknown as typeof driver;
    },
    // Called as a member of the driver, so the method keeps its "this".
    run: (operation, args) => ({ value: driver[operation]!(...args) }),
  },
  utilityProcessTransport,
  { serializeErrors: (failure) => FRExceptionSerializer.toString(failure) ?? String((failure as Error).message) },
).register();
