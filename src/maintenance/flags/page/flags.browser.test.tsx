/*
 * Checks in a browser that components and functions follow the shared flag table, and that a
 * cancelled remote request leaves it alone. The tests change that one table, so it is restored
 * after each.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FLAG_KEYS, FLAGS } from '../table.ts';
import { createFeatureFlagged, withFeatureFlag } from './feature-flagged.tsx';
import { setFeatureFlag } from './flags.ts';
import { applyRemoteFeatureFlags, RemoteFeatureFlagsService, resetFeatureFlags } from './remote.ts';

const original = structuredClone(FLAGS);
afterEach(() => {
  // A fresh clone each time: otherwise the next test would change the saved original itself.
  for (const key of FLAG_KEYS) FLAGS[key] = structuredClone(original[key]);
});

/**
 * A button when on and a paragraph when off, so the role alone tells which one is drawn.
 */
const Debt = withFeatureFlag(({ sum }: { sum: number }) => <button type="button">В долг {sum}</button>, {
  flag: 'saleDebt',
  fallback: ({ text }: { text: string }) => <p>{text}</p>,
  propsMapper: ({ sum }) => ({ text: `Без долга ${sum}` }),
});

it('follows the flag on an open screen: from afar, by hand, and back', async () => {
  const which = createFeatureFlagged(
    'saleDebt',
    () => 'on',
    () => 'off',
  );
  await render(<Debt sum={5} />);
  await expect.element(page.getByRole('button', { name: 'В долг 5' })).toBeVisible();
  // The text 'false' is no boolean, so `isTranslate` stays untouched and without `meta`; the
  // unknown key is passed over.
  applyRemoteFeatureFlags({ saleDebt: false, isTranslate: 'false', unknown: true });
  await expect.element(page.getByText('Без долга 5')).toBeVisible();
  expect([which(), FLAGS.isTranslate.meta]).toEqual(['off', undefined]);
  // Nobody answers the bus here, and the page's copy doesn't wait for it.
  void resetFeatureFlags().catch(() => {});
  await expect.element(page.getByRole('button')).toBeVisible();
  setFeatureFlag('saleDebt', false);
  // The choice made by hand outranks the remote one, so the fallback stays.
  applyRemoteFeatureFlags({ saleDebt: true });
  await expect.element(page.getByText('Без долга 5')).toBeVisible();
});

it('lets no late answer bring back what has ended', async () => {
  // A promise runs its executor at once, so `tell` is the real resolver before anything calls it.
  let tell = (_: unknown) => {};
  const answer = new Promise((resolve) => {
    tell = resolve;
  });
  const fetch = vi.fn(() => answer);
  const load = async (_: string, request: () => Promise<unknown>) => request();
  const service = new RemoteFeatureFlagsService({ fetch } as never, { load } as never);
  const refreshed = service.refreshRemoteFeatureFlags();
  // The request is cancelled while its answer is still pending, and only then does the answer
  // come.
  service.cancelRemoteFeatureFlagsRequest();
  tell({ saleDebt: { active: false } });
  await refreshed;
  expect(FLAGS.saleDebt.enabled).toBe(true);
  // The same answer, asked for anew, now takes effect: it was the cancelling that held it back,
  // not its contents.
  await service.refreshRemoteFeatureFlags();
  expect(FLAGS.saleDebt.enabled).toBe(false);
});
