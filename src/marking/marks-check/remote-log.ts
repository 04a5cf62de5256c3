import { logger } from '#shared/logger/logger.ts';

export type MarksLogRequestType = 'CHESTNY_ZNAK_CODES_CHECK' | 'MARKS_CODES_CHECK_LOCAL_MODULE';

interface MarksLogRow {
  readonly response: unknown;
  readonly method: string;
  readonly requestType: MarksLogRequestType;
  readonly request: string;
  readonly url: string;
  readonly code: number;
}

/** The service's client that keeps requests while the service is away. */
export interface OfflineClient {
  post(request: { path: string; body: unknown }): Promise<unknown>;
}

/** The service's log of all that was said about codes. */
export class ChestnyZnakLogClient {
  readonly #httpClient: OfflineClient;

  constructor(httpClient: OfflineClient) {
    this.#httpClient = httpClient;
  }

  log(request: { readonly rows: readonly MarksLogRow[] }) {
    return this.#httpClient.post({ path: 'rpc/marks/log', body: request });
  }
}

interface LoggedExchange {
  readonly remoteLogger: Pick<ChestnyZnakLogClient, 'log'>;
  readonly appLogger?: Pick<typeof logger, 'error'>;
  readonly requestType: MarksLogRequestType;
  readonly url: string;
  readonly status: number;
  readonly response: unknown;
  readonly method?: string;
  readonly body?: unknown;
}

/** Takes one exchange with the marking system to the service's log; a failure is only written down here. */
export async function sendRemoteLog(exchange: LoggedExchange): Promise<void> {
  const { remoteLogger, appLogger = logger, requestType, url, status, response, method = 'GET', body = '' } = exchange;
  try {
    await remoteLogger.log({ rows: [{ response, method, requestType, request: String(body), url, code: status }] });
  } catch (error) {
    appLogger.error(`Ошибка отправки лога проверки в ЛМ ЧЗ в ВР: ${error}`);
  }
}
