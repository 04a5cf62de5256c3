/*
 * Joins arrow keys and typed letters into one navigation: both move the same activeIndex. The
 * caller fills itemElements and itemTexts in the same order, or a typed letter would activate the
 * wrong entry.
 */
import { useFloating, useInteractions, useListNavigation, useTypeahead } from '@floating-ui/react';
import { useRef, useState } from 'react';

/** Arrow keys and first letters in an open menu. */
export function useMenuList({ isOpen }: { isOpen: boolean }) {
  // Null while no entry is active.
  const [activeIndex, setActiveIndex] = useState<number | null>(null);
  const itemElements = useRef<(HTMLElement | null)[]>([]);
  const itemTexts = useRef<(string | null)[]>([]);
  const { refs, context } = useFloating({ open: isOpen });
  const { getFloatingProps, getItemProps } = useInteractions([
    useListNavigation(context, {
      listRef: itemElements,
      activeIndex,
      onNavigate: setActiveIndex,
      loop: true,
      focusItemOnOpen: true,
    }),
    useTypeahead(context, { listRef: itemTexts, activeIndex, onMatch: setActiveIndex }),
  ]);
  return { refs, itemElements, itemTexts, activeIndex, getFloatingProps, getItemProps };
}
