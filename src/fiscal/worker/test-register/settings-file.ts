import type { FrSettings } from '../../operations.ts';

let settings: FrSettings = {};

/** The settings that the page hands to the providers, kept as a record: no file is opened. */
export const FrSettingsFile = {
  load(record: FrSettings): void {
    settings = record;
  },
  get current(): FrSettings {
    return settings;
  },
};
