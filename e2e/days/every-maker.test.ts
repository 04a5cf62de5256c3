// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { expect, test } from 'vitest';
import type { SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { delay } from '#shared/utils/retry.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { host } from '../fiscal/line.ts';
import { createManager, makers } from '../fiscal/makers.ts';
import { createOutside, type Life } from './outside.ts';
import { startProgram } from './program.ts';
import { createRandom } from './random.ts';
import { end, type Fault, hurry, onceEach, PRINT_TIME, serveAll } from './serve-all.ts';

hurry();

/** Whether a register answers while it prints is a guess: both are played. */
function prepare(maker: (typeof makers)[keyof typeof makers], fault: Fault, answersWhilePrinting: boolean) {
  if ('register' in maker) {
    // Both faults lose the answer and differ in print time alone: 'lost' takes 0, 'broken' takes
    // PRINT_TIME. The 'ended' faults pass undefined here, because they are played in send below.
    const isBroken = fault === 'lost' || fault === 'broken';
    const printTime = fault === 'lost' ? 0 : PRINT_TIME;
    maker.register.change({
      tellsWhilePrinting: answersWhilePrinting,
      printTime,
      fault: isBroken ? 'lost' : undefined,
    });
    return;
  }
  // The cast only quiets the index type. For a fault other than these two the lookup gives
  // undefined, and Object.assign then writes that over a dropNext set for an earlier customer.
  const when = ({ lost: 'after', broken: 'meanwhile' } as const)[fault as 'lost'];
  const dropNext = when && { path: 'documents/purchase', when };
  Object.assign(maker.control, { answersWhilePrinting, printTime: PRINT_TIME, dropNext });
}

/**
 * Two cases for each vendor: cash with a register that answers while it prints, card with one that
 * does not.
 */
const cases = Object.entries(makers).flatMap(([vendor, maker]) => [
  { maker, vendor, way: 'cash', answers: true },
  { maker, vendor, way: 'card', answers: false },
]);

test.each(cases)('a register $vendor, paid by $way: one receipt, one charge, one sale', async (one) => {
  const { maker, way, answers } = one;
  /** How many have come out. */
  const receipts = () => maker.paper().filter((text) => /^ЧЕК|ИТОГ/.test(text)).length;
  using database = openTestDatabase();
  const outside = createOutside(createRandom(1), database, () => false);
  const manager = createManager();
  await manager.connect(maker.address);

  const charges = new Set<string>();
  const count = () => ({ receipts: receipts(), charges: charges.size });
  let customer = 0;

  function begin(fault?: Fault) {
    const life = outside.begin();
    // A life that is to end does so at its receipt. 'ended before' sends nothing, 'ended
    // meanwhile' waits a third of PRINT_TIME, and any other 'ended' fault waits for the whole
    // answer; then the worker is terminated.
    const send = (async (name: 'receipt', ...payload: [never]) => {
      life.live();
      const isLast = name === 'receipt' && fault?.startsWith('ended');
      const answer = isLast && fault === 'ended before' ? undefined : manager.send(name, ...payload);
      if (isLast) {
        await (fault === 'ended meanwhile' ? delay(PRINT_TIME / 3) : answer);
        // An answer still pending may reject once the worker is gone, and nobody awaits it any
        // more: without this handler that would be an unhandled rejection.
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
        // The cashier answers from the paper: with 3 receipts before this customer, a 4th means
        // yes. That is why prepareNext takes the count before the fault is set.
        return receipts() > customer;
      },
    });
  }
  const prepareNext = (fault: Fault) => {
    customer = receipts();
    prepare(maker, fault, answers);
  };
  // Cash never calls move, so 0 charges are expected for it and 1 for a card.
  expect(await serveAll(database, way, begin, prepareNext, count)).toEqual(onceEach(way === 'card' ? 1 : 0));
});
