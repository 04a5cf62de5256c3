import { useEffect, useState } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { useLatest } from './use-latest.ts';

/** What is answered for this key, nothing until then; what fails is written to the log with this text. */
export function useAnswer<Answer>(
  key: string | undefined,
  ask: (key: string) => Promise<Answer>,
  failure: string,
): Answer | undefined {
  const [known, setKnown] = useState<{ key: string; answer: Answer }>();
  const latest = useLatest(ask);
  useEffect(() => {
    if (key === undefined) return;
    let isCurrent = true;
    const asking = latest.current(key).then((answer) => {
      if (isCurrent) setKnown({ key, answer });
    });
    runInBackground(asking, failure);
    return () => {
      isCurrent = false;
    };
  }, [key, latest, failure]);
  return known?.key === key ? known?.answer : undefined;
}
