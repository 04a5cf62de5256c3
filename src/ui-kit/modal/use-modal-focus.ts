import { type RefObject, useCallback } from 'react';

/** The action that moves the focus to a window's container, unless the content has taken it or is to take it. */
export function useModalFocus(container: RefObject<HTMLElement | null>, autoFocusable?: boolean) {
  return useCallback(() => {
    if (autoFocusable || container.current?.contains(document.activeElement)) return;
    container.current?.focus({ preventScroll: true });
  }, [container, autoFocusable]);
}
