import { type ApplicationContext, PioTMode } from '#shared/domain/context.ts';
import type { Fetch } from '../check-libraries/exchange.ts';
import type { MarksChecker } from './marks-checker.ts';
import type { OfflineClient } from './remote-log.ts';
import { VRPiotClient } from './vr-client.ts';

export interface ChestnyZnakNeighbours {
  fetch: Fetch;
  offlineClient: OfflineClient;
  getApplicationContext(): ApplicationContext | undefined;
  /** The marking system's host-list service, as the settings name it now. */
  getHostListAddress(): string;
}

/** The page's marks checkers; the sales core knows them as `chestnyZnak`. */
export interface ChestnyZnak {
  piotClient: VRPiotClient;
  /** The checker that the store uses. */
  getPioTClient(): MarksChecker;
  /** Takes the store's settings over. To be called after each change of them, before the page's store learns of it. */
  configurePioTClient(): void;
}

export function createChestnyZnak(neighbours: ChestnyZnakNeighbours): ChestnyZnak {
  const { fetch, offlineClient, getApplicationContext, getHostListAddress } = neighbours;
  const piotClient = new VRPiotClient({
    fetch,
    offlineClient,
    getFrNumber: () => getApplicationContext()?.localSettings.fr?.fnNumber,
    // Asked of the context: the page's store learns of new settings later.
    getIsClientEnabled: () => {
      const settings = getApplicationContext()?.remoteSettings;
      return Boolean(settings?.isMarkingEnabled) && settings?.piotSettings?.mode !== PioTMode.ESP;
    },
  });
  return {
    piotClient,
    getPioTClient: () => piotClient,
    configurePioTClient() {
      const settings = getApplicationContext()?.remoteSettings;
      if (!settings) return;
      const { isOfflineSaleModeEnabled, offlineSaleMode, localModuleSettings, storeInfo } = settings;
      const usesLocalModule = isOfflineSaleModeEnabled && offlineSaleMode && offlineSaleMode !== 'ONLINE';
      piotClient.configure({
        hostListAddress: getHostListAddress(),
        token: storeInfo.organisation.kktToken,
        inn: storeInfo.organisation.inn,
        host: localModuleSettings?.url,
        authorization: usesLocalModule ? localModuleSettings?.auth : undefined,
      });
    },
  };
}
