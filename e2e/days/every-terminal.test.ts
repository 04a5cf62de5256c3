import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createSaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { Func } from '#payments/terminals/sberbank/codes.ts';
import { createComponent, createServerHolder } from '#payments/terminals/sberbank/main/component.ts';
import { SberbankDriver } from '#payments/terminals/sberbank/page/driver.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { delay } from '#shared/utils/retry.ts';
import { createComObject } from '#shell/node/com.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';
import { createOutside, type Life } from './outside.ts';
import { startProgram } from './program.ts';
import { createRandom } from './random.ts';
import { end, type Fault, hurry, onceEach, PRINT_TIME, serveAll } from './serve-all.ts';

hurry();
const folder = mkdtempSync(join(tmpdir(), 'terminals-'));
afterAll(() => rmSync(folder, { recursive: true }));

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
    const program = join(import.meta.dirname, '../../stand-ins/sberbank/component.mjs');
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

test.each(Object.keys(TERMINALS) as (keyof typeof TERMINALS)[])(
  'a terminal %s: one charge, one receipt, one sale',
  async (name) => {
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
          expect(title.replaceAll('\u00a0', ' ')).toBe(
            saleTxt('money.was-taken', { sum: formatPrice(kopecks(10_000)) }),
          );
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
  },
);
