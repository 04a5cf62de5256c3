import type { Channel } from '#bus/contract.ts';
import type { RetailSettings } from './defaults.ts';

/** Why the register works with other settings than somebody has written down. */
export type SettingsProblem = {
  /**
   * The file can't be read as a whole, the service's address in it is none, or it holds values that can't be. Or all is well,
   * and somebody has chosen another service than the installation's.
   */
  kind: 'unreadable' | 'no-address' | 'refused' | 'other-service';
  file: string;
  address: string;
  /** The settings that took their defaults. */
  refused: string[];
};

export interface SettingsOperations {
  getSettings(): RetailSettings;
  /** Stores one key for this workstation; answers the whole record, which every window also hears as `changed`. */
  updateSettings(key: keyof RetailSettings, value: unknown): RetailSettings;
  getProblem(): SettingsProblem | null;
  changed(settings: RetailSettings): void;
}

export const SETTINGS_BUS_CHANNEL: Channel<SettingsOperations> = 'settingsBus';
