import type { Channel } from '#bus/contract.ts';
import type { AtolNativeDriver } from './atol.ts';
import type { Atol10NativeDriver } from './atol10.ts';
import type { PiritNativeDriver } from './pirit/driver.ts';

export interface NativeDrivers {
  atol10: Atol10NativeDriver;
  atol: AtolNativeDriver;
  pirit: PiritNativeDriver;
}

/** What a process with a vendor's library serves: it loads one, then runs the driver's operations. */
export interface NativeDriverOperations {
  load(name: keyof NativeDrivers, libraryPaths: string[]): void;
  /** In a record: an answer with a field "error" of its own would arrive as a failure. */
  run(operation: string, args: unknown[]): { value: unknown };
}
export const NATIVE_DRIVER_CHANNEL: Channel<NativeDriverOperations> = 'fr-native-driver';
