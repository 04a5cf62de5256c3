import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { logger } from '#shared/logger/logger.ts';
import { COUNTRY, INSTALLATION_ID } from '../installation.ts';
import { UUID } from '../vocabulary.ts';

/** The random name by which reports know this workstation; one that can't be kept is new each time. */
export function readOrCreateInstallationId(userDataDir: string): string {
  const path = join(userDataDir, 'report-installation-id');
  try {
    const id = readFileSync(path, 'utf8').trim();
    if (UUID.test(id)) return id;
  } catch {
    // There is none yet.
  }
  const id = randomUUID();
  try {
    mkdirSync(userDataDir, { recursive: true });
    writeFileSync(path, id);
  } catch (failure) {
    logger.error('Номер установки для отчётов не сохранён', failure);
  }
  return id;
}

/** Hands id and country on to every process that this one starts from now on. */
export function exportReportInstallationEnv(userDataDir: string, readCountry: () => string | undefined) {
  process.env[INSTALLATION_ID] = readOrCreateInstallationId(userDataDir);
  try {
    const country = readCountry();
    if (country) process.env[COUNTRY] = country;
  } catch {
    // A report without its country is still one.
  }
}
