import { type RefObject, useLayoutEffect, useRef } from 'react';

/** The value of the last drawing, for handlers: a memoised row stays as it is when its owner makes new functions. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
