/*
 * Loads the printer names on mount, keeps the chosen printer and paper, and hands them to `onSave`
 * when asked. Failures of loading and of saving share one `error`, already put into words for the
 * cashier.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { PaperSize } from '#shared/domain/context.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';

export type PrinterSettingsOptions = {
  initialPrinter: string;
  initialPaper: PaperSize;
  loadPrinters: () => Promise<readonly string[]>;
  onSave: (printer: string, paper: PaperSize) => unknown;
};

/** The choice of a printer and its paper, before it is saved. */
export function usePrinterSettings({ initialPrinter, initialPaper, loadPrinters, onSave }: PrinterSettingsOptions) {
  const [printer, setPrinter] = useState(initialPrinter);
  const [paper, setPaper] = useState(initialPaper);
  const [names, setNames] = useState<readonly string[]>();
  const [error, setError] = useState('');
  const [saving, setSaving] = useState(false);
  // State is seen only after the next render, so a second call before it would pass; the ref stops
  // it at once.
  const isSaving = useRef(false);
  const lastLoad = useRef<symbol>(undefined);
  // Keeps `retry` stable: a caller's new function on each render does not start a new load.
  const load = useRef(loadPrinters);
  load.current = loadPrinters;

  const retry = useCallback(() => {
    const own = Symbol();
    lastLoad.current = own;
    // If `retry` runs while an earlier load waits, the earlier symbol no longer matches and its
    // late answer is dropped. Unmounting clears the symbol for the same end.
    const ifLast =
      <Value>(take: (value: Value) => void) =>
      (value: Value) => {
        if (lastLoad.current === own) take(value);
      };
    setError('');
    load.current().then(
      ifLast(setNames),
      ifLast((failure) => setError(wordsForCashier(failure))),
    );
  }, []);

  useEffect(() => {
    retry();
    return () => {
      lastLoad.current = undefined;
    };
  }, [retry]);

  async function save() {
    // `names` is undefined until loaded, and a remembered printer may be gone from it: 'A' with
    // names ['B'] is not saved.
    if (isSaving.current || !printer || !names?.includes(printer)) return;
    isSaving.current = true;
    setSaving(true);
    try {
      await onSave(printer, paper);
    } catch (failure) {
      setError(wordsForCashier(failure));
    } finally {
      isSaving.current = false;
      setSaving(false);
    }
  }

  return {
    printer,
    paper,
    names,
    error,
    saving,
    save,
    retry,
    changePrinter: (value?: string) => setPrinter(value ?? ''),
    changePaper: (value?: PaperSize) => value && setPaper(value),
  };
}
