import { type ReactNode, useCallback, useRef } from 'react';
import FocusLock from 'react-focus-lock';
import { MODAL_GROUP_NAME } from '#shared/page/focus.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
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

/** In milliseconds: by then the page has found a place for a focus that was lost. */
const LOST_TIME = 50;

/**
 * Gives the focus back to where it was, unless whoever closed the window has put it somewhere by then. Where its control has
 * gone meanwhile, the page may know better where the next key is meant to go than that control's neighbour, the target.
 */
function returnFocus(target: Element, isNeighbour: boolean) {
  const giveBack = () => (target as HTMLElement).focus({ preventScroll: true });
  const below = target.closest(MODAL_CONTAINER_SELECTOR);
  // At once: the trap of a window below would put it on its first control.
  if (below && !below.contains(document.activeElement)) giveBack();
  const giveBackLost = () => {
    // A window below holds it itself until somebody wants it.
    if (document.activeElement?.matches(`body, ${MODAL_CONTAINER_SELECTOR}`)) giveBack();
  };
  if (isNeighbour) setTimeout(giveBackLost, LOST_TIME);
  else queueMicrotask(giveBackLost);
  return false;
}

/** Holds the focus inside a window while it is the newest. */
export function FocusTrap({ id, autoFocus = false, onActivation, className, children }: Props) {
  const opener = useRef<Element>(null);
  const activated = useLatest(onActivation);
  // The same functions at each drawing: with new ones the lock forgets which control had the focus, and loses it with it.
  const noteOpener = useCallback(() => {
    opener.current = document.activeElement;
    activated.current?.();
  }, [activated]);
  const giveBack = useCallback((target: Element) => returnFocus(target, target !== opener.current), []);
  return (
    <FocusLock
      group={`${MODAL_GROUP_NAME}-${id}`}
      autoFocus={autoFocus}
      hasPositiveIndices
      returnFocus={giveBack}
      onActivation={noteOpener}
      className={className}
    >
      {children}
    </FocusLock>
  );
}
