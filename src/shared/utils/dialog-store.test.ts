/*
 * Checks that a dialog's store replaces its state instead of altering it, tells its watchers, and
 * stays usable after failed, nested or re-entrant changes.
 */
import { expect, test, vi } from 'vitest';
import { DialogStore } from './dialog-store.ts';

const initial = { step: 1, bank: { name: '' } };

test('changes are new states that share what was left alone', () => {
  const store = new DialogStore(initial);
  const heard = vi.fn();
  store.$state.updates.watch(heard);
  store.updateState((state) => {
    state.step += 1;
  });
  store.setState((state) => ({ ...state, step: state.step * 10 }));
  expect(store.state).toEqual({ step: 20, bank: { name: '' } });
  expect(store.state.bank).toBe(initial.bank);
  store.updateState(() => {});
  // The step went from 1 to 2 and then to 20; the update that changed nothing was not announced.
  expect(heard).toHaveBeenCalledTimes(2);
  store.resetState();
  expect(store.state).toBe(initial);
});

test('a failed or nested change reaches its caller and leaves the store usable', () => {
  const store = new DialogStore(initial);
  expect(() => store.updateState(() => store.resetState())).toThrow('Cannot use nested setState');
  expect(() =>
    store.setState(() => {
      throw new Error('no bank');
    }),
  ).toThrow('no bank');
  store.setState({ ...initial, step: 2 });
  expect(store.state.step).toBe(2);
});

test('two changes made inside one subscriber both count', () => {
  const store = new DialogStore(initial);
  const next = () =>
    store.updateState((state) => {
      state.step += 1;
    });
  const stop = store.$state.updates.watch(() => {
    // Unsubscribing comes first, or the two changes below would call this watcher again without
    // end.
    stop();
    next();
    next();
  });
  next();
  // 1 at the start, one more from the outer change and two from the watcher.
  expect(store.state.step).toBe(4);
});
