import type { ReactNode } from 'react';

/** What a slot shows: nothing for null, the default control when absent or false, otherwise the given node. */
export const slotNode = (given: ReactNode, standard: ReactNode) =>
  given === undefined || typeof given === 'boolean' ? standard : given;
