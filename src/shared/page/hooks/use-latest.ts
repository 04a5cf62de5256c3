import { type RefObject, useLayoutEffect, useRef } from 'react';

/** The value of the last drawing, for what runs later: a listener, a timer, the handlers of a memoised row. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
