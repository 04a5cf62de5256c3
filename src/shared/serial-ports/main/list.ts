/*
 * Builds the port list from two sources: the serialport library and, on Windows, the output of the
 * mode command. A failure of the first gives undefined, while a failure of the second only leaves
 * its ports out.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { logger } from '#shared/logger/logger.ts';
import { registry } from '#shared/run/registry.ts';
import type { PortEntry } from '../bus.ts';

type RawPort = { path: string; manufacturer?: string; vendorId?: string };

/**
 * The global flag makes match return every name as an array; with no name it returns null, hence
 * the fallback to an empty list.
 */
const FROM_MODE_REGEXP = /[COM]+\d+/g;

/**
 * A port without a vendor id or a manufacturer is dropped here; on Windows it can come back under
 * its bare name through the mode command.
 */
export const transformRawPorts = (rawPorts: RawPort[]): PortEntry[] =>
  rawPorts.flatMap(({ path, manufacturer, vendorId }) =>
    vendorId && manufacturer ? [{ [path]: `${path}. ${manufacturer}` }] : [],
  );

type System = { isWin32: boolean; readPorts(): Promise<RawPort[]>; readMode(): Promise<string> };
const thisSystem: System = {
  isWin32: registry.isWin32,
  // Imported at the call, so a library that fails to load is caught like a failed reading.
  readPorts: async () => (await import('serialport')).SerialPort.list(),
  // The command can hang on a broken virtual port.
  readMode: async () => (await promisify(execFile)('mode', { windowsHide: true, timeout: 5000 })).stdout,
};

/** The workstation's serial ports; nothing when the system doesn't tell. */
export async function getCOMPortList({ isWin32, readPorts, readMode } = thisSystem): Promise<PortEntry[] | undefined> {
  let list: PortEntry[];
  try {
    list = transformRawPorts(await readPorts());
  } catch (error) {
    logger.error('Ошибка при получении списка SerialPort', error);
    return undefined;
  }
  if (!isWin32) return list;
  try {
    // Compared by key, the bare port name, because the label also holds the maker: 'COM3' against
    // 'COM3. FTDI'.
    const known = new Set(list.flatMap((entry) => Object.keys(entry)));
    // Ports that programs make have no maker and are told by this command alone.
    const virtual = (await readMode()).match(FROM_MODE_REGEXP) ?? [];
    return [...list, ...virtual.filter((name) => !known.has(name)).map((name) => ({ [name]: name }))];
  } catch (error) {
    logger.error('Не удалось получить виртуальные порты из команды mode', error);
    return list;
  }
}
