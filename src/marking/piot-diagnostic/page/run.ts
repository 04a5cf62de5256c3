/*
 * Performs one diagnostic run and gathers the answers of the environment check, the ESM and the
 * orchestrator into a single result. Each check turns its failures into a status, so one broken
 * service doesn't hide the others. They start together; the orchestrator's check waits for the ESM
 * only when the register's number has to come from there. A check with nothing to ask about, or no
 * data, is 'unavailable', which differs from 'error'. Metric marks surround the checks, and
 * `begin` and `finish` surround the run.
 */
import { type OrchestratorMethod, toCheckError, toOrchestratorCheckError } from '#maintenance/env-check/check-error.ts';
import { envCheckBusClient } from '#maintenance/env-check/page/client.ts';
import { piotDiagnosticMetric } from '#maintenance/metrics/page/metrics.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';
import type { shellFetch } from '#shell/page/fetch.ts';
import type { DiagnosticCheck, OrchestratorData, PiotDiagnosticApp, PiotDiagnosticResult } from '../result.ts';
import { EsmDiagnosticHttpClient, OrchestratorDiagnosticHttpClient } from './http-clients.ts';

/** Asked when a run needs them. */
export interface PiotDiagnosticSources {
  readFr(): FiscalRegisterInfo | undefined;
  readApp(): PiotDiagnosticApp;
  readHost(): string | undefined;
}

type Check<Name extends keyof PiotDiagnosticResult> = NonNullable<PiotDiagnosticResult[Name]>;

const UNAVAILABLE = { status: 'unavailable' } as const;

/**
 * Never rejects for a failed check: the failure becomes the result, which `Promise.all` in the run
 * relies on.
 */
async function checkEnv(): Promise<Check<'env'>> {
  piotDiagnosticMetric.mark('env_check_started');
  try {
    const data = await envCheckBusClient.check();
    // No data without a failure means that there was nothing to report, not an error.
    return data ? { status: 'ok', data } : UNAVAILABLE;
  } catch (failure) {
    logger.error('Проверка окружения не удалась', failure);
    return { status: 'error', error: await toCheckError(failure) };
  } finally {
    piotDiagnosticMetric.mark('env_check_finished');
  }
}

export class ESMCheckService {
  readonly #client: EsmDiagnosticHttpClient;

  constructor(client: EsmDiagnosticHttpClient) {
    this.#client = client;
  }

  async check({ host }: { host: string }): Promise<Check<'esm'>> {
    logger.info('Начата проверка ЕСМ', { host });
    piotDiagnosticMetric.mark('esm_check_started');
    try {
      // The `await` has to stay inside the `try`: a bare promise would escape the `catch` below.
      return { status: 'ok', data: await this.#client.getInfo() };
    } catch (failure) {
      logger.error('Проверка ЕСМ не удалась', { host, error: failure });
      return { status: 'error', error: await toCheckError(failure) };
    } finally {
      piotDiagnosticMetric.mark('esm_check_finished');
      logger.info('Завершена проверка ЕСМ', { host });
    }
  }
}

export class OrchestratorCheckService {
  readonly #client: OrchestratorDiagnosticHttpClient;

  constructor(client: OrchestratorDiagnosticHttpClient) {
    this.#client = client;
  }

  /**
   * Asks five questions at once and keeps every good answer, even when others fail; the error then
   * comes together with the partial data.
   */
  async check({ host, id }: { host: string; id: string }): Promise<Check<'orchestrator'>> {
    const client = this.#client;
    // Gets a promise that is already running, so all five requests are out before the first is
    // awaited. `method` names the request in an error, `key` the place of its answer in the data;
    // they differ for 'dkktList' and 'dkkt'.
    const load = async (method: OrchestratorMethod, key: keyof OrchestratorData, answer: Promise<unknown>) => {
      try {
        const value = await answer;
        // `findRegister` gives undefined when the list has no such register; the key is then left
        // out, and that is no failure.
        return { data: value === undefined ? {} : { [key]: value } };
      } catch (failure) {
        return { data: {}, error: await toOrchestratorCheckError(method, failure) };
      }
    };
    const findRegister = async () => (await client.getDkktList()).kkt.find(({ kktSerial }) => kktSerial === id);

    logger.info('Начата проверка оркестратора', { host, id });
    piotDiagnosticMetric.mark('orchestrator_check_started');
    // Can't reject early because of a failed request, since `load` catches it.
    const loads = await Promise.all([
      load('status', 'status', client.getStatus(id)),
      load('instanceInfo', 'instanceInfo', client.getInstanceInfo(id)),
      load('lm', 'lm', client.getLmInfo(id)),
      load('settings', 'settings', client.getSettings(id)),
      load('dkktList', 'dkkt', findRegister()),
    ]);
    piotDiagnosticMetric.mark('orchestrator_check_finished');
    logger.info('Завершена проверка оркестратора', { host, id });

    // Each part holds at most one key, and the keys differ, so the parts don't overwrite each
    // other.
    const data: OrchestratorData = Object.assign({}, ...loads.map((part) => part.data));
    const errors = loads.flatMap(({ error }) => error ?? []);
    if (errors.length === 0) return { status: 'ok', data };
    // One failure is given as an object, several as a list: a 500 for 'lm' alone gives its error,
    // and a 400 for 'dkktList' besides gives both.
    return { status: 'error', error: errors.length === 1 ? errors[0]! : errors, data };
  }
}

/** The checks of the workstation's services, all at once. Each failure stays with its own check. */
export async function runDiagnosticChecks(
  { readFr, readApp, readHost }: PiotDiagnosticSources,
  fetch?: typeof shellFetch,
): Promise<PiotDiagnosticResult> {
  // Read once, so that both services are asked at the same host even if the settings change during
  // the run.
  const host = readHost();
  const register = readFr();
  const checkEsm = async (): Promise<Check<'esm'>> =>
    host ? new ESMCheckService(new EsmDiagnosticHttpClient(host, fetch)).check({ host }) : UNAVAILABLE;
  const checkOrchestrator = async (esm: Promise<Check<'esm'>>): Promise<Check<'orchestrator'>> => {
    // Only a register that doesn't tell its number has to wait for the ESM.
    const id = register?.sn || serialOf(await esm);
    // An ESM that failed or named no register leaves the id empty, and the orchestrator can't be
    // asked without one.
    if (!host || !id) return UNAVAILABLE;
    return new OrchestratorCheckService(new OrchestratorDiagnosticHttpClient(host, fetch)).check({ host, id });
  };
  piotDiagnosticMetric.begin();
  try {
    // Started once and shared: the result needs it, and the orchestrator's check may wait for it,
    // without a second request.
    const esmCheck = checkEsm();
    const [env, esm, orchestrator] = await Promise.all([checkEnv(), esmCheck, checkOrchestrator(esmCheck)]);
    const fr: Check<'fr'> = register ? { status: 'ok', data: register } : UNAVAILABLE;
    // The application's state is read after the checks, so it belongs to `completedAt`, whereas
    // host and register are from the start.
    return { completedAt: new Date().toISOString(), env, esm, orchestrator, fr, app: readApp(), host };
  } finally {
    // In `finally`, so that the metric is closed even when the run itself rejects.
    piotDiagnosticMetric.finish();
  }
}

const serialOf = (esm: DiagnosticCheck<{ kktSerial?: string }>) =>
  esm.status === 'ok' ? esm.data?.kktSerial : undefined;
