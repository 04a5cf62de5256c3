import { persistDataBusClient, protectedTextBusClient } from '#bus/page/clients.ts';
import { Settings, updateSettings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { createPinpads } from '../index.ts';

const trusted = () => Settings.get.settingsObject.trustedCertificates ?? [];

export const pinpads = createPinpads({
  send: shellFetch,
  protect: protectedTextBusClient.protect,
  reveal: protectedTextBusClient.reveal,
  files: persistDataBusClient,
  trustCertificate: (fingerprint) => updateSettings('trustedCertificates', [...trusted(), fingerprint]),
});
