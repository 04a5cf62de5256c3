/*
 * Reads the workstation's settings from two files, lays them over the defaults and writes changes
 * back to the user's file alone. The constructor does all the reading and notes what was broken or
 * refused; `findProblem` later turns these notes and the state of the folder into one problem for
 * the page. `overrides` is what the user's file holds, `currentSettings` the merged result, and a
 * change has to reach both. The bus works on the one shared instance and tells all windows of each
 * change.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createBus } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { getArgvValue } from '#shared/run/arguments.ts';
import { getAppPath, getUserdataPath, registry } from '#shared/run/registry.ts';
import { SettingsAccessor } from '#shared/settings/accessor.ts';
import { SETTINGS_BUS_CHANNEL, type SettingsProblem } from '#shared/settings/bus.ts';
import { DEFAULT_RETAIL_SETTINGS, type RetailSettings } from '#shared/settings/defaults.ts';
import { checkSetting, usableSettings } from '#shared/settings/readers.ts';
import { isHost } from '#shared/utils/addresses.ts';
import { moveFileSync, whenFreeSync, writeWhole } from '#shell/node/files.ts';

const FILE_NAME = 'web-retail-settings.json';
const BROKEN_FILE = /^web-retail-settings\.broken-\d+\.json$/;

/** Editors of Windows begin a file with a mark, and some write two bytes for each character. */
function readText(path: string): string {
  // A file that is held for a moment is no broken one.
  const bytes = whenFreeSync(() => readFileSync(path));
  // Other beginnings, the UTF-8 mark EF BB among them, aren't in the table and fall to the
  // decoder's default, UTF-8. The decoder also drops the mark, which `JSON.parse` would reject.
  const mark = bytes.toString('hex', 0, 2);
  return new TextDecoder({ fffe: 'utf-16le', feff: 'utf-16be' }[mark]).decode(bytes);
}

/**
 * Undefined stands for a missing file as well as an unreadable one; callers tell them apart with
 * `existsSync`.
 */
function readFile(path: string): Partial<RetailSettings> | undefined {
  try {
    const record: unknown = JSON.parse(readText(path));
    if (typeof record === 'object' && record && !Array.isArray(record)) return record;
    throw new Error(`Not a record of settings: ${path}`);
  } catch (error) {
    logger.error(`Не удалось прочитать файл настроек: ${error}`);
    return undefined;
  }
}

/** The workstation's settings: the defaults, over them the installation's file, over that what was changed here. */
export class Settings extends SettingsAccessor {
  static #instance: Settings | undefined;

  /**
   * Made at first use, which also fixes both paths: the registry must know its folders by then.
   */
  static get get() {
    Settings.#instance ??= new Settings();
    return Settings.#instance;
  }

  /** A start can name another file in place of the installation's. */
  readonly appSettingsPath =
    getArgvValue(registry.argv, '--settings') ?? join(registry.installationPath ?? getAppPath(), FILE_NAME);
  readonly settingsPath = join(getUserdataPath(), FILE_NAME);
  overrides: Partial<RetailSettings> = {};
  currentSettings: RetailSettings;
  readonly #isInstallationBroken: boolean;
  /**
   * The host as the installation's file gives it, before values are checked; undefined if there is
   * none.
   */
  readonly #installedHost: string | undefined;
  /** The settings whose value in a file can't be, by the file. */
  readonly #refused = new Map<string, string[]>();

  constructor() {
    super();
    if (existsSync(this.settingsPath)) this.overrides = readFile(this.settingsPath) ?? this.#setAside();
    const installed = readFile(this.appSettingsPath);
    this.#installedHost = installed?.apiHostname;
    this.#isInstallationBroken = !installed && existsSync(this.appSettingsPath);
    // Later layers win: with 60 in the installation's file and 30 in the user's, 30 stays. The
    // installation is also checked first, so its refusals come first in `#refused`.
    this.currentSettings = {
      ...DEFAULT_RETAIL_SETTINGS,
      ...this.#usable(this.appSettingsPath, installed),
      ...this.#usable(this.settingsPath, this.overrides),
    };
  }

  #usable(path: string, file: Partial<RetailSettings> = {}) {
    return usableSettings(file, (key, reason) => {
      logger.error(`Настройка не годится и взята обычная: ${reason}`);
      this.#refused.set(path, [...(this.#refused.get(path) ?? []), key]);
    });
  }

  /** To be told for as long as nobody has written the settings anew. */
  findProblem(): SettingsProblem | null {
    const address = this.apiHostname;
    const problem = (kind: SettingsProblem['kind'], file: string, refused: string[] = []) => ({
      kind,
      file,
      address,
      refused,
    });
    // The order of the checks decides which problem is told when there are several: unreadable
    // files, then the address, then refused values, then a differing service.
    if (this.#isInstallationBroken) return problem('unreadable', this.appSettingsPath);
    // The first saved change creates the settings file again, and from then on the broken copy is
    // no longer reported.
    if (!existsSync(this.settingsPath) && existsSync(getUserdataPath())) {
      const kept = readdirSync(getUserdataPath()).filter((name) => BROKEN_FILE.test(name));
      // The names differ only in their time in milliseconds, so the last by name is the newest.
      if (kept.length > 0) return problem('unreadable', join(getUserdataPath(), kept.sort().at(-1)!));
    }
    if (!isHost(address)) {
      return problem('no-address', 'apiHostname' in this.overrides ? this.settingsPath : this.appSettingsPath);
    }
    for (const [file, refused] of this.#refused) return problem('refused', file, refused);
    if (this.#installedHost && address !== this.#installedHost) return problem('other-service', this.settingsPath);
    return null;
  }

  /** Keeps a broken file beside the new one: it may hold what nobody remembers. */
  #setAside() {
    // The new name has to match `BROKEN_FILE`, or `findProblem` won't see the copy.
    const kept = this.settingsPath.replace(/json$/, `broken-${Date.now()}.json`);
    try {
      moveFileSync(this.settingsPath, kept);
      logger.error(`Файл настроек повреждён и сохранён как ${kept}`);
    } catch (error) {
      // A failed move is only logged: the start goes on without the user's changes.
      logger.error('Не удалось сохранить повреждённый файл настроек', error);
    }
    return {};
  }

  readSettings() {
    return this.currentSettings;
  }

  updateSettings(key: keyof RetailSettings, value: unknown): RetailSettings {
    // Checking and writing come before either field changes, so if one of them throws, memory
    // still agrees with the last state that was saved.
    checkSetting(key, value);
    const overrides = { ...this.overrides, [key]: value };
    mkdirSync(dirname(this.settingsPath), { recursive: true });
    writeWhole(this.settingsPath, JSON.stringify(overrides));
    this.overrides = overrides;
    this.currentSettings = { ...this.currentSettings, [key]: value };
    return this.settingsObject;
  }
}

export const settingsBus = createBus(
  SETTINGS_BUS_CHANNEL,
  {
    getSettings: () => Settings.get.settingsObject,
    updateSettings(key, value) {
      const settings = Settings.get.updateSettings(key, value);
      // Reached only after the file is written; a refused change is announced to nobody.
      emitToAllWindows('changed', SETTINGS_BUS_CHANNEL, settings);
      return settings;
    },
    getProblem: () => Settings.get.findProblem(),
    changed() {},
  },
  createWindowTransport(),
);
