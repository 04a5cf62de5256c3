/*
 * Keeps the local and the remote settings in the app store, where selectors read them. Both slices
 * start empty, merge each record that comes into what they hold, and are emptied by `logout`. The
 * two update functions dispatch straight to the app store, so code outside React can call them.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { LocalSettings, RemoteSettings } from '#shared/domain/context.ts';
import { logout } from './logout.ts';
import { appStore, registerSlice } from './store.ts';

export const localSettingsSlice = registerSlice(
  createSlice({
    name: 'localSettings',
    initialState: {} as Partial<LocalSettings>,
    reducers: {
      // Merges the top level only: a key missing from the payload keeps its old value, and a
      // nested object is replaced whole.
      setLocalSettings: (state, { payload }: PayloadAction<Partial<LocalSettings>>) => ({ ...state, ...payload }),
    },
    extraReducers: (builder) => builder.addCase(logout, () => ({})),
    selectors: {
      isConnectedFr: (state) => Boolean(state.fr),
      /** Names the connected terminal's provider. */
      pinpadFilename: (state) => (state.pinpad as { filename?: string } | undefined)?.filename,
    },
  }),
);

export const remoteSettingsSlice = registerSlice(
  createSlice({
    name: 'remoteSettings',
    initialState: {} as Partial<RemoteSettings>,
    reducers: {
      setRemoteSettings: (state, { payload }: PayloadAction<Partial<RemoteSettings>>) => ({ ...state, ...payload }),
    },
    // Answers with a new empty object, as merging an empty one would leave the old keys.
    extraReducers: (builder) => builder.addCase(logout, () => ({})),
    selectors: {
      isReceivedLocalModuleSettings: (state) => Boolean(state.localModuleSettings),
      offlineSaleMode: (state) => state.offlineSaleMode,
      // Undefined until the store's info has come.
      kktToken: (state) => state.storeInfo?.organisation.kktToken,
      storeName: (state) => state.storeInfo?.storeName,
    },
  }),
);

export const updateLocalSettings = (record: LocalSettings) =>
  void appStore.dispatch(localSettingsSlice.actions.setLocalSettings(record));

export const updateRemoteSettings = (record: RemoteSettings) =>
  void appStore.dispatch(remoteSettingsSlice.actions.setRemoteSettings(record));
