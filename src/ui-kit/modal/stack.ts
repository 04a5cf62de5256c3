export type ModalEntry = { readonly id: string; readonly zIndex: number; readonly openedAt: number };
type Listener = (entries: readonly ModalEntry[]) => void;

export const MODAL_BASE_Z_INDEX = 9999;
export const DIALOG_BASE_Z_INDEX = 10009;
/** For a window that has to stay under the older windows, which stand at 999. */
export const BELOW_LEGACY_MODAL_BASE_Z_INDEX = 998;

let entries: readonly ModalEntry[] = [];
const listeners = new Set<Listener>();

function replace(next: readonly ModalEntry[]) {
  entries = next;
  for (const listener of [...listeners]) listener(next);
}

/** The open windows of the page, oldest first; the last one is on top. */
export const modalEntries = () => entries;

export const topModal = () => entries.at(-1);

export function addModal(id: string, baseZIndex: number) {
  const top = topModal();
  replace([...entries, { id, zIndex: top ? top.zIndex + 1 : baseZIndex, openedAt: Date.now() }]);
}

export function removeModal(id: string) {
  replace(entries.filter((entry) => entry.id !== id));
}

export function subscribeModals(listener: Listener) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
