import type { Channel } from '#bus/contract.ts';
import type { RetailSettings } from './defaults.ts';

/** Why the register may speak to another service than somebody has written down, or to none. */
export type SettingsProblem = {
  /** The file can't be read as a whole, or the service's address in it is none. */
  kind: 'unreadable' | 'no-address';
  file: string;
  address: string;
};

export interface SettingsOperations {
  getSettings(): RetailSettings;
  /** Stores one key for this workstation; answers the whole record, which every window also hears as `changed`. */
  updateSettings(key: keyof RetailSettings, value: unknown): RetailSettings;
  getProblem(): SettingsProblem | null;
  changed(settings: RetailSettings): void;
}

export const SETTINGS_BUS_CHANNEL: Channel<SettingsOperations> = 'settingsBus';
