import { persistDataBusClient, protectedTextBusClient } from '#bus/page/clients.ts';
import { Settings, updateSettings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { sberbankProvider } from '../sberbank/page/driver.ts';
import { createPinpads } from './create-pinpads.ts';

const trusted = () => Settings.get.settingsObject.trustedCertificates ?? [];

export const pinpadProviders = { sberbankProvider };

const edges = {
  send: shellFetch,
  protect: protectedTextBusClient.protect,
  reveal: protectedTextBusClient.reveal,
  files: persistDataBusClient,
  trustCertificate: (fingerprint: string) => updateSettings('trustedCertificates', [...trusted(), fingerprint]),
};
export const pinpads = createPinpads(edges);
