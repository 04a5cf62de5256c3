/*
 * Cancels the browser's action for the listed keys, then runs the caller's own handler regardless.
 */
import type { KeyboardEvent, KeyboardEventHandler } from 'react';

export const refuseKeys =
  (keys: readonly string[], onKeyDown?: KeyboardEventHandler<HTMLInputElement>) =>
  (event: KeyboardEvent<HTMLInputElement>) => {
    if (keys.includes(event.key)) event.preventDefault();
    onKeyDown?.(event);
  };
