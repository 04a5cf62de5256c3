// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { afterAll, expect, test } from 'vitest';
import type { RegisterConnection } from '#fiscal/page/connection.ts';
import { $requiredSum, $stage, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import type { SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { Quantity } from '#receipt/counters.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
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
import { createOutside, FINE, type Life } from './outside.ts';
import { startProgram } from './program.ts';
import { createRandom } from './random.ts';

/** Milliseconds for a receipt to come out, and for a second of the program. */
const [PRINT_TIME, SECOND] = [200, 20];
const { setTimeout: sleep } = globalThis;
const hurry = (work: () => void, time = 0, ...rest: []) => sleep(work, time === 1000 ? SECOND : time, ...rest);
globalThis.setTimeout = Object.assign(hurry, sleep) as typeof sleep;

const root = join(import.meta.dirname, '../..');
const folder = mkdtempSync(join(tmpdir(), 'makers-'));
const memory = join(folder, 'memory');
thread.start = (workerData) =>
  new Worker(join(root, 'dist/frWorker.js'), {
    workerData,
    env: {
      ...process.env,
      NODE_OPTIONS: `--import=${pathToFileURL(join(root, 'stand-ins/native/preload.mjs'))}`,
      PLAYED_REGISTERS: memory,
    },
    stdout: true,
    stderr: true,
  });
const viki = await startVikiService();
afterAll(async () => {
  globalThis.setTimeout = sleep;
  await host.terminateWorker();
  await viki.stop();
  rmSync(folder, { recursive: true });
});

/** What goes wrong while the register prints; the program ends before it is asked, meanwhile, or when it is done. */
const FAULTS = ['lost', 'late', 'broken', 'ended before', 'ended meanwhile', 'ended after'] as const;
type Fault = (typeof FAULTS)[number];

interface Maker {
  readonly vendor: string;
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

test.each(cases)('$vendor, paid by $way: one receipt, one charge, one sale, whatever goes wrong', async (one) => {
  const { maker, way, answers } = one;
  const { vendor, connection, receipts } = maker;
  using database = openTestDatabase();
  const outside = createOutside(createRandom(1), database, () => false);
  const settings: { fr?: FiscalRegisterInfo } = {};
  const manager = createFrDriverManager({
    loadLocalSettings: () => settings,
    updateFr: async (fr: FiscalRegisterInfo | undefined) => void Object.assign(settings, { fr }),
  } as unknown as Parameters<typeof createFrDriverManager>[0]);
  await manager.connect({
    vendor,
    connection,
    libpaths: [`/opt/${{ atol10: 'libfptr10', atol: 'libfptr', pirit: 'PiritLib' }[vendor]}`],
  });

  const charges = new Set<string>();
  let customer = { receipts: 0, charges: 0 };

  function begin(fault?: Fault) {
    const life = outside.begin();
    /** The program ends, and its part of the register's driver with it. */
    async function end(): Promise<never> {
      outside.setWeather({ ...FINE, kill: 1 });
      try {
        life.live();
      } finally {
        outside.setWeather(FINE);
        await host.terminateWorker();
      }
      throw new Error('It has survived');
    }
    const send = (async (name: 'receipt', ...payload: [never]) => {
      life.live();
      if (name !== 'receipt' || !fault?.startsWith('ended')) {
        const answer = await manager.send(name, ...payload);
        life.live();
        return answer;
      }
      if (fault === 'ended before') return end();
      const printed = manager.send(name, ...payload);
      printed.catch(() => {});
      if (fault === 'ended meanwhile') await delay(PRINT_TIME / 3);
      else await printed;
      return end();
    }) as Life['send'];
    const terminal: SaleTerminal = {
      async move({ id }) {
        charges.add(id);
        return { kind: 'moved', slip: { referenceNumber: id } };
      },
      ask: async ({ id }) => (charges.has(id) ? { kind: 'moved' } : { kind: 'refused', advice: '' }),
    };
    return startProgram({
      ...life,
      send,
      terminal,
      async askCashier({ title }) {
        life.live();
        expect(title).toBe(saleTxt('receipt.was-printed', { sum: formatPrice(kopecks(10_000)) }));
        return receipts() > customer.receipts;
      },
    });
  }
  const sold = async () =>
    (await database.all("SELECT id FROM operation WHERE kind = 'sale' AND state = 'done'", [])).length;

  for (const [index, fault] of FAULTS.entries()) {
    let program = await begin(fault);
    await program.recover();
    customer = { receipts: receipts(), charges: charges.size };
    await program.add(product({ vat: 20 }), new Quantity(decimal(1)));
    await program.openPayment();
    maker.prepare(fault, answers);
    for (let attempt = 0; attempt < 4 && (await sold()) === index; attempt += 1) {
      if ($stage.getState().kind === 'unfinished') await finishFx('goOn');
      else {
        const due = $requiredSum.getState();
        await payWithEchequeFx(
          way === 'cash' ? { cash: due, noncash: 0, debtSum: 0 } : { cash: 0, noncash: due, debtSum: 0 },
        );
      }
      if (!fault.startsWith('ended') || attempt > 0) continue;
      program = await begin();
      await program.recover();
      // Nothing has come of it: the receipt is back.
      if ((await sold()) === index) await program.openPayment();
    }
    expect({
      fault,
      receipts: receipts() - customer.receipts,
      charges: charges.size - customer.charges,
      sold: await sold(),
    }).toEqual({
      ...{ fault, receipts: 1, charges: way === 'card' ? 1 : 0, sold: index + 1 },
    });
  }
});
