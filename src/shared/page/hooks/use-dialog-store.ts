import { useCallback, useSyncExternalStore } from 'react';
import type { DialogStore } from '#shared/utils/dialog-store.ts';

/** A part of a dialog's state; the component is drawn again when that part changes. */
export function useSelector<State extends object, Selected>(
  store: DialogStore<State>,
  selector: (state: State) => Selected,
): Selected {
  const subscribe = useCallback((redraw: () => void) => store.$state.updates.watch(redraw), [store]);
  // React asks more than once for one state: a selector that makes a new list must not count as a change each time.
  let last: { state: State; selected: Selected } | undefined;
  return useSyncExternalStore(subscribe, () => {
    if (last?.state !== store.state) last = { state: store.state, selected: selector(store.state) };
    return last.selected;
  });
}
