/*
 * Builds a fiscal API client over the page's HTTP client and this folder's print service.
 */
import { FiscalApiClient } from '#api/clients/fiscal-api.ts';
import { httpClient } from '#api/page/http-client.ts';
import { printService } from './print-service.ts';

export const fiscalApiClient = new FiscalApiClient(httpClient, printService);
