/*
 * Keeps the elements of a list by their place and turns arrow, Home and End presses into focus
 * moves. Rows must register themselves first; focusing a place without an element does nothing.
 */
import { type KeyboardEvent, useCallback, useRef } from 'react';
import { clampRow } from '#shared/page/row-steps.ts';

/** Moves the focus through a list of elements. */
export function useHistoryList(count: number) {
  const elements = useRef(new Map<number, HTMLElement>());

  const focus = useCallback((index: number) => elements.current.get(index)?.focus(), []);

  return {
    register(index: number, element: HTMLElement | null) {
      if (element) elements.current.set(index, element);
      else elements.current.delete(index);
    },
    focus,
    /** Takes the keys of the element in this place. */
    stepFrom: (index: number) => (event: KeyboardEvent) => {
      const places: Record<string, number> = {
        ArrowDown: clampRow(index + 1, count),
        ArrowUp: clampRow(index - 1, count),
        Home: 0,
        End: count - 1,
      };
      const place = places[event.key];
      // Compared with undefined because 0, the first place, is a valid target.
      if (place === undefined) return;
      event.preventDefault();
      focus(place);
    },
  };
}
