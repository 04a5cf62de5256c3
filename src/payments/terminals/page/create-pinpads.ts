import { isPinpadConnection, type PinpadDriverProvider, type PinpadRecord } from '../contract.ts';
import type { KaspiProvider } from '../kaspi/provider.ts';
import { createSaleTerminal } from '../sale-terminal.ts';
import { resetCacheRefunds } from '../unitodi/driver.ts';
import { type TerminalEdges, VENDORS } from './vendors.ts';

/** The terminals that this register can work with. */
export function createPinpads(edges: TerminalEdges) {
  /** By the vendor's name in the connection dialog. */
  const providers: Record<string, PinpadDriverProvider> = Object.fromEntries(
    Object.entries(VENDORS).map(([name, vendor]) => [name, vendor.createProvider(edges)]),
  );
  const providerOf = (record: PinpadRecord | undefined) =>
    Object.values(providers).find(({ filename }) => filename === record?.filename);
  /** The driver of the terminal that the workstation's record names; asks nothing of it. */
  const driverOf = (record: PinpadRecord | undefined) => providerOf(record)?.driver(record?.connection);

  return {
    unitodiProvider: providers.unitodi!,
    kaspiProvider: providers.kaspi as KaspiProvider,
    resetCacheRefunds,
    isPinpadConnection,
    providers,
    driverOf,
    /** The terminal is another register's from now on. */
    forget: (record: PinpadRecord | undefined) => providerOf(record)?.forget?.(),
    /** After a power cut the page may have lost what it kept of the terminal. */
    recall(record: PinpadRecord | undefined) {
      if (record?.kept) providerOf(record)?.recall?.(record.kept);
    },
    /** The terminal as a sale knows it; nothing while none is connected. */
    saleTerminalOf(record: PinpadRecord | undefined) {
      const driver = driverOf(record);
      return driver && createSaleTerminal(driver, record!.filename);
    },
    /** Compares the terminal's totals with the bank's; answers the slip, where a terminal does such a thing. */
    reconcile: async (record: PinpadRecord | undefined) => (await driverOf(record)?.resultsRevise?.())?.receiptData,
  };
}
