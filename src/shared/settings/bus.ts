import type { Channel } from '#bus/contract.ts';
import type { RetailSettings } from './defaults.ts';

export interface SettingsOperations {
  getSettings(): RetailSettings;
  /** Stores one key for this workstation; answers the whole record, which every window also hears as `changed`. */
  updateSettings(key: keyof RetailSettings, value: unknown): RetailSettings;
  changed(settings: RetailSettings): void;
}

export const SETTINGS_BUS_CHANNEL: Channel<SettingsOperations> = 'settingsBus';
