import { createSelector } from '@reduxjs/toolkit';
import { PioTMode } from '#shared/domain/context.ts';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { type AppState, appStore } from '#shared/page/store/store.ts';
import { usesLocalModule } from '../../marks-check/chestny-znak.ts';
import { type ChZLocalModuleClient, getChZLocalModuleClient } from './client.ts';
import { getConfigFromRemoteSettings } from './settings.ts';

const selectRemoteSettings = remoteSettingsSlice.selectSlice;

/** Holds the password: for callers, never for a screen as a whole. */
export const configFromRemoteSettings = createSelector(
  [(state: AppState) => selectRemoteSettings(state).localModuleSettings, remoteSettingsSlice.selectors.kktToken],
  getConfigFromRemoteSettings,
);

/** Nothing while the store or this workstation works without the local module. */
export function getClient(state: AppState): ChZLocalModuleClient | null {
  const { isMarkingEnabled, piotSettings, ...settings } = selectRemoteSettings(state);
  const isEnabled =
    usesLocalModule(settings) &&
    localSettingsSlice.selectors.isConnectedFr(state) &&
    isMarkingEnabled &&
    piotSettings?.mode !== PioTMode.ESP;
  return isEnabled ? getChZLocalModuleClient() : null;
}

/** Without an argument: of the store as it is now. */
export const isLocalModuleEnabled = (state: AppState = appStore.getState()) => getClient(state) !== null;
