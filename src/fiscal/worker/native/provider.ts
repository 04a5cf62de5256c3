import { setTimeout as delay } from 'node:timers/promises';
import { FR_COMMON_ERROR_TEXT, type FRSpeed } from '#shared/domain/fiscal-registers.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { DriverNotFoundException, FRException } from '../../errors.ts';
import type { ConnectionRecord } from '../../operations.ts';
import type { FiscalConnection, FiscalDriver, FiscalProvider } from '../fiscal-driver.ts';
import { inTurnAt } from '../one-by-one.ts';
import { RegisterDriver } from '../register/driver.ts';
import type { Register } from '../register/register.ts';
import type { NativeDrivers } from './drivers.ts';
import { type NativeProcess, type Remote, startNativeDriver } from './process.ts';

/** How a register is reached. */
export type Line =
  { kind: 'serial'; port: string; speed: FRSpeed } | { kind: 'tcp'; address: string; port: number } | { kind: 'usb' };

export interface NativeVendor<Name extends keyof NativeDrivers> {
  /** Also the `type` by which the page knows its registers. */
  type: Name;
  libraryPaths: string[];
  /** Reaches the register and reads what it is. */
  connect(driver: Remote<NativeDrivers[Name]>, line: Line): Promise<{ register: Register; model: string }>;
}

/** Who holds which port: only one library can. */
const holders = new Map<string, Pick<NativeProcess<unknown>, 'end'>>();

/** Milliseconds that a register gets to finish its work once it is closed: it may hang, and another take its place. */
const LAST_WORK = 5000;

/** What a vendor's library wants to hear of a line. */
export function lineSettings<Settings>(
  line: Line,
  table: {
    serial(port: string, speed: FRSpeed): Settings;
    tcp(address: string, port: number): Settings;
    usb(): Settings;
  },
): Settings {
  if (line.kind === 'serial') return table.serial(line.port, line.speed);
  return line.kind === 'tcp' ? table.tcp(line.address, line.port) : table.usb();
}

function portOf(line: Line): string {
  if (line.kind === 'tcp') return `${line.address}:${line.port}`;
  return line.kind === 'usb' ? 'USB' : line.port;
}

const isAbsence = (failure: unknown) =>
  failure instanceof FRException && failure.message === FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND;

/** A driver that has lost its library knows no register, though it remembers one: the page then connects anew. */
const unlessLost = (driver: FiscalDriver, isLost: () => boolean): FiscalDriver =>
  new Proxy(driver, {
    get(target, name) {
      if (isLost()) throw DriverNotFoundException;
      const member = Reflect.get(target, name, target);
      return typeof member === 'function' ? member.bind(target) : member;
    },
  });

/** The way to the registers of a maker whose library is loaded here. */
export class NativeProvider<Name extends keyof NativeDrivers> implements FiscalProvider {
  readonly #vendor: NativeVendor<Name>;

  constructor(vendor: NativeVendor<Name>) {
    this.#vendor = vendor;
  }

  connectTS = (port: string, speed: FRSpeed) => this.#connect({ kind: 'serial', port, speed });
  connectTCPFromTS = (address: string, port: string | number) =>
    this.#connect({ kind: 'tcp', address, port: Number(port) });
  connectUSBFromTS = () => this.#connect({ kind: 'usb' });
  connectAsync = ({ address, port }: ConnectionRecord) => this.connectTCPFromTS(address, port);

  findTS = (speed: FRSpeed, ports: string[]) =>
    this.#find(ports.map((port): Line => ({ kind: 'serial', port, speed })));
  findTCPFromTS = (address: string, port: string | number) =>
    this.#find([{ kind: 'tcp', address, port: Number(port) }]);
  findUSBFromTS = () => this.#find([{ kind: 'usb' }]);

  sendLogs = async (): Promise<string[]> => [];

  #connect(line: Line): Promise<FiscalConnection> {
    const port = portOf(line);
    const inTurn = inTurnAt(port);
    return inTurn(async () => {
      await holders.get(port)?.end();
      const { type, libraryPaths, connect } = this.#vendor;
      const process = await startNativeDriver(type, libraryPaths);
      holders.set(port, process);
      try {
        const { register, model } = await connect(process.driver, line);
        process.connected();
        // Whoever was connected before may have left a document unfinished.
        await register.continuePrint?.().catch((failure) => logger.info(`Нечего допечатывать: ${failure}`));
        const driver = new RegisterDriver(register, inTurn);
        let isClosed = false;
        driver.close = async () => {
          isClosed = true;
          const closed = inTurn(async () => register.close?.());
          await Promise.race([closed, delay(LAST_WORK, undefined, { ref: false })]).finally(process.end);
        };
        const { sn, fiscal } = register.facts;
        return {
          driver: unlessLost(driver, () => process.hasEnded() && !isClosed),
          device: { config: JSON.stringify({ type, ...line }), fiscal, name: model, port, sn },
        };
      } catch (failure) {
        await process.end();
        throw failure;
      }
    });
  }

  /** Looks on all lines at once: one that hangs keeps nobody waiting for longer than its own limit. */
  async #find(lines: Line[]): Promise<FiscalConnection | null> {
    const searches = await Promise.allSettled(lines.map((line) => this.#connect(line)));
    const [found, ...others] = searches.flatMap((search) => (search.status === 'fulfilled' ? [search.value] : []));
    // One whose library has gone since says so at once: that must not cost the register that was found.
    for (const { driver } of others) runInBackground((async () => driver.close())(), 'ККТ не закрыла соединение');
    if (found) return found;
    const failure = searches
      .map((search) => (search as PromiseRejectedResult).reason)
      .find((reason) => !isAbsence(reason));
    if (failure) throw failure;
    return null;
  }
}
