import { customerOrder } from '#api/answers.ts';
import { type ServiceCustomerOrder, ServicePath } from '#api/contract.ts';
import { hasNumber } from '#screens/documents/orders/index.ts';
import type { CounterpartyRecord } from '#shared/domain/counterparty.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { logger } from '#shared/logger/logger.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { beginningsQuery } from '#storage/search-text.ts';
import { MOST_ORDERS, ordersAtService } from '../../desk/service-orders.ts';

export type FoundOrder = ServiceCustomerOrder & {
  /** As this workstation knows him. */
  readonly buyer?: CounterpartyRecord;
};

export type FoundOrders = { orders: FoundOrder[]; isOffline: boolean };

/** More than anybody looks through; the search finds the others. */
const SHOWN = 100;
/** The cashier waits no longer for a silent service. */
const PATIENCE = 5000;

/** Orders that are being sold, or whose sale is still on its way to the service. */
const BEING_SOLD = `
  SELECT obj ->> '$.customerOrderId' AS id FROM documents
    WHERE +type = '${ServicePath.sale}' AND instr(obj, '"customerOrderId":') > 0
  UNION SELECT obj ->> '$.body.document.customerOrderId' FROM operation WHERE state = 'open' AND kind = 'sale'`;

const KEPT = `
  SELECT obj FROM customer_order
  WHERE instr(name, ?) > 0 OR obj ->> '$.counterpartyId' IN (
    SELECT substr(counterparty.id, 3, 36) FROM counterparty_fts_idx
    JOIN counterparty ON counterparty.rowid = counterparty_fts_idx.rowid WHERE counterparty_fts_idx MATCH ?)
  ORDER BY moment DESC LIMIT ${MOST_ORDERS}`;

async function askService(search: string, signal: AbortSignal): Promise<ServiceCustomerOrder[]> {
  const limits = { signal: AbortSignal.any([signal, AbortSignal.timeout(PATIENCE)]) };
  const { rows, isWhole } = await ordersAtService(search, limits);
  // The newest may be among those that don't fit: all of them are kept here.
  if (!search && !isWhole) return readKept(search);
  // It may look for numbers alone: the buyers are known here.
  if (search && rows.length === 0) return readKept(search);
  return rows.flatMap((row) => {
    try {
      return customerOrder(row, '');
    } catch (fault) {
      logger.error('Заказ не прочитан', { id: row.id, fault });
      return [];
    }
  });
}

async function readKept(search: string): Promise<ServiceCustomerOrder[]> {
  const rows = await dbBusClient.all(KEPT, [search, beginningsQuery(search) ?? '""']);
  return rows.map(({ obj }) => {
    const order = JSON.parse(String(obj)) as ServiceCustomerOrder;
    return { ...order, id: parseId(order.id).uuid };
  });
}

async function buyersOf(orders: readonly ServiceCustomerOrder[]): Promise<Map<string, CounterpartyRecord>> {
  const ids = orders.map(({ counterpartyId }) => counterpartyId);
  const rows = await dbBusClient.all(
    'SELECT obj FROM counterparty WHERE substr(id, 3, 36) IN (SELECT value FROM json_each(?))',
    [JSON.stringify(ids)],
  );
  const buyers = rows.map(({ obj }) => JSON.parse(String(obj)) as CounterpartyRecord);
  return new Map(buyers.map((buyer) => [parseId(buyer.id).uuid, buyer]));
}

/**
 * The orders that can still be sold, the one with this number before all others, then the newest: from the service, or
 * those kept here while it is away.
 */
export async function findOrders(search: string, signal: AbortSignal): Promise<FoundOrders> {
  // Asked before: a sale that reaches the service meanwhile is known there.
  const beingSold = new Set((await dbBusClient.all(BEING_SOLD, [])).map(({ id }) => id));
  let isOffline = false;
  const found = await askService(search, signal).catch((failure: unknown) => {
    signal.throwIfAborted();
    logger.error('Сервис не показал заказы', failure);
    isOffline = true;
    return readKept(search);
  });
  const orders = found
    .filter(({ id, isSold }) => !isSold && !beingSold.has(id))
    .sort(
      (left, right) =>
        Number(hasNumber(right, search)) - Number(hasNumber(left, search)) || right.moment.localeCompare(left.moment),
    )
    .slice(0, SHOWN);
  const buyers = await buyersOf(orders);
  return { orders: orders.map((order) => ({ ...order, buyer: buyers.get(order.counterpartyId) })), isOffline };
}
