import { FiscalApiClient } from '#api/clients/fiscal-api.ts';
import { httpClient } from '#api/page/http-client.ts';
import { printService } from '#screens/sale/printing/print-service.ts';

export { apiConnection } from '#api/client.ts';
export { DravikError } from '#api/errors.ts';
export * from '#api/page/application-module.ts';
export { loadImage } from '#api/page/http-client.ts';
export { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
export { handleResponseSpecialError } from '#maintenance/notifications/page/special-errors.ts';
export { httpClient };

export const fiscalApiClient = new FiscalApiClient(httpClient, printService);
