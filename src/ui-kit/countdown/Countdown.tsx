/*
 * Each second is a timer of its own: setting the state reruns the effect, which arms the next one
 * until zero.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';

const FIVE_SECONDS_TIMEOUT = 5000;

type Props = { timeoutCount?: number; onExpired?: () => void };

/** Counts whole seconds down, then goes and reports its end. */
export function Countdown({ timeoutCount = FIVE_SECONDS_TIMEOUT, onExpired }: Props) {
  // Rounds up, so 1500 starts at 2. An infinite or NaN timeout starts at 0: nothing is drawn and
  // onExpired isn't called. A later change of timeoutCount has no effect.
  const [left, setLeft] = useState(() => (Number.isFinite(timeoutCount) ? Math.ceil(timeoutCount / 1000) : 0));
  const latest = useRef(onExpired);
  useLayoutEffect(() => {
    // Through the ref a new callback is picked up without restarting the running second.
    latest.current = onExpired;
  });

  useEffect(() => {
    if (left <= 0) return;
    const timer = setTimeout(() => {
      setLeft(left - 1);
      if (left === 1) latest.current?.();
    }, 1000);
    return () => clearTimeout(timer);
  }, [left]);

  if (left <= 0) return null;
  return (
    <span role="timer" aria-label={sharedUiTxt('countdown.timer-aria-label')}>
      {left}
    </span>
  );
}
