/*
 * Builds the page's one set of terminals when the module loads, joining them to its fetch, text
 * protection and files.
 */
import { persistDataBusClient, protectedTextBusClient } from '#shared/page/bus-clients.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { sberbankProvider } from '../sberbank/page/driver.ts';
import { createPinpads } from './create-pinpads.ts';

export const pinpadProviders = { sberbankProvider };

/** An earlier version has kept the certificates of its terminals among the settings. */
const earlierCertificate = () =>
  (Settings.get.settingsObject as { trustedCertificates?: string[] }).trustedCertificates?.at(-1);

/**
 * A certificate given with the request wins. The settings are read at each send, so those applied
 * after loading count too.
 */
const edges = {
  send: ((input, init) =>
    shellFetch(input, { ...init, certificate: init?.certificate ?? earlierCertificate() })) satisfies typeof shellFetch,
  protect: protectedTextBusClient.protect,
  reveal: protectedTextBusClient.reveal,
  files: persistDataBusClient,
};
export const pinpads = createPinpads(edges);
