import { pageOf, customerOrder as readOrder } from '#api/answers.ts';
import { type ServiceCustomerOrder, ServicePath } from '#api/contract.ts';
import { httpClient } from '#api/page/http-client.ts';
import { logger } from '#shared/logger/logger.ts';
import { counterLimit } from '../session/status.ts';
import { whilePatient } from './service-wait.ts';

/** As many as one answer of the service holds, for it knows no other order than that of their ids. */
export const MOST_ORDERS = 1000;

/** All orders, or those with this text; `isWhole`: there are no others. */
export async function ordersAtService(search: string, limits: { limit?: number; signal?: AbortSignal }) {
  const { meta, rows } = await httpClient.fetch(
    { method: 'GET', path: ServicePath.customerOrders, params: { limit: MOST_ORDERS, search: search || undefined } },
    { ...limits, read: pageOf<ServiceCustomerOrder>() },
  );
  return { rows, isWhole: meta.size <= rows.length };
}

/**
 * The order as the service knows it by now, for another till may sell it as well; null where it finds none, nothing where it
 * doesn't tell.
 */
export async function orderNow(order: { id: string; name: string }): Promise<ServiceCustomerOrder | null | undefined> {
  try {
    const { rows, isWhole } = await whilePatient(ordersAtService(order.name, { limit: counterLimit() }));
    const found = rows.find(({ id }) => id === order.id);
    if (found) return readOrder(found, '');
    return isWhole ? null : undefined;
  } catch (failure) {
    logger.error('Сервис не рассказал о заказе', failure);
    return undefined;
  }
}
