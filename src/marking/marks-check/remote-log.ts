import { logger } from '#shared/logger/logger.ts';

/** The service's client that keeps requests while the service is away. */
export interface OfflineClient {
  post(request: { path: string; body: unknown }): Promise<unknown>;
}

export type MarksLogRequestType = 'CHESTNY_ZNAK_CODES_CHECK' | 'MARKS_CODES_CHECK_LOCAL_MODULE';

/** Takes one exchange with the marking system to the service's log; a failure is only written down here. */
export async function sendRemoteLog(
  client: OfflineClient,
  requestType: MarksLogRequestType,
  exchange: { method: string; url: string; body: string; status: number; response: string },
): Promise<void> {
  const { response, method, body, url, status } = exchange;
  const row = { response, method, requestType, request: body, url, code: status };
  try {
    await client.post({ path: 'rpc/marks/log', body: { rows: [row] } });
  } catch (error) {
    logger.error(`Ошибка отправки лога проверки в ЛМ ЧЗ в ВР: ${error}`);
  }
}
