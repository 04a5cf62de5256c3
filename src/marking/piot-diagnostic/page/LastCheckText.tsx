/*
 * Tells how long ago the last check was and redraws itself once a minute, since the wording ages
 * without any change of props.
 */
import { isValid, parseISO } from 'date-fns';
import { useEffect, useReducer } from 'react';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { formatTimeSince } from '#shared/utils/dates.ts';
import { Text } from '#ui-kit/index.ts';

const UPDATE_INTERVAL_MS = 60_000;

function textOf(lastCheckedAt: string | undefined): string {
  // Only a time that is present but unreadable is an error; a missing one goes on to the "never"
  // text.
  if (lastCheckedAt && !isValid(parseISO(lastCheckedAt))) return PIoTDiagnosticTxt('result-view.last-check.error');
  const time = formatTimeSince(lastCheckedAt);
  return time
    ? PIoTDiagnosticTxt('result-view.last-check', { time })
    : PIoTDiagnosticTxt('result-view.last-check.never');
}

/** How long ago; moves on by itself. */
export function LastCheckText({ lastCheckedAt }: { lastCheckedAt?: string }) {
  // The count itself is never read: changing it just makes React call `textOf` again with the
  // current clock.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // Without a time there is nothing to age, so no timer is started.
    if (!lastCheckedAt) return;
    const timer = setInterval(redraw, UPDATE_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [lastCheckedAt]);
  return (
    <Text variant="caption-s" role="status" dataTestId="piot-last-check">
      {textOf(lastCheckedAt)}
    </Text>
  );
}
