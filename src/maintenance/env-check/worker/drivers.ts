/*
 * Finds the cash register drivers through the registry and reads from each library which processor
 * it was built for. Two of them are looked up among the type libraries, the third in the folder
 * that its installer recorded. Whichever way a path was found, findDriver confirms that the file
 * exists before it reads the header.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { win32 } from 'node:path';
import { logger } from '#shared/logger/logger.ts';
import type { EnvCheckResult, RegisterDriver } from '../bus.ts';
import type { EnvCheckServiceConfig } from './config.ts';
import { findInRegistry, isArgument, tryWinCommand, type WinCommand } from './win-command.ts';

const ATOL_INSTALL_DIR_REG_KEY = String.raw`HKLM\SOFTWARE\ATOL\Drivers\10.0\KKT`;
const TYPE_LIBRARIES_REG_KEY = String.raw`HKLM\SOFTWARE\Classes\TypeLib`;

/**
 * The numbers as they stand in the file's header: 332 is 0x014c and 34404 is 0x8664.
 */
const ARCHITECTURES: Record<number, RegisterDriver['arch']> = { 332: 'x86', 34404: 'x64' };

/** The processor that a Windows library was built for. */
export async function getPeArch(filePath: string): Promise<RegisterDriver['arch']> {
  // Throws for a file of another kind or one too short to read; findDriver turns that into
  // "unknown".
  const file = await readFile(filePath);
  if (file.toString('latin1', 0, 2) !== 'MZ') throw new Error('Не DOS/PE файл (нет сигнатуры MZ)');
  // The position of the second header is itself stored at 0x3c. With 0x80 there, the signature
  // takes 0x80 to 0x83 and the processor's number follows at 0x84.
  const header = file.readUInt32LE(0x3c);
  if (file.toString('latin1', header, header + 4) !== 'PE\0\0') throw new Error('Не PE файл (нет сигнатуры PE)');
  return ARCHITECTURES[file.readUInt16LE(header + 4)] ?? 'unknown';
}

/**
 * The name goes into the pattern unescaped, so it has to be free of special characters, as
 * INSTALL_DIR is. The dot stops at the line's end.
 */
export const parseRegSzValue = (output: string, name: string) =>
  new RegExp(`${name}\\s+REG_SZ\\s+(.+)`, 'i').exec(output)?.[1]?.trim() || undefined;

/** The path of the first line that names the library; the number of one of its resources may follow it there. */
export function parseDllPathFromRegOutput(output: string, name: string): string | undefined {
  for (const line of output.split('\n')) {
    const value = /REG_SZ\s+(.+)/i.exec(line)?.[1] ?? '';
    // The last occurrence is the file itself, even if a folder has the same name:
    // "D:\scd.dll\scd.dll\2" gives "D:\scd.dll\scd.dll".
    const start = value.toLowerCase().lastIndexOf(name.toLowerCase());
    if (start >= 0) return value.slice(0, start + name.length).trim();
  }
  return undefined;
}

async function findByTypeLibrary(name: string, run: WinCommand): Promise<string | undefined> {
  // The ending is added only where it is missing: "scd" becomes "scd.dll", "DrvFR.dll" stays.
  const file = /\.dll$/i.test(name) ? name : `${name}.dll`;
  const output = await run('reg.exe', 'query', TYPE_LIBRARIES_REG_KEY, '/f', file, '/s');
  return output && parseDllPathFromRegOutput(output, file);
}

async function findOfAtol(name: string, run: WinCommand): Promise<string | undefined> {
  const folder = await findInRegistry(run, [ATOL_INSTALL_DIR_REG_KEY, '/v', 'INSTALL_DIR'], (output) =>
    parseRegSzValue(output, 'INSTALL_DIR'),
  );
  // The order is a preference: the library in bin wins over one directly in the folder.
  return folder && [`${folder}\\bin\\${name}`, `${folder}\\${name}`].find((path) => existsSync(path));
}

async function findDriver(name: string, find: typeof findOfAtol, run: WinCommand): Promise<RegisterDriver> {
  // A name that brings its own folders would lead anywhere.
  const file = win32.basename(name);
  // The whole name is tested, not the shortened one, because "/x" would lose its slash and become
  // "x".
  const path = file && isArgument(name) ? await find(file, run) : undefined;
  // The registry may still name a library that is gone from the disk.
  if (!path || !existsSync(path)) return { name, exists: false, arch: 'unknown' };
  return { name, exists: true, arch: await getPeArch(path).catch(() => 'unknown' as const) };
}

export async function checkDrivers(
  names: EnvCheckServiceConfig['drivers'],
  run = tryWinCommand,
): Promise<EnvCheckResult['drivers']> {
  logger.info('Начата проверка драйверов ККТ');
  const [poscenter, atol10, shtrikh] = await Promise.all([
    findDriver(names.poscenter, findByTypeLibrary, run),
    findDriver(names.atol10, findOfAtol, run),
    findDriver(names.shtrikh, findByTypeLibrary, run),
  ]);
  const result = { poscenter, atol10, shtrikh };
  logger.info('Завершена проверка драйверов ККТ', result);
  return result;
}
