import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { FEATURE_FLAGS_BUS_CHANNEL } from '../bus.ts';
import { applyFeatureFlagChange, resetRemoteFeatureFlags } from '../state.ts';
import { FLAGS, isFlag } from '../table.ts';

export const featureFlagsBus = createBus(
  FEATURE_FLAGS_BUS_CHANNEL,
  {
    getAll: () => FLAGS,
    getFlagValue(key) {
      if (!isFlag(key)) throw new Error(`Нет такого флага: ${key}`);
      return FLAGS[key].enabled;
    },
    setFlagValue(key, value, source) {
      applyFeatureFlagChange(key, value, source === 'remote' ? 'remote' : 'manual');
    },
    resetRemoteFeatureFlags: () => resetRemoteFeatureFlags(),
  },
  createWindowTransport(),
);
