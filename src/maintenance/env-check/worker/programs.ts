/*
 * Finds out whether a program is installed and which of its processes run. Three sources are asked
 * at once: the list of installed programs, the registered application paths and the running tasks.
 * One sign is enough, so a program that merely runs counts as installed too.
 */
import { logger } from '#shared/logger/logger.ts';
import type { EnvCheckResult } from '../bus.ts';
import type { EnvCheckServiceConfig } from './config.ts';
import { findInRegistry, tryWinCommand, type WinCommand } from './win-command.ts';

const UNINSTALL_REG_KEY = String.raw`HKLM\SOFTWARE\Microsoft\Windows\CurrentVersion\Uninstall`;
const APP_PATHS_REG_KEY = String.raw`HKLM\SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths`;

/**
 * Whole names are compared, without regard to case or outer spaces: "есм" equals "ЕСМ " but not
 * "ЕСМ 2".
 */
const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

export const hasUninstallDisplayName = (output: string, name: string) =>
  output.split('\n').some((line) => {
    const listed = /DisplayName\s+REG_SZ\s+(.+)/i.exec(line)?.[1];
    return listed !== undefined && isSame(listed, name);
  });

/** The running processes; lines of another form are skipped. */
export const parseTasklistCsv = (output: string) =>
  output.split('\n').flatMap((line) => {
    // Only the first two columns matter, name and process number; the trim also removes the
    // carriage return.
    const [, name, pid] = /^"([^"]*)","(\d+)"/.exec(line.trim()) ?? [];
    return name !== undefined && pid !== undefined ? [{ name, pid: Number(pid) }] : [];
  });

async function findProgram(name: string, executable: string, run: WinCommand) {
  const [isListed, isRegistered, tasks] = await Promise.all([
    findInRegistry(run, [UNINSTALL_REG_KEY, '/s'], (output) => hasUninstallDisplayName(output, name) || undefined),
    findInRegistry(run, [`${APP_PATHS_REG_KEY}\\${executable}`], () => true),
    run('tasklist.exe', '/FO', 'CSV', '/NH'),
  ]);
  // A failed task list counts as an empty one, and several processes of the same program are all
  // kept.
  const pids = parseTasklistCsv(tasks ?? '').flatMap((task) => (isSame(task.name, executable) ? [task.pid] : []));
  return { installed: Boolean(isListed || isRegistered) || pids.length > 0, pids };
}

export async function checkPrograms(
  { esm }: EnvCheckServiceConfig['programs'],
  run = tryWinCommand,
): Promise<EnvCheckResult['programs']> {
  logger.info('Начата проверка программ');
  // The configuration may lack this field, but both the registry path and the comparison with the
  // tasks need it.
  if (!esm.executable) throw new Error('В конфиге нет исполняемого файла ЕСМ');
  const result = { esm: await findProgram(esm.name, esm.executable, run) };
  logger.info('Завершена проверка программ', result);
  return result;
}
