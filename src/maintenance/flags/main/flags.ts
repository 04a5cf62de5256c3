/*
 * Serves the main process's flag table over the bus. One set of handlers answers both the window
 * transport and the in-process one, so pages and main code read and change the same flags.
 */
import type { Handlers } from '#bus/contract.ts';
import { createBus, createBusClient } from '#bus/core.ts';
import { mainInProcessTransport } from '#bus/main/in-process.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { FEATURE_FLAGS_BUS_CHANNEL, type FeatureFlagsOperations } from '../bus.ts';
import { applyFeatureFlagChange, isEnabled, resetRemoteFeatureFlags } from '../state.ts';
import { FLAGS, type Flag, isFlag } from '../table.ts';

const featureFlagHandlers: Handlers<FeatureFlagsOperations> = {
  getAll: () => FLAGS,
  getFlagValue(key) {
    // The type of a key proves nothing at run time for what comes over a bus, so it is checked
    // before the table is read.
    if (!isFlag(key)) throw new Error(`Нет такого флага: ${key}`);
    return FLAGS[key].enabled;
  },
  setFlagValue(key, value, source) {
    applyFeatureFlagChange(key, value, source === 'remote' ? 'remote' : 'manual');
  },
  resetRemoteFeatureFlags: () => resetRemoteFeatureFlags(),
};

export const featureFlagsBus = createBus(FEATURE_FLAGS_BUS_CHANNEL, featureFlagHandlers, createWindowTransport());

mainInProcessTransport.setHandlers(featureFlagHandlers);

/** The same handlers for code of the main process, without a page. */
export const featureFlagsBusClientMain = createBusClient(FEATURE_FLAGS_BUS_CHANNEL, mainInProcessTransport);

/**
 * The bus answers with the stored value, which may be "devOnly"; isEnabled turns it into yes or
 * no.
 */
export const isFeatureFlagEnabledInMain = async (key: Flag) =>
  isEnabled(await featureFlagsBusClientMain.getFlagValue(key));
