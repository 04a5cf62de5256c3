/*
 * Finds the window around an anchor and the focus group it belongs to, so that a floating layer
 * can be placed there. The lookup runs after the elements are in the page, hence the first render
 * has a null root.
 */
import type { ReferenceType, VirtualElement } from '@floating-ui/react';
import { type RefObject, useLayoutEffect, useState } from 'react';
import { MODAL_FOCUS_LOCK_SELECTOR } from '#shared/page/focus.ts';

export const MODAL_CONTAINER_SELECTOR = '[data-modal-container]';

export type FloatingContainer = { root: HTMLElement | null; focusLockGroup?: string; portalKey: number };

function elementOf(anchor: ReferenceType | null | undefined) {
  if (anchor instanceof Element) return anchor;
  // A virtual anchor is no element; without a contextElement the search ends at the body.
  return (anchor as VirtualElement | null | undefined)?.contextElement;
}

function findContainer(anchor: ReferenceType | null | undefined) {
  const root = elementOf(anchor)?.closest<HTMLElement>(MODAL_CONTAINER_SELECTOR) ?? document.body;
  const focusLockGroup = root.closest<HTMLElement>(MODAL_FOCUS_LOCK_SELECTOR)?.dataset.focusLock;
  return { root, focusLockGroup };
}

/** Where the floating part of a control belongs: in the window that holds its anchor, else in the page's body. */
export function useFloatingPortalContainer(
  referenceRef: RefObject<ReferenceType | null>,
  reference: ReferenceType | null,
  virtualReference?: ReferenceType | null,
) {
  const [container, setContainer] = useState<FloatingContainer>({ root: null, portalKey: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new anchor makes the hook look again
  useLayoutEffect(() => {
    // A null virtual anchor means no place yet; undefined means the ordinary reference is used.
    const found =
      virtualReference === null
        ? { root: null, focusLockGroup: undefined }
        : findContainer(virtualReference ?? referenceRef.current);
    // An unchanged place keeps the old object and causes no new render; a changed one raises
    // portalKey by one.
    setContainer((previous) =>
      previous.root === found.root && previous.focusLockGroup === found.focusLockGroup
        ? previous
        : { ...found, portalKey: previous.portalKey + 1 },
    );
  }, [reference, referenceRef, virtualReference]);
  return container;
}
