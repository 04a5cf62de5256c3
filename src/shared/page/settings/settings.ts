import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { logger } from '#shared/logger/logger.ts';
import { settingsBusClient } from '#shared/page/bus-clients.ts';
import { SettingsAccessor } from '#shared/settings/accessor.ts';
import { DEFAULT_RETAIL_SETTINGS, type RetailSettings } from '#shared/settings/defaults.ts';
import { appStore, registerSlice } from '../store/store.ts';

export const createRetailSettings = (overrides?: Partial<RetailSettings>): RetailSettings => ({
  ...DEFAULT_RETAIL_SETTINGS,
  ...overrides,
});

const slice = createSlice({
  name: 'retailSettings',
  initialState: createRetailSettings(),
  reducers: { setSettings: (_, { payload }: PayloadAction<RetailSettings>) => payload },
  selectors: { selectRetailSettings: (state) => state, selectCountry: (state) => state.country },
});
export const retailSettingsReducer = slice.reducer;

const retailSettings = registerSlice(slice);
export const { selectRetailSettings, selectCountry } = retailSettings.selectors;
export const { setSettings: setRetailSettings } = retailSettings.actions;

export const getSettingsState = () => selectRetailSettings(appStore.getState());

/** The page's settings. They answer from the defaults until `initializeSettings` has settled. */
export class Settings extends SettingsAccessor {
  static readonly get = new Settings();

  readSettings() {
    return getSettingsState();
  }
}

/** One setting as text; nothing for null. */
export function getSetting(key: keyof RetailSettings): string | undefined {
  const value = getSettingsState()[key];
  return value === null || value === undefined ? undefined : String(value);
}

/** The record as the main process told it last, and what this page has changed and no answer has confirmed yet. */
let announced = createRetailSettings();
const pending = new Set<Partial<RetailSettings>>();

const show = () => appStore.dispatch(setRetailSettings(Object.assign({}, announced, ...pending)));

export function applySettings(record: RetailSettings | null | undefined) {
  if (!record) return;
  announced = record;
  show();
}

let loading: Promise<void> | undefined;
let listening = false;

/** Settles when the settings of the main process are here; from then on every change of theirs comes by itself. */
export function initializeSettings(): Promise<void> {
  loading ??= load().catch((error: unknown) => {
    loading = undefined;
    logger.error(`Failed to initialize retail settings: ${error}`);
    throw error;
  });
  return loading;
}

async function load() {
  if (!listening) settingsBusClient.changed.on(applySettings);
  listening = true;
  applySettings(await settingsBusClient.getSettings());
}

/** Changes one setting, here at once; a failure takes this change back and nothing else. */
export async function updateSettings<Key extends keyof RetailSettings>(key: Key, value: RetailSettings[Key]) {
  const change = { [key]: value };
  pending.add(change);
  show();
  try {
    announced = await settingsBusClient.updateSettings(key, value);
    return announced;
  } catch (error) {
    logger.error(`Failed to update retail setting ${key}: ${error}`);
    throw error;
  } finally {
    pending.delete(change);
    show();
  }
}
