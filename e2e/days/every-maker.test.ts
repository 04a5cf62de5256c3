// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { afterAll, expect, test } from 'vitest';
import type { RegisterConnection } from '#fiscal/page/connection.ts';
import { $requiredSum, $stage, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import { createSaleTerminal, type SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { Func } from '#payments/terminals/sberbank/codes.ts';
import { createComponent, createServerHolder } from '#payments/terminals/sberbank/main/component.ts';
import { SberbankDriver } from '#payments/terminals/sberbank/page/driver.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { Quantity } from '#receipt/counters.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { createFrDriverManager } from '#sales-core/till/register/fr-driver-manager.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { delay } from '#shared/utils/retry.ts';
import { createComObject } from '#shell/node/com.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { host, thread } from '../fiscal/line.ts';
import { createOutside, FINE, type Life, type Outside } from './outside.ts';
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

/** What goes wrong with a receipt or a charge; the program ends before it is asked for, meanwhile, or when it is done. */
const FAULTS = ['lost', 'late', 'broken', 'ended before', 'ended meanwhile', 'ended after'] as const;
type Fault = (typeof FAULTS)[number];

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

type Count = () => { receipts: number; charges: number };

/** The end of the program at this very call. */
function end(outside: Outside, life: Life): never {
  outside.setWeather({ ...FINE, kill: 1 });
  try {
    life.live();
  } finally {
    outside.setWeather(FINE);
  }
  throw new Error('It has survived');
}

/** Serves a customer through each fault; the cashier goes on until the goods are sold. Answers what has come of each. */
async function serveAll(
  database: ReturnType<typeof openTestDatabase>,
  way: string,
  begin: (fault?: Fault) => ReturnType<typeof startProgram>,
  prepare: (fault: Fault) => unknown,
  count: Count,
) {
  const sold = async () =>
    (await database.all("SELECT id FROM operation WHERE kind = 'sale' AND state = 'done'", [])).length;
  const results = [];
  for (const [index, fault] of FAULTS.entries()) {
    let program = await begin(fault);
    await program.recover();
    const before = count();
    await program.add(product({ vat: 20 }), new Quantity(decimal(1)));
    await program.openPayment();
    await prepare(fault);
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
    const { receipts, charges } = count();
    results.push({
      fault,
      receipts: receipts - before.receipts,
      charges: charges - before.charges,
      sold: (await sold()) - index,
    });
  }
  return results;
}
const onceEach = (charges: number) => FAULTS.map((fault) => ({ fault, receipts: 1, charges, sold: 1 }));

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
      ask: async ({ id }) => (charges.has(id) ? { kind: 'moved' } : { kind: 'refused', advice: '' }),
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

/** Each terminal with its driver as a new program has it, whose every call to the world asks first if it still lives. */
const TERMINALS = {
  async unitodi() {
    const terminal = await startTerminal();
    return {
      open: ({ live }: Life) =>
        createSaleTerminal(
          new UnitodiDriver(terminal.connection, (async (...call) => {
            live();
            return fetch(...call);
          }) as typeof fetch),
          'unitodi',
        ),
      prepare: (fault: Fault) =>
        terminal.control({
          lose: Number(fault === 'lost'),
          cut: Number(fault === 'broken'),
          wait: fault === 'lost' || fault === 'broken' ? 0 : PRINT_TIME,
        }),
      charged: () => terminal.charged() / 10_000,
      stop: terminal.stop,
    };
  },
  async sberbank() {
    const book = join(folder, 'sberbank.json');
    const program = join(root, 'stand-ins/sberbank/component.mjs');
    const holder = createServerHolder((name) => createComObject(name, () => spawn(process.execPath, [program, book])));
    const component = createComponent(holder);
    const kept = new Map<string, string>();
    return {
      open({ live }: Life) {
        const run = async (...call: Parameters<typeof component.run>) => {
          live();
          const answer = await component.run(...call);
          live();
          return answer;
        };
        const files = {
          readFile: async (path: string) => kept.get(path) ?? null,
          async writeFile(path: string, content: string) {
            live();
            kept.set(path, content);
          },
        };
        return createSaleTerminal(new SberbankDriver({ run, release: component.release } as never, files), 'sbrf.dll');
      },
      async prepare(fault: Fault) {
        const silent = ({ lost: Func.Оплата, broken: Func.ПодтвердитьТранзакцию } as const)[fault as 'lost'];
        if (silent) await (await holder.server).call('Fail', silent, 'crash');
      },
      charged: () =>
        (existsSync(book) ? JSON.parse(readFileSync(book, 'utf8')).payments : []).filter(
          ({ state }: { state: string }) => state !== 'returned',
        ).length,
      stop: async () => component.release(),
    };
  },
};

test.each(['unitodi', 'sberbank'] as const)('a terminal %s: one charge, one receipt, one sale', async (name) => {
  const { open, prepare, charged, stop } = await TERMINALS[name]();
  using database = openTestDatabase();
  const outside = createOutside(createRandom(1), database, () => false);
  let customer = 0;
  function begin(fault?: Fault) {
    const life = outside.begin();
    const terminal = open(life);
    return startProgram({
      ...life,
      terminal: {
        ...terminal,
        async move(request) {
          if (!fault?.startsWith('ended')) return terminal.move(request);
          const moved = fault === 'ended before' ? undefined : terminal.move(request);
          await (fault === 'ended meanwhile' ? delay(PRINT_TIME / 3) : moved);
          return end(outside, life);
        },
      },
      async askCashier({ title }) {
        life.live();
        expect(title.replaceAll('\u00a0', ' ')).toBe(saleTxt('money.was-taken', { sum: formatPrice(kopecks(10_000)) }));
        // He looks when the terminal has come to rest.
        await delay(PRINT_TIME);
        return charged() > customer;
      },
    });
  }
  const prepareCustomer = (fault: Fault) => {
    customer = charged();
    return prepare(fault);
  };
  const count = () => ({ receipts: outside.books.receipts.length, charges: charged() });
  expect(await serveAll(database, 'card', begin, prepareCustomer, count)).toEqual(onceEach(1));
  await stop();
});
