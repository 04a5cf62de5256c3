/*
 * Tests the life of one editing session apart from any real plugin or view. A fake plugin holds a
 * price, and its validation as well as the save are promises that the test settles by hand, so
 * each test can stop in the middle of a submission and interfere. Callbacks write to a list whose
 * order is then checked. The cases cover saving, cancelling, objections, failed saves, broken
 * plugins and deletion.
 */
import { expect, test, vi } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { logger } from '#shared/logger/logger.ts';
import { PluginRegistration } from './bound-plugin.ts';
import type { PluginIssue, ReceiptEditorContext, ReceiptEditorPlugin } from './plugin.ts';
import { type ReceiptEditorOptions, ReceiptEditorSession } from './session.ts';

// Some tests make plugins misbehave on purpose, and the resulting log entries are kept out of the
// output.
vi.spyOn(logger, 'error').mockReturnValue();

const product = { id: 'tea', name: 'Чай' };
const ctx = (mode: 'add' | 'edit' = 'edit', operation = 'sale'): ReceiptEditorContext => ({
  mode,
  operation,
  product: {
    ...product,
    isBundle: false,
    marked: false,
    isSerialTrackable: false,
    imprint: {
      name: 'Чай',
      packagingType: PackagingType.Piece,
      marked: false,
      isSerialTrackable: false,
      partialDisposal: false,
      isDiscountProhibited: false,
    },
  },
  position: {
    id: 'row',
    product,
    counter: { quantity: new Decimal(1) },
    price: new Decimal(100),
    discount: ZeroDiscount,
  },
  settings: {
    allowDeleteReceiptPositions: true,
    allowCustomPrice: true,
    isOnlineReceipt: false,
    fastQuantityInput: true,
    controlShippingStock: false,
  },
});

/** A promise that the test settles. */
function deferred<Value>() {
  // The promise runs its executor at once, so both functions are assigned before they are
  // returned.
  let resolve!: (value: Value) => void;
  let reject!: (reason: unknown) => void;
  const promise = new Promise<Value>((...handles) => {
    [resolve, reject] = handles;
  });
  return { promise, resolve, reject };
}

/**
 * A number becomes the price, "throw" fails in the reducer, and "break" stores a state that fails
 * later, when it is contributed.
 */
type Event = number | 'throw' | 'break';

/** Holds a price; its validation waits until it is told to go on. */
class Price implements ReceiptEditorPlugin<{ price: number }, Event> {
  readonly makesSessionAcceptable = true;
  readonly id: string;
  /**
   * One promise for the instance's whole life: once settled, each further validation gets the same
   * answer.
   */
  readonly validation = deferred<readonly PluginIssue[]>();

  constructor(id = 'price') {
    this.id = id;
  }
  matches = () => true;
  createInitialState = () => ({ price: 100 });
  reduce(_: { price: number }, event: Event) {
    if (event === 'throw') throw new Error('reduce');
    return { price: event === 'break' ? Number.NaN : event };
  }
  slots = () => [{ id: this.id, order: 0, View: () => null }];
  needsInput = () => true;
  contribute(_: unknown, { price }: { price: number }) {
    return { price: new Decimal(price) };
  }
  validate = () => this.validation.promise;
}

/**
 * Opens a session with working defaults and returns the handles that steer it. Options are spread
 * last, so one passed as undefined removes the default callback.
 */
function open(options: Partial<ReceiptEditorOptions> = {}) {
  const plugin = new Price();
  const calls: string[] = [];
  const save = deferred<void>();
  const session = new ReceiptEditorSession(
    {
      ctx: ctx(),
      onSubmitted: (position) => {
        calls.push(`submitted ${position.price.toFixed()}`);
        return save.promise;
      },
      onDeleted: () => {
        calls.push('deleted');
        return save.promise;
      },
      onCancelled: () => calls.push('cancelled'),
      onClosed: () => calls.push('closed'),
      ...options,
    },
    [new PluginRegistration(plugin as ReceiptEditorPlugin)],
    { loadImage: async () => null },
  );
  // The slots are read anew for each event, and the plugin is the only one, so its slot is the
  // first.
  const send = (event: Event) => (session.getState().slots[0]!.props.dispatch as (event: Event) => void)(event);
  return { session, plugin, calls, save, send };
}
/**
 * A timer fires after the pending promise callbacks have run, so their effects can be checked.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('what is submitted is saved once, as it was then; nobody can leave while it is saved', async () => {
  const { session, plugin, calls, save, send } = open();
  send(120);
  const first = session.submit();
  // Comes after the submission began but before its checks end; the saved price must still be 120.
  send(999);
  // While one submission runs, a second one and a deletion are both refused at once.
  expect([await session.submit(), await session.delete()]).toEqual([false, false]);
  plugin.validation.resolve([]);
  await settled();
  // The save is under way by now, so cancelling has no effect: the session stays open and
  // submitting.
  session.cancel();
  expect([session.isClosed(), session.getState().submitting]).toEqual([false, true]);
  save.resolve();
  expect(await first).toBe(true);
  expect([await session.submit(), session.getState()]).toMatchObject([false, { closed: true, submitting: false }]);
  await settled();
  expect(calls).toEqual(['submitted 120', 'closed']);
});

test('a cancellation during the checks ends it: nothing is saved', async () => {
  const { session, plugin, calls } = open();
  const submission = session.submit();
  session.cancel();
  // The cancellation is held back until the checks finish, and only then are the callbacks called.
  expect(calls).toEqual([]);
  plugin.validation.resolve([]);
  expect(await submission).toBe(false);
  expect(calls).toEqual(['cancelled', 'closed']);
});

test('an objection keeps it open until the next change; a failed save says why', async () => {
  const { session, plugin, save, send } = open();
  const submission = session.submit({ silent: true });
  plugin.validation.resolve([{ pluginId: 'other', message: 'Дорого' }]);
  expect(await submission).toBe(false);
  const issues = () => session.getState().slots[0]!.props.issues;
  // The objection came in under a foreign id and is shown under the plugin's own. A silent
  // submission that fails also reveals the editor.
  expect([issues(), session.isSilentSubmitRevealed()]).toEqual([[{ pluginId: 'price', message: 'Дорого' }], true]);
  send(90);
  expect(issues()).toEqual([]);

  // The first promise is already settled with the objection, so a second attempt needs a
  // validation of its own.
  plugin.validate = async () => [];
  // A blank message tells the cashier nothing, so a general text is expected in its place.
  save.reject(new Error(' '));
  expect(await session.submit()).toBe(false);
  expect(session.getState()).toMatchObject({ closed: false, submissionError: expect.stringContaining('Не удалось') });
});

test('a save that fails with nobody to see it ends the editing', async () => {
  const { session, plugin, calls, save } = open();
  plugin.validation.resolve([]);
  const submission = session.submit({ silent: true });
  // Unlike the failed save above, which leaves the session open, this one has lost its viewer and
  // must finish as cancelled and closed.
  session.abandon();
  save.reject(new Error('нет места'));
  await submission;
  await settled();
  expect(calls).toEqual(['submitted 100', 'cancelled', 'closed']);
});

test('a broken plugin loses its event and nothing else', async () => {
  const { session, send } = open();
  send(110);
  send('throw');
  // Its contribution can't be made into a price.
  send('break');
  // Both failures are undone: the position still has the last good price, and the next event works
  // as usual.
  expect(session.getPosition().price.toFixed()).toBe('110');
  send(115);
  expect(session.getPosition().price.toFixed()).toBe('115');

  // Two plugins with one id are refused when the session is constructed, and the error names that
  // id.
  const twins = [new Price('same'), new Price('same')].map(
    (plugin) => new PluginRegistration(plugin as ReceiptEditorPlugin),
  );
  expect(
    () => new ReceiptEditorSession({ ctx: ctx(), onSubmitted() {} }, twins, { loadImage: async () => null }),
  ).toThrow('same');
});

test('only a position of a sale or an order can be deleted', async () => {
  // A missing handler is passed on as undefined and so overrides the default one.
  const can = (context: ReceiptEditorContext, onDeleted?: () => void) =>
    open({ ctx: context, onDeleted }).session.canDelete();
  expect([can(ctx(), () => {}), can(ctx('edit', 'order'), () => {})]).toEqual([true, true]);
  // Refused for three separate reasons: no handler, a position still being added, and a return.
  expect([can(ctx()), can(ctx('add'), () => {}), can(ctx('edit', 'return'), () => {})]).toEqual([false, false, false]);
  const { session, calls, save } = open();
  // Settled beforehand, so the deletion below has nothing to wait for.
  save.resolve();
  expect(await session.delete()).toBe(true);
  await settled();
  expect(calls).toEqual(['deleted', 'closed']);
});
