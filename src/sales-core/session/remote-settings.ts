import { storeSettings } from '#api/answers.ts';
import type { ConfigurationInfo } from '#api/clients/configuration.ts';
import { ServicePath, type ServiceStoreSettings } from '#api/contract.ts';
import { configurationClient, legalDataClient } from '#api/page/clients.ts';
import { httpClient } from '#api/page/http-client.ts';
import type { RemoteSettings } from '#shared/domain/context.ts';
import { printsReceipts } from '#shared/domain/country.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings, updateSettings } from '#shared/page/settings/settings.ts';

/** The service's record of a store as the register's screens and managers read it. */
function toRemoteSettings(
  store: ServiceStoreSettings,
  { onlineFiscalization }: Pick<ConfigurationInfo, 'onlineFiscalization'>,
): RemoteSettings {
  const { name, organization, markingEnabled, defaultTaxSystem, priceType, isOnlineDiscount } = store;
  return {
    cloud: store.cloud,
    // Nothing prints in a cloud from here: each till prints by itself, and checks what it prints.
    master: true,
    onlineFiscalization,
    deviceSettings: {
      // Where none can be connected, the shop has another one for its receipts.
      frRequired: store.frRequired && printsReceipts(Settings.get.rules),
      defaultTaxSystem,
      autoPrintFiscal: store.autoPrintFiscal,
      autoPrintNonFiscal: store.autoPrintNonFiscal,
    },
    storeInfo: { storeName: name, organisation: organization },
    mainCashierId: store.cashierId,
    isMarkingEnabled: markingEnabled,
    offlineSaleMode: store.offlineSaleMode,
    isOfflineSaleModeEnabled: store.isOfflineSaleModeEnabled,
    piotSettings: store.piotSettings,
    localModuleSettings: store.localModuleSettings,
    sendMarksForCheck: store.sendMarksForCheck,
    sendMarksToChestnyZnakOnCloud: store.sendMarksToChestnyZnakOnCloud,
    chestnyZnakTrackingRules: store.chestnyZnakTrackingRules,
    emcInfo: store.emcInfo,
    isAdvancePaymentEnabled: store.isAdvancePaymentEnabled,
    moneySettings: {
      priceType,
      isOnlineDiscount,
      tobaccoMrcControlType: store.tobaccoMrcControlType,
      discountSettings: { maxPercent: store.maxDiscountPercent },
    },
    stockSettings: {
      controlShippingStock: store.controlShippingStock,
      allowSalesFromReserve: store.allowSalesFromReserve,
    },
    uiControl: store.uiControl,
  };
}

/** Kept for a start without the service: the rules of the shop's country hang on it. */
export function keepRegion(told: string | undefined) {
  const region = told?.toLowerCase();
  if (!region || region === Settings.get.settingsObject.region) return;
  runInBackground(updateSettings('region', region), 'Регион магазина не запомнен');
  marksService.updateCountryInstance(Settings.get.shopCountry);
}

/** Asks the service how the store wants to sell. */
export async function loadRemoteSettings(signal: AbortSignal): Promise<RemoteSettings> {
  async function findCountry() {
    const configuration = await configurationClient.getConfigurationInfo();
    keepRegion(configuration.contentRegion);
    const legalInfo = Settings.get.rules.hasFiscalModule ? await legalDataClient.getLegalInfo() : undefined;
    return { configuration, legalInfo };
  }
  const [store, { configuration, legalInfo }] = await Promise.all([
    httpClient.fetch({ method: 'GET', path: ServicePath.storeSettings }, { signal, read: storeSettings }),
    findCountry(),
  ]);
  return { ...toRemoteSettings(store, configuration), legalInfo };
}
