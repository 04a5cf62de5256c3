import { useLayoutEffect, useRef } from 'react';
import { addModal, MODAL_BASE_Z_INDEX, removeModal } from './stack.ts';

type Props = { id: string; baseZIndex?: number };

/** Keeps a window on the stack while it is shown. Stands before the window's content, so that a dialog inside lies above it. */
export function ModalStackRegistration({ id, baseZIndex = MODAL_BASE_Z_INDEX }: Props) {
  const base = useRef(baseZIndex).current;
  useLayoutEffect(() => {
    addModal(id, base);
    return () => removeModal(id);
  }, [id, base]);
  return null;
}
