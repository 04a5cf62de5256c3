import type { MouseEvent } from 'react';

/** A press leaves the focus in the field that has it: the next scan goes there, and its Enter presses nothing. */
export const keepFocus = (event: MouseEvent) => event.preventDefault();
