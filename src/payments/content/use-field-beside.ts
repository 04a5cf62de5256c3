import { useCallback, useEffect, useRef } from 'react';
import { isForWindow } from '#shared/page/focus.ts';

export const PANEL_ID = 'payment';

/** Answers the field beside the payment that the cashier has gone to, like the search, as long as he is there. */
export type FindFieldBeside = () => HTMLInputElement | undefined;

export function useFieldBeside(): FindFieldBeside {
  const chosen = useRef<Element>(undefined);
  useEffect(() => {
    const note = (event: Event) => {
      // A window that closes may lead there as well, and nobody has meant that.
      if (isForWindow(event)) return;
      // Once the focus is where this press leads.
      setTimeout(() => {
        const { activeElement } = document;
        chosen.current = activeElement?.matches(`:read-write:not(#${PANEL_ID} *)`) ? activeElement : undefined;
      });
    };
    document.addEventListener('keydown', note);
    document.addEventListener('click', note);
    return () => {
      document.removeEventListener('keydown', note);
      document.removeEventListener('click', note);
    };
  }, []);
  return useCallback(
    () => (chosen.current === document.activeElement ? (chosen.current as HTMLInputElement) : undefined),
    [],
  );
}
