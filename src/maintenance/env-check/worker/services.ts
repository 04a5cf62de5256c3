import { logger } from '#shared/logger/logger.ts';
import type { EnvCheckResult, ServiceStatus, WindowsService } from '../bus.ts';
import type { EnvCheckServiceConfig } from './config.ts';
import { isArgument, tryWinCommand, type WinCommand } from './win-command.ts';

const STATUS =
  /:\s*[1-7]\s+(RUNNING|STOPPED|START_PENDING|STOP_PENDING|CONTINUE_PENDING|PAUSE_PENDING|PAUSED)(?![\p{L}\d_])/iu;

/** The words around the state are in the language of the system. */
export const parseScQueryStatus = (output: string) =>
  STATUS.exec(output)?.[1]?.toUpperCase() as ServiceStatus | undefined;

export function parseScGetKeyName(output: string): string | undefined {
  for (const line of output.split('\n')) {
    const value = line.includes('=') && line.slice(line.indexOf('=') + 1).trim();
    if (value) return value;
  }
  return undefined;
}

/** The service under its key name, or under the name that people see. */
async function findService(name: string, run: WinCommand): Promise<WindowsService> {
  const query = async (key: string) => parseScQueryStatus((await run('sc.exe', 'query', key)) ?? '');
  const missing = { name, exists: false };
  if (!isArgument(name)) return missing;
  const status = await query(name);
  if (status) return { name, exists: true, status };
  const keyName = parseScGetKeyName((await run('sc.exe', 'GetKeyName', name)) ?? '');
  const statusByKey = keyName && (await query(keyName));
  return statusByKey ? { name, exists: true, status: statusByKey } : missing;
}

export async function checkServices(
  services: EnvCheckServiceConfig['services'],
  run = tryWinCommand,
): Promise<EnvCheckResult['services']> {
  logger.info('Начата проверка служб');
  const find = (names: string[]) => Promise.all(names.map((name) => findService(name, run)));
  const [esm, lm, atol] = await Promise.all([services.esm, services.lm, services.atol].map(find));
  const result = { esm: esm!, lm: lm!, atol: atol! };
  logger.info('Завершена проверка служб', result);
  return result;
}
