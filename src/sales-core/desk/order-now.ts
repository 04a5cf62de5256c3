import { pageOf, customerOrder as readOrder } from '#api/answers.ts';
import { type ServiceCustomerOrder, ServicePath } from '#api/contract.ts';
import { httpClient } from '#api/page/http-client.ts';
import { logger } from '#shared/logger/logger.ts';
import { counterLimit } from '../session/status.ts';
import { whilePatient } from './service-wait.ts';

/** As many as one answer holds: the number may stand in other orders too. */
const ASKED = 1000;

/** The order as the service knows it by now, for another till may sell it as well; nothing where it doesn't tell. */
export async function orderNow(order: { id: string; name: string }): Promise<ServiceCustomerOrder | undefined> {
  try {
    const { rows } = await whilePatient(
      httpClient.fetch(
        { method: 'GET', path: ServicePath.customerOrders, params: { limit: ASKED, search: order.name } },
        { limit: counterLimit(), read: pageOf<ServiceCustomerOrder>() },
      ),
    );
    const found = rows.find(({ id }) => id === order.id);
    return found && readOrder(found, '');
  } catch (failure) {
    logger.error('Сервис не рассказал о заказе', failure);
    return undefined;
  }
}
