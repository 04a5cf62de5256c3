import type { KeyboardEvent } from 'react';

/** Enter finishes a window once, wherever the focus stands in it; on a button it presses that. */
export const finishByEnter = (finish: () => void) => (event: KeyboardEvent) => {
  const isTaken = event.defaultPrevented || event.ctrlKey || (event.target as Element).closest('button') !== null;
  if (event.key !== 'Enter' || isTaken) return;
  event.preventDefault();
  event.stopPropagation();
  finish();
};
