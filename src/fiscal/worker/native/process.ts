import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { ErrorAnswer } from '#bus/contract.ts';
import { createBusClient } from '#bus/core.ts';
import { createUtilityProcessTransport, startWorkerProcess } from '#bus/main/worker-process.ts';
import { getAppPath } from '#shared/run/registry.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { DriverNotFoundException, FRDriverException, FRExceptionSerializer } from '../../errors.ts';
import { NATIVE_DRIVER_CHANNEL, type NativeDrivers } from './drivers.ts';

/** How long may last, in milliseconds: to start on a slow machine, to reach the register, to print a long receipt. */
const LIMITS = { load: 20_000, connect: 8000, work: 90_000 };
const END_LIMIT = 3000;

/** A driver as it is called from here: each operation answers by a promise. */
export type Remote<Driver> = {
  readonly [Name in keyof Driver as Driver[Name] extends (...args: never[]) => unknown
    ? Name
    : never]: Driver[Name] extends (...args: infer Args) => infer Answer ? (...args: Args) => Promise<Answer> : never;
};

export interface NativeProcess<Driver> {
  readonly driver: Remote<Driver>;
  /** From now on a call may take as long as a document is printed. */
  connected(): void;
  hasEnded(): boolean;
  /** Ends the process; then the library holds nothing any more. */
  end(): Promise<void>;
}

/**
 * Loads a vendor's library in a process of its own: one that hangs or crashes takes nothing of ours along, and the
 * register's port is free again. Whoever calls it afterwards hears that it knows no register, and connects anew.
 */
export async function startNativeDriver<Name extends keyof NativeDrivers>(
  name: Name,
  libraryPaths: string[],
): Promise<NativeProcess<NativeDrivers[Name]>> {
  const child = startWorkerProcess(join(getAppPath(), 'frNativeWorker.js'));
  const client = createBusClient(NATIVE_DRIVER_CHANNEL, createUtilityProcessTransport(child));
  let limit = LIMITS.load;
  const ended = new Promise((resolve) => child.once('exit', resolve));
  const hasEnded = () => child.killed || child.exitCode !== null || child.signalCode !== null;

  async function end() {
    child.kill('SIGKILL');
    await Promise.race([ended, delay(END_LIMIT, undefined, { ref: false })]);
  }

  async function ask<Answer>(call: () => Promise<Answer | ErrorAnswer>): Promise<Answer> {
    if (hasEnded()) throw DriverNotFoundException;
    const answer = await within(limit, call()).catch(async (failure) => {
      await end();
      throw new FRDriverException(
        failure instanceof TimeLimitError
          ? `Драйвер ККТ не отвечает ${limit / 1000} с и остановлен. Проверьте ККТ и её подключение и повторите.`
          : 'Драйвер ККТ аварийно завершился. Проверьте ККТ и её подключение и повторите.',
        { cause: failure },
      );
    });
    const { error } = (answer ?? {}) as Partial<ErrorAnswer>;
    if (error === undefined) return answer as Answer;
    throw FRExceptionSerializer.fromString(error) ?? new Error(error);
  }

  await ask(() => client.load(name, libraryPaths));
  limit = LIMITS.connect;
  const driver = new Proxy({} as Remote<NativeDrivers[Name]>, {
    get: (_, operation) =>
      operation === 'then'
        ? undefined
        : async (...args: unknown[]) => (await ask(() => client.run(String(operation), args))).value,
  });
  return {
    driver,
    connected() {
      limit = LIMITS.work;
    },
    hasEnded,
    end,
  };
}
