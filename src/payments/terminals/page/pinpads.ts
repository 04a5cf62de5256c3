import { persistDataBusClient, protectedTextBusClient } from '#shared/page/bus-clients.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { sberbankProvider } from '../sberbank/page/driver.ts';
import { createPinpads } from './create-pinpads.ts';

export const pinpadProviders = { sberbankProvider };

const edges = {
  send: shellFetch,
  protect: protectedTextBusClient.protect,
  reveal: protectedTextBusClient.reveal,
  files: persistDataBusClient,
};
export const pinpads = createPinpads(edges);
