/*
 * Supplies the names that the checks look for, from the network or else from the copy saved last.
 * A fetched configuration is checked for its shape, written to the user data folder and returned;
 * if any of this fails, the saved copy is read and checked in the same way. Failures on either
 * path are logged, and the caller gets undefined when both come to nothing.
 */
import type { mkdir, readFile, writeFile } from 'node:fs/promises';
import * as realFileSystem from 'node:fs/promises';
import { join } from 'node:path';
import { type LoggerWrapper, logger } from '#shared/logger/logger.ts';
import { DEFAULT_RETAIL_SETTINGS } from '#shared/settings/defaults.ts';
import { limitedFetch } from '#shell/limited-fetch.ts';
import type { EnvCheckResult } from '../bus.ts';

/** The names to look for on the workstation. */
export interface EnvCheckServiceConfig {
  /**
   * The keys are taken from the result's type, so a service added there has to be given names here
   * as well.
   */
  services: Record<keyof NonNullable<EnvCheckResult['services']>, string[]>;
  programs: { esm: { name: string; executable?: string } };
  drivers: Record<keyof NonNullable<EnvCheckResult['drivers']>, string>;
}

/**
 * Both the production name at the address and the name of the saved copy.
 */
const FILE_NAME = 'envcheck-service-config.json';
const REQUEST_TIMEOUT = 5000;

const isText = (value: unknown) => typeof value === 'string';
/**
 * An empty list passes: it means that there is nothing to look for.
 */
const isTextList = (value: unknown) => Array.isArray(value) && value.every(isText);

/** Fails for a record that the checks couldn't work with. */
function readConfig(json: string): EnvCheckServiceConfig {
  const config = JSON.parse(json);
  // JSON may be a bare null, which can't be taken apart; the empty object lets it fail the check
  // below instead.
  const { services, programs, drivers } = config ?? {};
  // The order matters: executable is read without a question mark, which works only because the
  // name in the same record was found to be a text before.
  const isWhole =
    [services?.esm, services?.lm, services?.atol].every(isTextList) &&
    [drivers?.poscenter, drivers?.atol10, drivers?.shtrikh, programs?.esm?.name].every(isText) &&
    ['undefined', 'string'].includes(typeof programs.esm.executable);
  if (!isWhole) throw new Error('В конфиге сервиса окружений не хватает полей');
  return config;
}

export interface EnvCheckServiceConfigProvider {
  getConfig(isProd: boolean): Promise<EnvCheckServiceConfig | undefined>;
}

type FileSystem = { mkdir: typeof mkdir; readFile: typeof readFile; writeFile: typeof writeFile };

/** Fetches the configuration, and keeps the last good one for the days without a network. */
export class FileCacheEnvCheckServiceConfigProvider implements EnvCheckServiceConfigProvider {
  /**
   * A function, asked anew on each call of getConfig.
   */
  readonly #getUserdataPath: () => string;
  readonly #logger: Pick<LoggerWrapper, 'info' | 'error'>;
  readonly #fileSystem: FileSystem;
  readonly #address: string;

  constructor(
    getUserdataPath: () => string,
    log: Pick<LoggerWrapper, 'info' | 'error'>,
    fileSystem: FileSystem,
    address: string,
  ) {
    this.#getUserdataPath = getUserdataPath;
    this.#logger = log;
    this.#fileSystem = fileSystem;
    this.#address = address;
  }

  /**
   * The flag chooses only the name to fetch. Both kinds are saved to the same file, so the
   * fallback returns whichever was saved last.
   */
  async getConfig(isProd: boolean): Promise<EnvCheckServiceConfig | undefined> {
    const folder = this.#getUserdataPath();
    const file = join(folder, FILE_NAME);
    try {
      const config = await this.#fetch(`${this.#address}/${isProd ? FILE_NAME : 'envcheck-service-config-qa.json'}`);
      // The folder may not exist yet, and writeFile wouldn't create it.
      await this.#fileSystem.mkdir(folder, { recursive: true });
      await this.#fileSystem.writeFile(file, JSON.stringify(config, null, 2));
      this.#logger.info('Получен конфиг сервиса окружений', config);
      return config;
    } catch (error) {
      this.#logger.error(`Не удалось получить конфиг сервиса окружений: ${error}`);
    }
    // Reached only after a failure above. The saved copy is checked again, so one that is damaged
    // or lacks fields gives undefined.
    try {
      const config = readConfig(await this.#fileSystem.readFile(file, 'utf8'));
      this.#logger.info('Возвращен сохраненный конфиг сервиса окружений', config);
      return config;
    } catch (error) {
      this.#logger.error(`Сохраненный конфиг сервиса окружений не найден: ${error}`);
      return undefined;
    }
  }

  /**
   * Throws for a bad status as well as for a record of the wrong shape, which keeps getConfig from
   * writing either over the good copy.
   */
  async #fetch(url: string): Promise<EnvCheckServiceConfig> {
    this.#logger.info('Запрашиваем конфиг сервиса окружений', url);
    const response = await limitedFetch(url, { signal: AbortSignal.timeout(REQUEST_TIMEOUT) });
    if (!response.ok) throw new Error(`HTTP ${response.status}: ${response.statusText || 'unknown error'}`);
    return readConfig(await response.text());
  }
}

/** `address`: the folder that the configuration lies in. */
export const createFileCacheEnvCheckServiceConfigProvider = (
  getUserdataPath: () => string,
  address = DEFAULT_RETAIL_SETTINGS.envCheckConfigUrl,
) => new FileCacheEnvCheckServiceConfigProvider(getUserdataPath, logger, realFileSystem, address);
