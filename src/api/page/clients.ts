/*
 * Builds the page's shared clients of the service once, when the module loads. Beer kegs and audit
 * events go through the offline queue, which stores a request before sending it, while clients
 * such as those for counterparties or legal data use the plain HTTP client. In a UI test the QR,
 * SMS, analytics and events clients are replaced by mocks. The audit functions at the end gather
 * the facts of an event and hand them to the events client without making the caller wait.
 */
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { getSavedOnlineFiscalization } from '#shared/page/check-rules.ts';
import { errorReportService } from '#shared/page/error-report.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { areRequestsMocked, testEnv } from '#shared/run/test-env.ts';
import { getOpenAccount } from '#storage/page/account.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { AnalyticsClient } from '../analytics.ts';
import { type AuditedReceipt, EventsClient, EventsHelper } from '../audit-events.ts';
import { HttpClient } from '../client.ts';
import { BeerKegsClient } from '../clients/beer-kegs.ts';
import { ConfigurationClient } from '../clients/configuration.ts';
import { CounterpartyClient } from '../clients/counterparty.ts';
import { LegalDataClient } from '../clients/legal-data.ts';
import { AnalyticsClientMock, EventsClientMock, QrClientMock, SmsClientMock } from '../clients/mocks.ts';
import { QrClient } from '../clients/qr.ts';
import { SmsClient } from '../clients/sms.ts';
import { createCustomFetch } from '../custom-fetch.ts';
import { MetaHelper } from '../meta.ts';
import { HttpClientWithOfflineMode } from '../offline-queue.ts';
import { OfflineRequestDao } from '../offline-requests.ts';
import { OnlineStatusService } from '../online-status.ts';
import { syncBusClient as mainSyncBusClient } from '../sync/page/client.ts';
import { createPageSync } from '../sync/page/page-sync.ts';
import { httpClient } from './http-client.ts';

/**
 * One instance serves the whole page, because the guard against parallel retries and the sets of
 * requests under way or set aside live in its memory. A second one over the same table could send
 * a row that the first is still sending.
 */
export const httpClientWithOfflineMode = new HttpClientWithOfflineMode(
  httpClient,
  new OfflineRequestDao(dbBusClient),
  getOpenAccount,
);
/** The main process loads the store's data faster, but no mock of this page would see its requests. */
export const syncBusClient = areRequestsMocked
  ? createPageSync({ http: httpClient, db: dbBusClient })
  : mainSyncBusClient;
export const customFetch = createCustomFetch(httpClient);
/**
 * The limit is a function, so each check reads the current setting; it is kept in seconds and
 * wanted in milliseconds, so 5 becomes 5000.
 */
export const onlineStatusService = new OnlineStatusService(
  new HttpClient(Settings.get),
  () => Settings.get.settingsObject.cloudPingTimeoutMaxInSec * 1000,
);

export const metaHelper = new MetaHelper(Settings.get);
export const beerKegsClient = new BeerKegsClient(Settings.get, httpClientWithOfflineMode);
export const configurationClient = new ConfigurationClient(httpClient, getSavedOnlineFiscalization);
export const counterpartyClient = new CounterpartyClient(httpClient);
export const legalDataClient = new LegalDataClient(httpClient);

export const eventsHelper = new EventsHelper(metaHelper);

/**
 * Picking the public keys drops a class's private members, so a mock needs to match only what
 * callers can use.
 */
type Operations<Client> = Pick<Client, keyof Client>;
const { IS_UI_TEST } = testEnv;

// In automated runs clients with fixed answers take the place of these.
export const qrClientMock = new QrClientMock();
export const qrClient: Operations<QrClient> = IS_UI_TEST ? qrClientMock : new QrClient(httpClient);
export const smsClient: Operations<SmsClient> = IS_UI_TEST ? new SmsClientMock() : new SmsClient(httpClient);
export const analyticsClient: Pick<AnalyticsClient, 'send' | 'post'> = IS_UI_TEST
  ? new AnalyticsClientMock()
  : new AnalyticsClient(httpClient, systemService, errorReportService);
export const eventsClient: Operations<EventsClient> = IS_UI_TEST
  ? new EventsClientMock()
  : new EventsClient(httpClientWithOfflineMode, systemService, errorReportService);

/** Tells the service what a cashier did with a receipt; nobody waits for it. */
export function auditCashierActions(receipt: AuditedReceipt, eventType: string) {
  // The receipt is converted inside the callback, so an error there lands in the catch of
  // sendAudit and not in the screen.
  sendAudit(eventType, () => ({
    cashier: receipt.cashier,
    properties: eventsHelper.convertReceiptToEventProperties(receipt),
  }));
}

/** The same without a receipt, in the name of the main or first cashier. */
export function auditCashierActionsWithoutProperties(eventType: string) {
  sendAudit(eventType, () => ({
    cashier: applicationContextService.getApplicationContext()?.cashierManager.mainOrFirstCashier(),
  }));
}

type Audit = { cashier?: AuditedReceipt['cashier']; properties?: Record<string, unknown> };

/** Screens call this without care: whatever is missing is written down here. */
function sendAudit(eventType: string, gather: () => Audit) {
  try {
    const { cashier, properties } = gather();
    // Thrown only to reach the catch below, which logs it: without a cashier the event has no
    // owner and isn't sent.
    if (!cashier) throw new Error('Кассир не выбран');
    const owner = eventsHelper.ownerOf(cashier);
    // An empty properties object still goes by the first branch; only a missing one takes the
    // second.
    const sent = properties
      ? eventsClient.send(eventType, properties, owner)
      : eventsClient.sendWithoutProperties(eventType, owner);
    // The promise isn't awaited, so its rejection would pass by the catch below; it is handed over
    // together with its own message.
    runInBackground(sent, 'Событие аудита не отправлено');
  } catch (failure) {
    logger.error(`Событие аудита ${eventType} не отправлено`, failure);
  }
}
