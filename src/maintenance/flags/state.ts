import { logger } from '#shared/logger/logger.ts';
import { build } from '#shared/run/build.ts';
import { processKind } from '#shared/utils/process-kind.ts';
import { FLAG_KEYS, FLAGS, type Flag, type FlagSource, type FlagValue, isFlag } from './table.ts';

export function isEnabled(value: FlagValue | null | undefined): boolean {
  if (value === 'devOnly') return build.IS_DEV;
  if (value === 'stageOrDev') return build.IS_DEV || build.IS_STAGE;
  return Boolean(value);
}

export const isFeatureFlagEnabled = (key: Flag): boolean => isEnabled(FLAGS[key].enabled);

export type FeatureFlagsState = Record<Flag, boolean>;

const everyFlag = <T>(read: (key: Flag) => T) =>
  Object.fromEntries(FLAG_KEYS.map((key) => [key, read(key)])) as Record<Flag, T>;

export const getFeatureFlagsState = (): FeatureFlagsState => everyFlag(isFeatureFlagEnabled);

const listeners = new Set<() => void>();
let openBatches = 0;

/** Writes the state to the log and wakes the observers; inside a batch, its end does. */
export function reportFeatureFlagsState(reason: string) {
  if (openBatches > 0) return;
  logger.log({
    level: 'info',
    message: `featureFlags: ${reason}`,
    flags: getFeatureFlagsState(),
    sources: everyFlag((key) => FLAGS[key].meta?.source ?? 'code'),
  });
  for (const listener of [...listeners]) listener();
}

/** Many changes with one report. */
export function batchFeatureFlagsChanges(apply: () => void, reason: string) {
  openBatches += 1;
  try {
    apply();
  } finally {
    openBatches -= 1;
    reportFeatureFlagsState(reason);
  }
}

/** Changes a flag in this process; answers whether it was. What was set by hand wins over every remote value. */
export function applyFeatureFlagChange(key: string, enabled: FlagValue, source: FlagSource = 'manual'): boolean {
  if (!isFlag(key)) return false;
  const flag = FLAGS[key];
  if (source === 'remote' && flag.meta?.source === 'manual') return false;
  flag.meta = { source, original: flag.meta?.original ?? flag.enabled };
  flag.enabled = enabled;
  reportFeatureFlagsState(`применено изменение ${key} (${source}) - ${enabled} в потоке ${processKind()}`);
  return true;
}

/** Takes every remote value back; answers the flags that had one. */
export function resetRemoteFeatureFlags(): Flag[] {
  const reset = FLAG_KEYS.filter((key) => FLAGS[key].meta?.source === 'remote');
  for (const key of reset) {
    const flag = FLAGS[key];
    flag.enabled = flag.meta!.original;
    delete flag.meta;
  }
  reportFeatureFlagsState('сброс удалённых значений при выходе');
  return reset;
}

/** Tells the state now, and after each step of work that changed it; answers how to end that. */
export function observeFeatureFlagsState(onChange: (state: FeatureFlagsState) => void): () => void {
  let told = getFeatureFlagsState();
  let isActive = true;
  let isChecking = false;

  function check() {
    isChecking = false;
    const state = getFeatureFlagsState();
    if (!isActive || FLAG_KEYS.every((key) => state[key] === told[key])) return;
    told = state;
    onChange(state);
  }
  function wake() {
    if (isChecking) return;
    isChecking = true;
    queueMicrotask(check);
  }

  listeners.add(wake);
  reportFeatureFlagsState('начальное состояние');
  onChange(told);
  return () => {
    isActive = false;
    listeners.delete(wake);
  };
}
