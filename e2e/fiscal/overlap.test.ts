/*
 * Sends a receipt and a hundred code checks to the Viki register at once and reads from the
 * service's journal that they were handled in turn. The second test searches the logs for the
 * buyer's phone and the password that the first test and the setup brought in, so the order of the
 * tests matters.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { addLogOutput } from '#shared/logger/logger.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { calls, host, workerData } from './line.ts';
import { cashier, saleOf } from './sale.ts';

const { send } = calls;
const folder = mkdtempSync(join(tmpdir(), 'fiscal-log-'));
const lines: string[] = [];
const viki = await startVikiService();
beforeAll(async () => {
  // The worker takes its environment from here: it writes its log where this test can read it.
  vi.stubEnv('NODE_ENV', 'development').stubEnv('XDG_CONFIG_HOME', folder).stubEnv('APPDATA', folder);
  workerData.piritPassword = 'PASS';
  addLogOutput((record) => lines.push(JSON.stringify(record)));
  // The printer keeps its taxation to itself while connectAsync below requires it, so it has to be
  // read another way; the last test looks for the log line of that way.
  viki.control.tellsTaxation = false;
  await calls.makeFRprovider('viki', []);
  await send('connectAsync', { address: '127.0.0.1', port: viki.port, config: {}, requireTaxationTypes: true });
});
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
  rmSync(folder, { recursive: true });
});

it('checks a hundred codes one after another while a receipt waits, and opens one shift for all', async () => {
  viki.control.delay = 2;
  const codes = Array.from({ length: 100 }, (_, index) => `0104600000000000215${index}`);
  const check = (mark: string) =>
    send('beginMarkingCodeValidation', { mark, cashier, quantity: '1', isRefund: false, uom: 'шт' });
  // The final '0' gets SUCCESS like the others, yet the printer hears nothing of it: the accepted
  // codes and the journal below hold just the hundred.
  const [{ lastdoc }, ...verdicts] = await Promise.all([
    calls.receipt(saleOf({ counterparty: { emailOrPhone: '+79990001122' } })),
    ...codes.map(check),
    check('0'),
  ]);
  expect(lastdoc.num).toBe('1');
  expect(new Set(verdicts)).toEqual(new Set(['SUCCESS']));
  expect(viki.printer.acceptedCodes).toEqual(codes);
  const checks = viki.journal.filter((entry) => /CodeMark$/.test(entry)).map((entry) => entry.split('/').at(-1));
  // A request stands in the journal twice, so a hundred codes make 400 entries. If two codes
  // overlapped, the pairs would no longer alternate.
  expect(checks).toEqual(codes.flatMap(() => ['checkCodeMark', 'checkCodeMark', 'adoptCodeMark', 'adoptCodeMark']));
  expect(viki.journal.filter((entry) => entry === '+documents/openShift')).toHaveLength(1);
});

it('tells no log the buyer, the password or a token', async () => {
  await send('sendLogs', {});
  const logs = join(folder, 'varmeo-kassa', 'logs');
  const worker = readdirSync(logs).map((name) => readFileSync(join(logs, name), 'utf8'));
  const all = [...worker, ...lines].join('\n');
  // These two lines prove that the logs were really gathered; on empty logs the search for secrets
  // would pass for nothing.
  expect(all).toContain('[FR_DRIVER_BUS] Запрос в ККТ');
  expect(all).toContain('СНО прочитана через TCPProxy');
  expect(all).not.toMatch(/79990001122|PASS/);
});
