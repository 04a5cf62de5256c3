import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { explain } from '../../tell-cashier.ts';
import type { EditorHost } from '../editor-host.tsx';

/** One attempt at a time; a failure stays in the window, in the cashier's words. */
export function useSubmit() {
  const [state, setState] = useState<{ submitting: boolean; error?: string }>({ submitting: false });
  const running = useRef<Promise<void>>(undefined);

  async function attempt(work: () => Promise<void>) {
    setState({ submitting: true });
    const failure = await work().then(() => undefined, explain);
    running.current = undefined;
    setState({ submitting: false, error: failure });
  }
  const submit = (work: () => Promise<void>) => {
    running.current ??= attempt(work);
    return running.current;
  };
  const forgetError = useCallback(() => setState(({ submitting }) => ({ submitting })), []);
  return { ...state, submit, forgetError };
}

/** The next product saves what stands in the window. */
export function useNext(host: EditorHost, save: () => Promise<unknown>) {
  const latest = useLatest(save);
  useEffect(() => host.onNext(() => latest.current()), [host, latest]);
}
