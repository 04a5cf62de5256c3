/*
 * Fetches the printers of a service and keeps the state of the newest search. Every search takes
 * the next number from a counter and may write its outcome while that number is still the latest.
 * A newer search, a reset and unmounting all move the counter on, which is how older answers are
 * shut out without stopping their requests.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { shellFetch } from '#shell/page/fetch.ts';
import type { ConnectionRecord } from '../../operations.ts';
import type { VikiPrinter } from '../../viki/answers.ts';
import { createVikiApi } from '../../viki/client.ts';

export type LoadKktList = (config: ConnectionRecord) => Promise<VikiPrinter[]>;

export interface PrinterListState {
  printers: VikiPrinter[];
  isLoading: boolean;
  error: Error | null;
}

const INITIAL: PrinterListState = { printers: [], isLoading: false, error: null };

export const loadVikiKktList: LoadKktList = async (config) => {
  const api = createVikiApi(config, undefined, shellFetch);
  return (await api.listFRDevices()).data.printers;
};

/** The printers of the latest search: what comes of an earlier one, or after the view has gone, is dropped. */
export function useVikiKktList(loadKktList: LoadKktList) {
  const [state, setState] = useState(INITIAL);
  const latest = useRef(0);
  useEffect(
    () => () => {
      // Also keeps `onLoaded` from running after the view has gone, which could otherwise start
      // connecting a printer with no window to show it.
      latest.current++;
    },
    [],
  );

  const loadPrinters = useCallback(
    ({ address, port }: Pick<ConnectionRecord, 'address' | 'port'>, onLoaded?: (printers: VikiPrinter[]) => void) => {
      const request = ++latest.current;
      const settle = (settled: Partial<PrinterListState>) => {
        // With search 1 still waiting, search 2 sets the counter to 2; the answer to 1 then finds
        // 1 !== 2 and touches neither the state nor `onLoaded`.
        if (request !== latest.current) return false;
        // Built from `INITIAL`, not from the state before, so a new search clears the old printers
        // and the old error at once.
        setState({ ...INITIAL, ...settled });
        return true;
      };
      settle({ isLoading: true });
      // The failure handler is the second argument and not a `catch` after it, so an exception
      // from `onLoaded` is not shown as a failed search.
      loadKktList({ address, port, config: {} }).then(
        (printers) => settle({ printers }) && onLoaded?.(printers),
        (error: unknown) => settle({ error: error instanceof Error ? error : new Error(String(error)) }),
      );
    },
    [loadKktList],
  );
  const resetPrinters = useCallback(() => {
    latest.current++;
    setState(INITIAL);
  }, []);
  return { printersState: state, loadPrinters, resetPrinters };
}
