/*
 * Plays two accounts at one terminal over a `localStorage` kept in a map, so each step builds on
 * what the steps before have stored.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { areTotalsShared, keepLastSlip, lastSlipOfOthers, noteTerminalUser } from './terminal-users.ts';
import { createTillDevices } from './till-devices.ts';

it('tells both accounts that the terminal’s totals hold payments of the other one, and only then; and whose slip it shows', async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const compare = (paying: readonly string[], comparing: readonly string[]) => {
    for (const account of paying) noteTerminalUser(account);
    return comparing.map((account) => areTotalsShared(account));
  };
  expect(compare(['a'], ['a'])).toEqual([false]);
  expect(compare(['b'], ['b'])).toEqual([false]);
  // Only `a` has paid since the last comparison. So `b` finds a foreign payment and moves `a` to
  // `split`; `a` then reads true from there, which also clears its entry.
  expect(compare(['a'], ['b', 'a'])).toEqual([true, true]);
  expect(compare(['a'], ['a'])).toEqual([false]);
  noteTerminalUser('a');
  // Another one ends its shift without a terminal.
  const devices = createTillDevices({ loadLocalSettings: () => ({}) } as never, {} as never, () => false);
  expect(await devices.reconcile()).toMatchObject({ isShared: false });
  // Had `reconcile` emptied the list for another account, `a` would now stand in `split` and get
  // true.
  expect(areTotalsShared('a')).toBe(false);

  const last = { id: 'paid', at: 0, slip: 'ОПЛАТА' };
  keepLastSlip(last, 'a');
  expect([lastSlipOfOthers('a'), lastSlipOfOthers('b')]).toMatchObject([undefined, last]);
});
