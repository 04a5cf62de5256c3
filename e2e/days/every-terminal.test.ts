/*
 * Serves customers by card at each simulated terminal while a fault strikes the terminal or the
 * program ends around the payment, and expects one charge, one receipt and one sale for each.
 * MAKERS turns a fault into the settings of its own device; begin starts a program on the shared
 * database and the same device, so whatever one life leaves behind meets the next.
 */
import { expect, test } from 'vitest';
import { Func } from '#payments/terminals/sberbank/codes.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { delay } from '#shared/utils/retry.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createOutside } from './outside.ts';
import { startProgram } from './program.ts';
import { createRandom } from './random.ts';
import { end, type Fault, hurry, onceEach, PRINT_TIME, serveAll } from './serve-all.ts';
import { TERMINALS } from './terminals.ts';

hurry();

/** What goes wrong at the terminal itself. */
const MAKERS = {
  async unitodi() {
    const terminal = await TERMINALS.unitodi();
    // All three settings are written each time, so preparing one fault also takes back the one
    // before. Only the faults other than 'lost' and 'broken' leave the device slow.
    const prepare = (fault: Fault) =>
      terminal.device.control({
        lose: Number(fault === 'lost'),
        cut: Number(fault === 'broken'),
        wait: fault === 'lost' || fault === 'broken' ? 0 : PRINT_TIME,
      });
    return { ...terminal, prepare };
  },
  async sberbank() {
    const terminal = await TERMINALS.sberbank();
    async function prepare(fault: Fault) {
      // 'lost' strikes at the payment itself, 'broken' at its confirmation. The 'ended' faults
      // find no entry, and the device is left alone.
      const silent = ({ lost: Func.Оплата, broken: Func.ПодтвердитьТранзакцию } as const)[fault as 'lost'];
      if (silent) await (await terminal.device.server).call('Fail', silent, 'crash');
    }
    return { ...terminal, prepare };
  },
};

test.each(Object.keys(MAKERS) as (keyof typeof MAKERS)[])(
  'a terminal %s: one charge, one receipt, one sale',
  async (name) => {
    const { open, prepare, stop, ...terminal } = await MAKERS[name]();
    // Every customer pays 10 000 kopecks, so a total of 30 000 reads as 3 charges.
    const charged = () => terminal.charged() / 10_000;
    using database = openTestDatabase();
    const outside = createOutside(createRandom(1), database, () => false);
    let customer = 0;
    function begin(fault?: Fault) {
      const life = outside.begin();
      // Opened anew for each life and hides the outer terminal, whose device and total outlast it.
      const terminal = open(async (_, work) => {
        life.live();
        const answer = await work();
        life.live();
        return answer;
      });
      return startProgram({
        ...life,
        terminal: {
          ...terminal,
          async move(request) {
            if (!fault?.startsWith('ended')) return terminal.move(request);
            // 'ended before' never reaches the device; 'ended meanwhile' leaves the payment
            // running there when the life ends.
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
