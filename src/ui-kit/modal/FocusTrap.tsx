import { type ReactNode, useCallback, useState } from 'react';
import FocusLock from 'react-focus-lock';
import { MODAL_GROUP_NAME } from '#shared/page/focus.ts';
import { MODAL_CONTAINER_SELECTOR } from './use-floating-portal-container.ts';

type Props = {
  /** Tells this window's trap from the others; a floating layer of the window carries the same group. */
  id: string;
  /** The first control takes the focus when nothing inside has asked for it. */
  autoFocus?: boolean;
  onActivation?: () => void;
  className?: string;
  children: ReactNode;
};

/** Gives the focus back to where it was, unless whoever closed the window has put it somewhere by then. */
function returnFocus(target: Element, before: Element | null) {
  const giveBack = () => (target as HTMLElement).focus({ preventScroll: true });
  const below = target.closest(MODAL_CONTAINER_SELECTOR);
  // A neighbour of what has gone from the page: that knows better where the next key is meant to go.
  if (!below && !before?.isConnected && !before?.closest(MODAL_CONTAINER_SELECTOR)) return false;
  // At once: the trap of a window below would put it on its first control.
  if (below && !below.contains(document.activeElement)) giveBack();
  queueMicrotask(() => {
    // A window below holds it itself until somebody wants it.
    if (document.activeElement?.matches(`body, ${MODAL_CONTAINER_SELECTOR}`)) giveBack();
  });
  return false;
}

/** Holds the focus inside a window while it is the newest. */
export function FocusTrap({ id, autoFocus = false, onActivation, className, children }: Props) {
  // Asked before a field of the window takes the focus.
  const [before] = useState(() => document.activeElement);
  // With a new one at each drawing the trap would not take the focus back whose control has gone.
  const giveBack = useCallback((target: Element) => returnFocus(target, before), [before]);
  return (
    <FocusLock
      group={`${MODAL_GROUP_NAME}-${id}`}
      autoFocus={autoFocus}
      hasPositiveIndices
      returnFocus={giveBack}
      onActivation={onActivation}
      className={className}
    >
      {children}
    </FocusLock>
  );
}
