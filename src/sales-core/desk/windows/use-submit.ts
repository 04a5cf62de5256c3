import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { refusedFieldAround } from '#shared/page/refused-entry.ts';
import { askCashier } from '../../ask-cashier.ts';
import { explain } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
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

/** Closes the window. Packs that were scanned into it may be the next ones to pay for: whoever leaves them there is asked. */
export function useLeave(save: () => Promise<unknown>, onClose: () => void) {
  const latest = useLatest(save);
  const [closed] = useState(() => new AbortController());
  // A product that was scanned right before the question may have saved the window by then.
  useEffect(() => () => closed.abort(), [closed]);
  /** `packOf`: the barcode of a pack of so many pieces was scanned, and the codes of fewer. */
  return async (name: string, scanned: number, packOf?: number) => {
    if (scanned === 0) return onClose();
    const isAdded = await askCashier(
      {
        title: salePageTxt('leave.title'),
        text: salePageTxt(packOf ? 'leave.short' : 'leave.text', { name, count: scanned, quantity: packOf }),
        yes: salePageTxt('leave.yes'),
        no: salePageTxt('leave.no'),
        // Whoever sells the whole pack would be paid for a part of it.
        usual: packOf ? undefined : 'yes',
      },
      closed.signal,
    );
    if (isAdded === false) return onClose();
    // Another number than the typed one would go into the receipt.
    if (isAdded && !refusedFieldAround()) await latest.current();
  };
}
