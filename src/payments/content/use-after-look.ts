import { useRef } from 'react';

/** A second press of Enter that was meant for what stood here before does nothing. */
export const SHORTEST_LOOK = 600;

/** Lets a press through once the cashier can have seen what it does. */
export function useAfterLook(action: () => void) {
  const shownAt = useRef(performance.now());
  return ({ timeStamp }: { timeStamp: number }) => {
    if (timeStamp - shownAt.current > SHORTEST_LOOK) action();
  };
}
