import { isPinpadConnection, type PinpadDriver, type PinpadDriverProvider, type PinpadSettings } from './contract.ts';
import { createSaleTerminal } from './sale-terminal.ts';
import { createUnitodiProvider, resetCacheRefunds } from './unitodi/driver.ts';

/** The terminals of this register; `send` carries their requests. */
export function createPinpads(send: typeof fetch) {
  const unitodiProvider = createUnitodiProvider(send);
  const providers: PinpadDriverProvider[] = [unitodiProvider];
  return {
    unitodiProvider,
    resetCacheRefunds,
    isPinpadConnection,
    createSaleTerminal,
    /** The driver of the terminal that the workstation's settings name; asks nothing of it. */
    driverOf(settings: PinpadSettings | undefined): PinpadDriver | undefined {
      const provider = providers.find(({ filename }) => filename === settings?.filename);
      return provider?.driver(settings?.connection);
    },
  };
}
