import type { PrintService } from '#shared/page/print-service.ts';
import type { HttpClient } from '../client.ts';

/** What calls of the service's fiscal API stand on: the client that carries them, and who prints the receipts they answer. */
export class FiscalApiClient {
  readonly httpClient: HttpClient;
  readonly printService: PrintService;

  constructor(httpClient: HttpClient, printService: PrintService) {
    this.httpClient = httpClient;
    this.printService = printService;
  }
}
