import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { MarkedCodes } from '../../../../stand-ins/marking/marked-codes.ts';
import { startOrchestrator } from '../../../../stand-ins/marking/orchestrator.ts';
import { startPiot } from '../../../../stand-ins/marking/piot.ts';
import { toOrchestratorBaseUrl } from './http-clients.ts';
import { runDiagnosticChecks } from './run.ts';

/**
 * Finds nothing by default, which a run reports as unavailable; single tests override one call.
 */
const env = vi.hoisted(() => ({ check: vi.fn(async (): Promise<unknown> => undefined) }));
vi.mock('#maintenance/env-check/page/client.ts', () => ({ envCheckBusClient: env }));
vi.mock('#maintenance/metrics/page/metrics.ts', () => ({
  piotDiagnosticMetric: { begin() {}, mark() {}, finish() {} },
}));

const SERIAL = '0000000000000001';
let piot: Awaited<ReturnType<typeof startPiot>>;
let orchestrator: Awaited<ReturnType<typeof startOrchestrator>>;
beforeAll(async () => {
  piot = await startPiot(new MarkedCodes());
  orchestrator = await startOrchestrator(SERIAL, 0);
});
afterAll(() => Promise.all([piot.stop(), orchestrator.stop()]));

/** The orchestrator's port is the same everywhere; here it stands on another one. */
const fetchHere = (input: string | URL | Request, init?: RequestInit) =>
  fetch(String(input).replace('http://127.0.0.1:51077', orchestrator.url), init);

const app = { isShiftOpen: true, os: 'Windows x64', version: '1.0.0' };
const run = (fr?: Partial<FiscalRegisterInfo>, host: string | undefined = piot.url) =>
  runDiagnosticChecks({ readFr: () => fr as FiscalRegisterInfo, readApp: () => app, readHost: () => host }, fetchHere);

test('a partly failing orchestrator keeps its good answers, and tells of each failure', async () => {
  // One of five requests fails: the others' data must stay, and the error is a single object
  // rather than a list.
  orchestrator.control.statuses = { 'instances/lm': 500 };
  env.check.mockResolvedValueOnce({ country: 'RU' });
  const result = await run({ sn: SERIAL });
  expect(result).toMatchObject({
    env: { status: 'ok', data: { country: 'RU' } },
    esm: { status: 'ok', data: { kktSerial: SERIAL } },
    orchestrator: {
      status: 'error',
      error: { httpStatus: 500, message: 'As told', method: 'lm' },
      data: { status: { esp: { code: 0 } }, dkkt: { kktSerial: SERIAL } },
    },
    fr: { status: 'ok' },
    app,
    host: piot.url,
  });
  orchestrator.control.statuses = { 'instances/lm': 500, dkktList: 400 };
  const { orchestrator: check } = await run({ sn: SERIAL });
  // Two failures make a list, in the order in which the requests are written down.
  expect(check).toMatchObject({ error: [{ method: 'lm' }, { httpStatus: 400, method: 'dkktList' }] });
  // The orchestrator is shared, so the forced failures must not reach the next test.
  orchestrator.control.statuses = {};
});

test('without a register the ESM names it; an unknown one is told by the orchestrator', async () => {
  // With no serial number of its own, the run takes `kktSerial` from the ESM's answer and asks the
  // orchestrator about that.
  const named = await run();
  expect(named).toMatchObject({ env: { status: 'unavailable' }, fr: { status: 'unavailable' } });
  expect(named.orchestrator).toMatchObject({ status: 'ok', data: { dkkt: { kktSerial: SERIAL } } });
  const { orchestrator: unknown } = await run({ sn: 'a/b' });
  // Four requests about the id fail, while the list of registers loads but has no match. That is
  // no error, so there are four errors and not five. The slash also shows that the id is encoded.
  expect(unknown).toMatchObject({ error: [{ httpStatus: 204 }, {}, {}, {}], data: {} });
  expect(await run({ sn: SERIAL }, '')).toMatchObject({
    esm: { status: 'unavailable' },
    orchestrator: { status: 'unavailable' },
  });
});

test('everybody is asked at once: a run takes no longer than its slowest part', async () => {
  // Requests are noted here before they wait, so the list shows what was started and not what was
  // answered.
  const asked: string[] = [];
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  env.check.mockImplementationOnce(() => {
    asked.push('env');
    return released;
  });
  const running = runDiagnosticChecks(
    { readFr: () => ({ sn: SERIAL }) as FiscalRegisterInfo, readApp: () => app, readHost: () => piot.url },
    async (input, init) => {
      asked.push(String(input));
      await released;
      return fetchHere(input, init);
    },
  );
  // One environment check, one ESM request and five to the orchestrator. None has been answered
  // yet, so if one waited for another the count would stay below seven.
  await vi.waitFor(() => expect(asked).toHaveLength(7));
  release();
  expect(await running).toMatchObject({ esm: { status: 'ok' }, orchestrator: { status: 'ok' } });
});

test.each([
  ['localhost:51401', 'http://localhost:51077'],
  ['https://10.0.0.5:51401/x', 'https://10.0.0.5:51077'],
])('the orchestrator of %s', (host, expected) => {
  expect(toOrchestratorBaseUrl(host)).toBe(expected);
});
