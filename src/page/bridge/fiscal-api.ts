import { FiscalApiClient } from '#api/clients/fiscal-api.ts';
import { httpClient } from '#api/page/http-client.ts';
import { printService } from '#screens/sale/printing/print-service.ts';

// Apart from the rest of the service's clients: the seeded days run those without a browser.
export { handleResponseSpecialError } from '#maintenance/notifications/page/special-errors.ts';
export const fiscalApiClient = new FiscalApiClient(httpClient, printService);
