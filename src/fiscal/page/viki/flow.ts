/*
 * Leads from a search for printers to a connected one and holds the state that the window draws. A
 * search that finds one printer connects it straight away; otherwise the flow waits for
 * `connectPrinter`. Each attempt has its own abort signal, and an aborted attempt changes no step.
 * After a success the step stays `connecting`, so closing the window is up to `onConnected`.
 */
import { useEffect, useRef, useState } from 'react';
import type { ConnectionRecord, FiscalDevice } from '../../operations.ts';
import type { VikiPrinter } from '../../viki/answers.ts';
import type { SearchAddress } from './form-schema.ts';
import { type LoadKktList, useVikiKktList } from './printer-list.ts';

export type Step = 'search' | 'connecting' | 'connectError';

export interface SearchRequest extends SearchAddress {
  /**
   * Grows with each search, so that the view can tell a repeated search for the same address from
   * the one before.
   */
  id: number;
}

export interface FlowParams {
  /** Must leave everything as it was when the signal gives up. */
  connectAsync: (connection: ConnectionRecord, signal: AbortSignal) => Promise<FiscalDevice>;
  loadKktList: LoadKktList;
  onConnected?: (device: FiscalDevice) => void;
  onStepChange?: (step: Step) => void;
}

export const VIKI_CONNECT_KKT_DEFAULT_ADDRESS = '127.0.0.1';
export const VIKI_CONNECT_KKT_DEFAULT_PORT = 8088;

export type Flow = ReturnType<typeof useVikiPrintModalFlow>;

/** From the search for printers to the connected one. */
export function useVikiPrintModalFlow({ connectAsync, loadKktList, onConnected, onStepChange }: FlowParams) {
  const { printersState, loadPrinters, resetPrinters } = useVikiKktList(loadKktList);
  const [step, setStep] = useState<Step>('search');
  const [searchRequest, setSearchRequest] = useState<SearchRequest>();
  const [formDefaults, setFormDefaults] = useState<SearchAddress>({
    address: VIKI_CONNECT_KKT_DEFAULT_ADDRESS,
    port: String(VIKI_CONNECT_KKT_DEFAULT_PORT),
  });
  const [connectError, setConnectError] = useState<Error | null>(null);
  const attempt = useRef<AbortController>(undefined);
  // The connection last tried, kept whole so that a retry needs neither the form nor the list.
  const wanted = useRef<ConnectionRecord>(undefined);
  // A window that goes away waits for nothing any more.
  useEffect(() => () => attempt.current?.abort(), []);

  function goTo(next: Step) {
    setStep(next);
    onStepChange?.(next);
  }

  async function connect(connection: ConnectionRecord) {
    attempt.current = new AbortController();
    // Held apart from the ref, which a retry points at a new controller while this call may still
    // be waiting.
    const { signal } = attempt.current;
    wanted.current = connection;
    setConnectError(null);
    goTo('connecting');
    try {
      const device = await connectAsync(connection, signal);
      if (!signal.aborted) onConnected?.(device);
    } catch (error) {
      if (signal.aborted) return;
      // An `Error` is passed on as the same object, because `connectionErrorText` recognises one
      // failure by identity.
      setConnectError(error instanceof Error ? error : new Error(String(error)));
      goTo('connectError');
    }
  }

  const choose = ({ address, port }: SearchAddress, { plant_number, model }: VikiPrinter) =>
    connect({
      address,
      port,
      config: { plantNumber: plant_number, deviceName: model.cyrilic },
      requireTaxationTypes: true,
    });

  return {
    step,
    searchRequest,
    formDefaults,
    printersState,
    connectError,
    handleSearch(address: SearchAddress) {
      setSearchRequest({ ...address, id: (searchRequest?.id ?? 0) + 1 });
      // Outlives `searchRequest`, which a cancel clears, so the form still offers the address last
      // searched.
      setFormDefaults(address);
      // The callback uses the `address` of this very search: `searchRequest` in this closure is
      // still that of the earlier render.
      loadPrinters(address, ([first, ...others]) => {
        // One printer is no choice.
        if (first && others.length === 0) void choose(address, first);
      });
    },
    connectPrinter(printer: VikiPrinter) {
      if (searchRequest) void choose(searchRequest, printer);
    },
    handleCancelConnect() {
      attempt.current?.abort();
      // The request goes together with the list: with the request kept, the emptied list would
      // read as a search that found no devices.
      setSearchRequest(undefined);
      resetPrinters();
      goTo('search');
    },
    handleRetryConnect() {
      if (wanted.current) void connect(wanted.current);
    },
  };
}
