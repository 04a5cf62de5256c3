// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, expect, test } from 'vitest';
import type { RegisterConnection } from '#fiscal/page/connection.ts';
import type { SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { createFrDriverManager } from '#sales-core/till/register/fr-driver-manager.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { delay } from '#shared/utils/retry.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { host, thread } from '../fiscal/line.ts';
import { playRegisters } from '../register.ts';
import { createOutside, type Life } from './outside.ts';
import { startProgram } from './program.ts';
import { createRandom } from './random.ts';
import { end, type Fault, hurry, onceEach, PRINT_TIME, serveAll } from './serve-all.ts';

hurry();
const root = join(import.meta.dirname, '../..');
const folder = mkdtempSync(join(tmpdir(), 'makers-'));
const memory = join(folder, 'memory');
thread.start = (workerData) =>
  new Worker(join(root, 'dist/frWorker.js'), {
    workerData,
    env: { ...process.env, ...playRegisters(memory) },
    stdout: true,
    stderr: true,
  });
const viki = await startVikiService();
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
  rmSync(folder, { recursive: true });
});

interface Maker {
  readonly vendor: string;
  readonly library?: string;
  readonly connection: RegisterConnection;
  /** How many receipts have come out. */
  receipts(): number;
  /** Whether it answers while it prints is a guess: both are played. */
  prepare(fault: Fault, answersWhilePrinting: boolean): void;
}

function native(vendor: string, library: string): Maker {
  const register = new PlayedRegister(`${memory}-${library}.json`);
  return {
    vendor,
    library,
    connection: { way: 'port', port: 'COM3', speed: '115200' },
    receipts: () => register.memory.paper.filter((text) => text.includes('ИТОГ')).length,
    prepare(fault, tellsWhilePrinting) {
      const isBroken = fault === 'lost' || fault === 'broken';
      const printTime = fault === 'lost' ? 0 : PRINT_TIME;
      register.change({ tellsWhilePrinting, printTime, fault: isBroken ? 'lost' : undefined });
    },
  };
}
const MAKERS: Maker[] = [
  native('atol10', 'libfptr10'),
  native('atol', 'libfptr'),
  native('pirit', 'PiritLib'),
  {
    vendor: 'viki',
    connection: { address: '127.0.0.1', port: viki.port, config: {} },
    receipts: () => viki.printer.paper.filter((text) => text.startsWith('ЧЕК')).length,
    prepare(fault, answersWhilePrinting) {
      const when = ({ lost: 'after', broken: 'meanwhile' } as const)[fault as 'lost'];
      const dropNext = when && { path: 'documents/purchase', when };
      Object.assign(viki.control, { answersWhilePrinting, printTime: PRINT_TIME, dropNext });
    },
  },
];

const cases = MAKERS.flatMap((maker) => [
  { maker, vendor: maker.vendor, way: 'cash', answers: true },
  { maker, vendor: maker.vendor, way: 'card', answers: false },
]);

test.each(cases)('a register $vendor, paid by $way: one receipt, one charge, one sale', async (one) => {
  const { maker, way, answers } = one;
  const { vendor, connection, receipts } = maker;
  using database = openTestDatabase();
  const outside = createOutside(createRandom(1), database, () => false);
  const settings: { fr?: FiscalRegisterInfo } = {};
  const manager = createFrDriverManager({
    loadLocalSettings: () => settings,
    updateFr: async (fr: FiscalRegisterInfo | undefined) => void Object.assign(settings, { fr }),
  } as unknown as Parameters<typeof createFrDriverManager>[0]);
  await manager.connect({ vendor, connection, libpaths: [`/opt/${maker.library}`] });

  const charges = new Set<string>();
  const count = () => ({ receipts: receipts(), charges: charges.size });
  let customer = 0;

  function begin(fault?: Fault) {
    const life = outside.begin();
    const send = (async (name: 'receipt', ...payload: [never]) => {
      life.live();
      const isLast = name === 'receipt' && fault?.startsWith('ended');
      const answer = isLast && fault === 'ended before' ? undefined : manager.send(name, ...payload);
      if (isLast) {
        await (fault === 'ended meanwhile' ? delay(PRINT_TIME / 3) : answer);
        answer?.catch(() => {});
        await host.terminateWorker();
        end(outside, life);
      }
      await answer;
      life.live();
      return answer;
    }) as Life['send'];
    const terminal: SaleTerminal = {
      async move({ id }) {
        charges.add(id);
        return { kind: 'moved', slip: { referenceNumber: id } };
      },
      ask: async ({ id }) => (charges.has(id) ? { kind: 'moved', slip: {} } : { kind: 'refused', advice: '' }),
    };
    return startProgram({
      ...life,
      send,
      terminal,
      async askCashier({ title }) {
        life.live();
        expect(title).toBe(saleTxt('receipt.was-printed', { sum: formatPrice(kopecks(10_000)) }));
        return receipts() > customer;
      },
    });
  }
  const prepare = (fault: Fault) => {
    customer = receipts();
    maker.prepare(fault, answers);
  };
  expect(await serveAll(database, way, begin, prepare, count)).toEqual(onceEach(way === 'card' ? 1 : 0));
});
