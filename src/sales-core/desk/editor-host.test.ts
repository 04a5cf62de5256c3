/*
 * Runs the editor host against a test shop in two situations where timing matters: a row opened
 * while the receipt is changing mode, and a product chosen while an earlier change is still in the
 * queue. Both tests watch the host's window state and look at the receipt at the moment it
 * changes, since the final state alone wouldn't show a window that opened too early.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { Mark, QuantityWithMark } from '#receipt/counters.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { createEditorHost } from './editor-host.tsx';

// Lookups find nothing, so the tests need no database; vitest lifts these mocks above the imports.
vi.mock('#storage/page/daos.ts', () => ({
  goods: { selectByGtin: async () => [], search: async () => ({ data: [] }), items: async () => [] },
}));
vi.mock('#shared/page/keys-ahead.ts', () => ({ typeIntoNextWindow() {}, writeEarly() {} }));

it('opens a row with its codes though the receipt was still turning into a return', async () => {
  const shop = openShop();
  async function changeMode(isDemand: boolean) {
    const answer = await shop.changeMode(isDemand);
    // The cashier's press comes before the codes are back.
    host.edit(0);
    return answer;
  }
  const journal = { codesOfPiece: async () => [], salesOfCodes: async () => [], takenBack: async () => undefined };
  const store = {
    getState: shop.receipt,
    // Each change gets the shop with the wrapped changeMode, so the press lands inside the turn
    // itself.
    inTurn: (change: (on: typeof shop) => unknown) => change({ ...shop, changeMode }),
  };
  const edges = [shop.host.ac, store, journal, {}] as unknown as Parameters<typeof createEditorHost>;
  const host = createEditorHost(...edges);
  const cigarillos = product({ packs: [pack(20)], partialDisposal: true });
  await shop.addPosition(cigarillos, new QuantityWithMark(decimal(3), [Mark.from('pack')]));
  const shown: unknown[] = [];
  // Records the counter's kind at every window update. Opening before the pack's code is back
  // would put another kind into the list, and a second update would make it longer.
  host.windows.$state.updates.watch(() => shown.push(shop.receipt().positions[0]?.counter.kind));
  await host.turn(false);
  await vi.waitFor(() => expect(shown).toEqual(['QuantityWithMark']), 1000);
});

it('asks how much beer comes back, and not for its keg, when that is scanned while the return is about to begin', async () => {
  const shop = openShop();
  // Runs changes one after another, so whatever the host queues waits for the reset below.
  const next = oneByOne();
  const inTurn = (change: (on: typeof shop) => unknown) => next(() => change(shop));
  const edges = [shop.host.ac, { getState: shop.receipt, inTurn }, {}, {}] as unknown;
  const host = createEditorHost(...(edges as Parameters<typeof createEditorHost>));
  const windowOpened = new Promise((resolve) => {
    host.windows.$state.updates.watch(() => resolve(shop.receipt().isDemand));
  });
  // The receipt before is still being put aside.
  void inTurn(() => pause(20).then(() => shop.reset(false)));
  // Called without waiting for the reset, which is still pausing for 20 ms. The window must see
  // isDemand as false, which shows that it opened after the return had begun.
  host.choose(product({ markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap }));
  expect(await windowOpened).toBe(false);
});
