import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';

/** Makes the system's host-name query answer "localhost" for every caller in this process. */
export function hideHostName() {
  os.hostname = () => 'localhost';
  // Named imports keep the old function otherwise.
  syncBuiltinESMExports();
}
