/*
 * Ties a window to the shared stack: it reads its z-index there and lets Escape close only the top
 * window. The hook doesn't add the window; ModalStackRegistration does that under the returned id.
 */
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { modalEntries, subscribeModals, topModal } from './stack.ts';

type Options = { open: boolean; onClose?: () => void; closable?: boolean };

export function useModalStack({ open, onClose, closable = true }: Options) {
  const id = useUniqueId();
  const [entries, setEntries] = useState(modalEntries);
  // Holds the newest callbacks, so the key listener isn't replaced on each render.
  const latest = useRef({ onClose, closable });

  useLayoutEffect(() => {
    latest.current = { onClose, closable };
  });

  useLayoutEffect(() => {
    // A child's layout effect may have added an entry before this subscription began.
    setEntries(modalEntries());
    return subscribeModals(setEntries);
  }, []);

  const isTopModal = useCallback(() => topModal()?.id === id, [id]);

  const handleClose = useCallback(() => {
    if (latest.current.closable && isTopModal()) latest.current.onClose?.();
  }, [isTopModal]);

  const handleEscape = useCallback(
    (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || !isTopModal()) return;
      event.preventDefault();
      // The key is used up even when closable is false, so later listeners on window don't get it.
      event.stopImmediatePropagation();
      handleClose();
    },
    [handleClose, isTopModal],
  );

  useLayoutEffect(() => {
    if (!open) return;
    window.addEventListener('keydown', handleEscape);
    return () => window.removeEventListener('keydown', handleEscape);
  }, [open, handleEscape]);

  return {
    id,
    zIndex: open ? entries.find((entry) => entry.id === id)?.zIndex : undefined,
    isTop: open && entries.at(-1)?.id === id,
    isTopModal,
    handleClose,
    handleEscape,
  };
}
