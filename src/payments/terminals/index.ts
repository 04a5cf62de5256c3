import { isMissing, isPinpadConnection, type PinpadDriverProvider, type PinpadSettings } from './contract.ts';
import { KaspiProvider, type KaspiProviderEdges } from './kaspi/provider.ts';
import { createSaleTerminal } from './sale-terminal.ts';
import { createUnitodiProvider, resetCacheRefunds } from './unitodi/driver.ts';

/** The terminals of this register: those on the shop's network, and what else stands at this workstation. */
export function createPinpads(edges: KaspiProviderEdges, others: readonly PinpadDriverProvider[] = []) {
  const unitodiProvider = createUnitodiProvider(edges.send);
  const kaspiProvider = new KaspiProvider(edges);
  const providers: PinpadDriverProvider[] = [unitodiProvider, kaspiProvider, ...others];
  /** The driver of the terminal that the workstation's settings name; asks nothing of it. */
  const driverOf = (settings: PinpadSettings | undefined) =>
    providers.find(({ filename }) => filename === settings?.filename)?.driver(settings?.connection);

  return {
    unitodiProvider,
    kaspiProvider,
    resetCacheRefunds,
    isPinpadConnection,
    driverOf,
    /** The terminal as a sale knows it; nothing while none is connected. */
    saleTerminalOf(settings: PinpadSettings | undefined) {
      const driver = driverOf(settings);
      return driver && createSaleTerminal(driver, settings!.filename);
    },
    /** Compares the terminal's totals with the bank's; answers the slip, where a terminal does such a thing. */
    async reconcile(settings: PinpadSettings | undefined): Promise<string | undefined> {
      const revised = await driverOf(settings)
        ?.resultsRevise?.()
        .catch((failure) => (isMissing(failure) ? undefined : Promise.reject(failure)));
      return revised?.receiptData;
    },
  };
}
