import { useLayoutEffect } from 'react';
import { useLatest } from './use-latest.ts';

/** Hands every key press of the page to the latest handler while the view is shown; with `capture`, before any control sees it. */
export function useDocumentKeyDown(handler: (event: KeyboardEvent) => void, capture = false) {
  const latest = useLatest(handler);
  // At once: a quick hand may press the next key before the view is drawn.
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => latest.current(event);
    document.addEventListener('keydown', listener, capture);
    return () => document.removeEventListener('keydown', listener, capture);
  }, [capture, latest]);
}
