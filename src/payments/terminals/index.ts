import { isMissing, isPinpadConnection, type PinpadDriverProvider, type PinpadRecord } from './contract.ts';
import { KaspiProvider, type KaspiProviderEdges } from './kaspi/provider.ts';
import { createSaleTerminal } from './sale-terminal.ts';
import { createUnitodiProvider, resetCacheRefunds } from './unitodi/driver.ts';

/** The terminals of this register: those on the shop's network, and what else stands at this workstation. */
export function createPinpads(edges: KaspiProviderEdges, others: Record<string, PinpadDriverProvider> = {}) {
  const unitodiProvider = createUnitodiProvider(edges.send);
  const kaspiProvider = new KaspiProvider(edges);
  /** By the vendor's name in the connection dialog. */
  const providers: Record<string, PinpadDriverProvider> = { unitodi: unitodiProvider, kaspi: kaspiProvider, ...others };
  /** The driver of the terminal that the workstation's record names; asks nothing of it. */
  const driverOf = (record: PinpadRecord | undefined) =>
    Object.values(providers)
      .find(({ filename }) => filename === record?.filename)
      ?.driver(record?.connection);

  return {
    unitodiProvider,
    kaspiProvider,
    resetCacheRefunds,
    isPinpadConnection,
    providers,
    driverOf,
    /** The terminal as a sale knows it; nothing while none is connected. */
    saleTerminalOf(record: PinpadRecord | undefined) {
      const driver = driverOf(record);
      return driver && createSaleTerminal(driver, record!.filename);
    },
    /** Compares the terminal's totals with the bank's; answers the slip, where a terminal does such a thing. */
    async reconcile(record: PinpadRecord | undefined): Promise<string | undefined> {
      const revised = await driverOf(record)
        ?.resultsRevise?.()
        .catch((failure) => (isMissing(failure) ? undefined : Promise.reject(failure)));
      return revised?.receiptData;
    },
  };
}
