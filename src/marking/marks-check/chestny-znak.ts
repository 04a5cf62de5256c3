import { type ApplicationContext, PioTMode, type RemoteSettings } from '#shared/domain/context.ts';
import type { Fetch } from '../check-libraries/exchange.ts';
import type { MarksChecker } from './marks-checker.ts';
import { PIoTSDK } from './piot-sdk.ts';
import { ChestnyZnakLogClient, type OfflineClient } from './remote-log.ts';
import { VRPiotClient } from './vr-client.ts';

export interface ChestnyZnakNeighbours {
  fetch: Fetch;
  offlineClient: OfflineClient;
  getApplicationContext(): ApplicationContext | undefined;
  /** The marking system's host-list service, as the settings name it now. */
  getHostListAddress(): string;
  /** The id under which the ESP service knows this application. */
  getPiotSdkId(): string;
}

/** The page's marks checkers; the sales core knows them as `chestnyZnak`. */
export interface ChestnyZnak {
  piotClient: VRPiotClient;
  /** The checker that the store uses. */
  getPioTClient(): MarksChecker;
  /** Takes the store's settings over. To be called after each change of them, before the page's store learns of it. */
  configurePioTClient(): void;
}

/** Whether the store sells marked goods without the internet, too. */
export const usesLocalModule = ({ isOfflineSaleModeEnabled, offlineSaleMode }: Partial<RemoteSettings>) =>
  Boolean(isOfflineSaleModeEnabled && offlineSaleMode) && offlineSaleMode !== 'ONLINE';

export function createChestnyZnak(neighbours: ChestnyZnakNeighbours): ChestnyZnak {
  const { fetch, offlineClient, getApplicationContext, getHostListAddress, getPiotSdkId } = neighbours;
  // Asked of the context: the page's store learns of new settings later.
  const getSettings = () => getApplicationContext()?.remoteSettings;
  const isEsp = () => getSettings()?.piotSettings?.mode === PioTMode.ESP;
  const isMarkingEnabled = () => Boolean(getSettings()?.isMarkingEnabled);
  const piotClient = new VRPiotClient({
    fetch,
    chestnyZnakLogClient: new ChestnyZnakLogClient(offlineClient),
    getFrNumber: () => getApplicationContext()?.localSettings.fr?.fnNumber,
    getIsClientEnabled: () => isMarkingEnabled() && !isEsp(),
  });
  const piotSdk = new PIoTSDK({
    fetch,
    getSdkId: getPiotSdkId,
    getIsClientEnabled: () => isMarkingEnabled() && isEsp(),
  });
  return {
    piotClient,
    getPioTClient: () => (isEsp() ? piotSdk : piotClient),
    configurePioTClient() {
      const settings = getSettings();
      if (!settings) return;
      const { localModuleSettings, piotSettings, storeInfo } = settings;
      const { kktToken, inn } = storeInfo.organisation;
      piotSdk.configure({ host: piotSettings?.host, inn });
      piotClient.configure({
        hostListAddress: getHostListAddress(),
        token: kktToken,
        inn,
        host: localModuleSettings?.url,
        authorization: usesLocalModule(settings) ? localModuleSettings?.auth : undefined,
      });
    },
  };
}
