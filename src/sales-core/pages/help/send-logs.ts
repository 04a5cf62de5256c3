import { subDays } from 'date-fns';
import { type LogRequest, ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { helpTxt, type SendFailure, sendFRLogs, sendLogs } from '#screens/shell/help/index.ts';
import { logger } from '#shared/logger/logger.ts';
import { readLogs } from '#shared/logger/page/read-logs.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { Workstation } from '../../session/workstation.ts';
import { explain } from '../../tell-cashier.ts';

/** The window of the sending can't be left before its end, and customers wait. */
const PORTION_LIMIT = 30_000;

type Portion = Pick<LogRequest, 'name' | 'text'>;

/** What one request carries of a register's log, whose entries stay whole. */
function* inPortions(entries: readonly string[]): Generator<Portion> {
  const size = Settings.get.logChunkSize * 1024;
  let text = '';
  for (const entry of entries) {
    if (text && text.length + entry.length > size) {
      yield { name: 'fiscal.log', text };
      text = '';
    }
    text += `${entry}\n`;
  }
  if (text) yield { name: 'fiscal.log', text };
}

/** Sends all or fails. */
async function upload(source: LogRequest['source'], portions: AsyncIterable<Portion> | Iterable<Portion>) {
  const sendingId = appRandomUUID();
  for await (const portion of portions) {
    const body: LogRequest = { sendingId, source, ...portion };
    await httpClient.fetch({ method: 'POST', path: ServicePath.logs, body }, { limit: PORTION_LIMIT });
  }
}

/** Lets the help page send the logs of this workstation. */
export function serveLogs({ frDriverManager, onAuthExpired }: Workstation) {
  const orTell = (send: () => Promise<void>) => async () => {
    try {
      await send();
    } catch (failure) {
      logger.error('Журналы не отправлены', failure);
      const isRefused = failure instanceof DravikError && failure.kind === 'auth-error';
      if (!isRefused) throw { message: explain(failure) } satisfies SendFailure;
      onAuthExpired();
      throw { type: 'unauthorized', message: helpTxt('logs-progress.sign-in-again') } satisfies SendFailure;
    }
  };
  sendLogs.use(orTell(() => upload('app', readLogs())));
  sendFRLogs.use(
    orTell(async () => {
      const since = subDays(new Date(), Settings.get.logMaxDays).getTime();
      const entries = await frDriverManager.send('sendLogs', { since });
      // Most makers' registers have none to give: the support would wait for it.
      if (entries.length === 0) throw new Error(helpTxt('help.no-fr-logs'));
      await upload('fiscal', inPortions(entries));
    }),
  );
}
