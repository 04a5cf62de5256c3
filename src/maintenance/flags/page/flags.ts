import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { FEATURE_FLAGS_BUS_CHANNEL } from '../bus.ts';
import { applyFeatureFlagChange, isEnabled } from '../state.ts';
import type { Flag, FlagSource, FlagValue } from '../table.ts';

export const featureFlagsBusClient = createBusClient(FEATURE_FLAGS_BUS_CHANNEL, createWindowTransport());

export const CHANGE_FLAG_EVENT = 'CHANGE_FLAG';
export type FlagChange = { flag: Flag; enabled: FlagValue };

/** What the page's window hears when a flag changes. */
export const createFlagChangeEvent = (detail: FlagChange) =>
  new CustomEvent<FlagChange>(CHANGE_FLAG_EVENT, { detail, bubbles: true });

/** Changes a flag here and in the main process, unless it was set by hand before and this is a remote value. */
export function setFeatureFlag(flag: Flag, enabled: FlagValue, source: FlagSource = 'manual') {
  if (!applyFeatureFlagChange(flag, enabled, source)) return;
  window.dispatchEvent(createFlagChangeEvent({ flag, enabled }));
  runInBackground(
    featureFlagsBusClient.setFlagValue(flag, enabled, source),
    `Главный процесс не узнал об изменении флага ${flag}`,
  );
}

/** The flag as the main process has it. */
export const isFlagEnabledAsync = async (key: Flag) => isEnabled(await featureFlagsBusClient.getFlagValue(key));
