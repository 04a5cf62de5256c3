import type { Channel } from '#bus/contract.ts';
import type { FeatureFlagDefinition, Flag, FlagValue } from './table.ts';

/** The main process's copy of the flags. */
export interface FeatureFlagsOperations {
  getAll(): Record<Flag, FeatureFlagDefinition>;
  /** As the table holds it: "devOnly" stays "devOnly". */
  getFlagValue(key: Flag): FlagValue;
  /** Every source but "remote" counts as "manual". */
  setFlagValue(key: Flag, value: FlagValue, source: string | undefined): void;
  resetRemoteFeatureFlags(): Flag[];
}

export const FEATURE_FLAGS_BUS_CHANNEL: Channel<FeatureFlagsOperations> = 'featureFlagsBus';
