export { uzEposBusClient } from './bus.ts';
export { getUzEposUrl, UzEposApiClient, UzEposHttpClient } from './client.ts';
export { UzEposFiscalApiClient } from './receipt.ts';
