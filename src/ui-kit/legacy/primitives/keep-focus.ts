import type { MouseEvent } from 'react';

/** A press on a row or a tile leaves the focus in the search field: the next scan goes there, and its Enter presses nothing. */
export const keepFocus = (event: MouseEvent) => event.preventDefault();
