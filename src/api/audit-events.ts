/*
 * Turns receipts and cashiers into audit events and posts them through the client with the offline
 * queue. `EventsHelper` makes the owner and the properties, which the caller then hands to
 * `EventsClient`. Both of its send methods end in `#post`, which adds an id and the moment, and
 * logs and reports a failed post instead of passing it on.
 */
import { format } from 'date-fns';
import { Decimal } from '#shared/domain/decimal.ts';
import { type CashierName, formatCashierName } from '#shared/format/cashier-name.ts';
import { logger } from '#shared/logger/logger.ts';
import type { SystemService } from '#shared/run/system-facts.ts';
import type { ErrorReport } from './analytics.ts';
import type { Meta, MetaHelper } from './meta.ts';
import type { HttpClientWithOfflineMode } from './offline-queue.ts';

export const EVENTS_REQUEST_PATH = 'retailaudit';
/**
 * In date-fns `XXX` writes UTC as "Z", where the `xxx` of the analytics constant of the same name
 * writes "+00:00".
 */
export const DATE_TIME_FORMAT = 'yyyy-MM-dd HH:mm:ssXXX';

/** What the audit needs of a receipt. */
export type AuditedReceipt = {
  /**
   * May be absent, while `ownerOf` needs a cashier, so the caller has to check first.
   */
  readonly cashier?: CashierName & { readonly id: string };
  readonly positions: readonly {
    readonly assortment: { readonly id: string; readonly name: string };
    readonly quantity: Decimal;
    readonly price: Decimal;
  }[];
};

export type EventOwner = { meta: Meta; name: string };

/** Makes the parts of an audit event out of receipts and cashiers. */
export class EventsHelper {
  readonly #metaHelper: MetaHelper;

  constructor(metaHelper: MetaHelper) {
    this.#metaHelper = metaHelper;
  }

  /**
   * Prices and the sum go out in hundredths: 2 pieces at 10.50 give a price of 1050 and a sum of
   * 2100. The arithmetic stays in `Decimal` until the end, and the starting zero makes the sum of
   * an empty receipt 0.
   */
  convertReceiptToEventProperties({ positions }: AuditedReceipt) {
    return {
      positions: positions.map(({ assortment: { id, name }, quantity, price }) => ({
        assortment: { name, meta: this.#metaHelper.writeMeta(id) },
        quantity: quantity.toNumber(),
        price: price.times(100).toNumber(),
      })),
      sum: positions
        .reduce((sum, { quantity, price }) => sum.plus(quantity.times(price).times(100)), new Decimal(0))
        .toNumber(),
    };
  }

  ownerOf(cashier: CashierName & { readonly id: string }): EventOwner {
    return { meta: this.#metaHelper.writeMeta(cashier.id), name: formatCashierName(cashier) };
  }
}

/** Tells the service what cashiers do. An event waits in the offline queue while the service is away. */
export class EventsClient {
  readonly #httpClient: Pick<HttpClientWithOfflineMode, 'post'>;
  readonly #system: SystemService;
  readonly #errorReport: ErrorReport;

  constructor(httpClient: Pick<HttpClientWithOfflineMode, 'post'>, system: SystemService, errorReport: ErrorReport) {
    this.#httpClient = httpClient;
    this.#system = system;
    this.#errorReport = errorReport;
  }

  /** Never fails. */
  send(type: string, properties: Record<string, unknown>, owner: EventOwner): Promise<void> {
    return this.#post(type, owner, { properties: Object.entries(properties).map(([key, value]) => ({ key, value })) });
  }

  /** Never fails. */
  sendWithoutProperties(type: string, owner: EventOwner): Promise<void> {
    // The empty object spreads to nothing, so the body has no `properties` key at all, not an
    // empty list.
    return this.#post(type, owner, {});
  }

  async #post(type: string, owner: EventOwner, properties: object) {
    // Taken before the post, so the moment is that of the call, not of a later delivery.
    const { randomUUID: syncId, now } = this.#system;
    const body = { syncId, type, moment: format(now, DATE_TIME_FORMAT), owner, ...properties };
    try {
      // Without `await` here a rejection would slip past the `catch` and reach the caller.
      await this.#httpClient.post({ path: EVENTS_REQUEST_PATH, body });
    } catch (error) {
      logger.error(`Error on sending report event: ${error}`);
      this.#errorReport.captureException(error);
    }
  }
}
