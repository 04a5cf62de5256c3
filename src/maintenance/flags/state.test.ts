/*
 * Runs flag changes against the real table and checks what remains of them. The tests share one
 * mutable table, so a hook puts it back after each. Values are written first, then read through a
 * reset, the bus client, an observer or the log.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { addLogOutput } from '#shared/logger/logger.ts';
import { featureFlagsBusClientMain, isFeatureFlagEnabledInMain } from './main/flags.ts';
import {
  batchFeatureFlagsChanges,
  applyFeatureFlagChange as change,
  getFeatureFlagsState,
  isFeatureFlagEnabled,
  observeFeatureFlagsState,
  resetRemoteFeatureFlags,
} from './state.ts';
import { FLAG_KEYS, FLAGS } from './table.ts';

/**
 * Copied at load, before a test has changed anything.
 */
const original = structuredClone(FLAGS);
afterEach(() => {
  // Copied again each time: changes write into the definition itself, so handing out the saved one
  // would spoil it for later tests.
  for (const key of FLAG_KEYS) FLAGS[key] = structuredClone(original[key]);
});

// beerKz starts as true. In the third row the remote step stores original true, and the manual
// step keeps that but takes over the source, so the reset passes it by. In the fourth, the value
// is back at true yet still counts as remote, so the reset lists it.
it.each([
  { steps: [['manual', true]], enabled: true, meta: { source: 'manual', original: true }, reset: [] },
  {
    steps: [
      ['manual', false],
      ['remote', true],
    ],
    enabled: false,
    meta: { source: 'manual', original: true },
    reset: [],
  },
  {
    steps: [
      ['remote', false],
      ['manual', false],
    ],
    enabled: false,
    meta: { source: 'manual', original: true },
    reset: [],
  },
  {
    steps: [
      ['remote', false],
      ['remote', true],
    ],
    enabled: true,
    meta: undefined,
    reset: ['beerKz'],
  },
  { steps: [['remote', false]], enabled: true, meta: undefined, reset: ['beerKz'] },
] as const)('after $steps and a reset: $enabled', ({ steps, enabled, meta, reset }) => {
  for (const [source, value] of steps) change('beerKz', value, source);
  expect(resetRemoteFeatureFlags()).toEqual(reset);
  expect(FLAGS.beerKz).toMatchObject({ enabled });
  expect(FLAGS.beerKz.meta).toEqual(meta);
});

it('knows its own flags only', () => {
  // Every plain object inherits this name; only a check of own keys turns it down.
  expect(change('constructor', true)).toBe(false);
  expect(isFeatureFlagEnabled('allowUnitodyPartialReturn')).toBe(true);
});

it('answers the main process like a page', async () => {
  // The raw value crosses the bus; resolving it against the build is a separate step.
  expect(await featureFlagsBusClientMain.getFlagValue('allowUnitodyPartialReturn')).toBe('devOnly');
  expect(await isFeatureFlagEnabledInMain('allowUnitodyPartialReturn')).toBe(true);
  await featureFlagsBusClientMain.setFlagValue('beerKz', false, undefined);
  expect(await isFeatureFlagEnabledInMain('beerKz')).toBe(false);
});

it('tells its observers once a step of work, and only of a new state', async () => {
  const onChange = vi.fn();
  const stop = observeFeatureFlagsState(onChange);
  expect(onChange).toHaveBeenCalledExactlyOnceWith(getFeatureFlagsState());
  change('beerKz', false);
  change('saleDebt', false);
  // Back to its first value before the check runs, so beerKz alone makes the state new.
  change('saleDebt', true);
  // Lets the queued microtask with the check run.
  await Promise.resolve();
  expect(onChange).toHaveBeenCalledTimes(2);
  expect(onChange).toHaveBeenLastCalledWith({ ...getFeatureFlagsState(), beerKz: false, saleDebt: true });
  change('saleDebt', true);
  await Promise.resolve();
  change('saleDebt', false);
  // Stopped while a check is still queued; that check must stay silent.
  stop();
  await Promise.resolve();
  expect(onChange).toHaveBeenCalledTimes(2);
});

it('reports a batch once, also when it fails', () => {
  const reports: unknown[] = [];
  const stop = addLogOutput(({ message, sources }) => reports.push([message, sources]));
  const batch = () =>
    batchFeatureFlagsChanges(() => {
      change('beerKz', false, 'remote');
      change('saleDebt', false, 'remote');
      throw new Error('broken');
    }, 'загружено');
  // The error still reaches the caller, after the one report.
  expect(batch).toThrow('broken');
  stop();
  expect(reports).toEqual([
    ['featureFlags: загружено', expect.objectContaining({ beerKz: 'remote', saleDebt: 'remote', isTranslate: 'code' })],
  ]);
});
