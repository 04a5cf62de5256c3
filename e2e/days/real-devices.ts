/*
 * Runs the register's drivers and API client over real connections to a service and a card
 * terminal that are started here, and spoils those connections as the day's weather says.
 * `openRealDevices` signs in once and points the shared client at that service; `terminalOf` then
 * gives each life its own driver to the one terminal. Card operations and comparisons queue in
 * `inTurn`, and `book` keeps whose money has moved. `begin` empties what the day before has left,
 * so it must come before a new day.
 */
import { setImmediate as turn } from 'node:timers/promises';
import { apiConnection } from '#api/client.ts';
import { ServicePath, type SignInAnswer } from '#api/contract.ts';
import { $requiredSum } from '#payments/model/payment.ts';
import { createSaleTerminal, type MoveAnswer, type SaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { qrPaymentActions, qrPaymentSlice } from '#screens/sale/payment/qr/state/qr-payment.ts';
import { applySettings, createRetailSettings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { startService } from '../../stand-ins/service/service.ts';
import { ACCOUNTS } from '../../stand-ins/service/sessions.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';
import { type CardBook, type CardMove, createComparisons } from './card-terminal.ts';
import type { Life, Outside } from './outside.ts';
import { untilSold } from './program.ts';
import type { Random } from './random.ts';

export type RealDevices = Awaited<ReturnType<typeof openRealDevices>>;

/** The register's own drivers, each with its device or service at the other end of a real connection. */
export async function openRealDevices() {
  const [service, terminal] = await Promise.all([startService(), startTerminal()]);
  apiConnection.send = fetch;
  applySettings(createRetailSettings({ apiHostname: service.host }));
  // Goes by plain `fetch`, as the client has no token yet; the token in the answer authorizes its
  // later requests.
  const signIn = await fetch(`http://${service.host}/api/posap/1.0/${ServicePath.signIn}`, {
    method: 'POST',
    body: JSON.stringify(ACCOUNTS[0]),
  });
  apiConnection.authorization = `Bearer ${((await signIn.json()) as SignInAnswer).token}`;

  const moves: CardMove[] = [];
  const comparisons = createComparisons();
  /** The terminal does one thing at a time. */
  const inTurn = oneByOne();
  /** Keeps in whose name its book has changed. */
  async function noted<T>(id: string, work: () => Promise<T>): Promise<T> {
    // An answer may be lost though the card was charged, so the book goes by the terminal's own
    // total before and after. A rise of 500 is noted as 500, a fall as -500, no change not at all.
    // This holds only while nothing else moves money, so it must run within `inTurn`.
    const before = terminal.charged();
    const answer = await work();
    const sum = terminal.charged() - before;
    if (sum !== 0) moves.push({ id, sum });
    return answer;
  }
  const driver = new UnitodiDriver(terminal.connection, fetch);
  const book: CardBook = {
    moves,
    ...comparisons,
    giveBackInMenu: (id, sum) =>
      inTurn(async () => {
        terminal.giveBackInMenu(sum);
        moves.push({ id, sum: -sum });
      }),
  };
  /** The terminal may still compare its totals when the day is over. */
  let comparing: Promise<unknown> = Promise.resolve();
  async function compare() {
    const compared = inTurn(() => driver.resultsRevise());
    // Queued and noted before the first `await`, so `begin` sees a comparison as soon as it is
    // called. `allSettled` keeps the earlier ones in the chain and doesn't reject when one fails.
    comparing = Promise.allSettled([comparing, compared]);
    const answer = await compared;
    // Takes the first figure after the word on the slip and turns it into kopecks: `Итого: 4.35`
    // gives 435. Without the rounding it would be 434.99999999999994.
    comparisons.add(answer.receiptData, Math.round(Number(/Итого[^\d-]*(\S+)/.exec(answer.receiptData!)![1]) * 100));
    return answer;
  }

  function terminalOf(life: Life, { weather }: Outside, random: Random): SaleTerminal {
    const { live } = life;
    const edge = createSaleTerminal(new UnitodiDriver(terminal.connection, fetch), 'unitodi');
    async function reach(work: () => Promise<MoveAnswer>) {
      live();
      const { lose, refuse } = weather();
      // Each fault is drawn by itself, as 0 or 1, so several can meet in one operation.
      const once = (share: number) => Number(random.chance(share));
      terminal.control({
        cut: once(lose),
        mute: once(lose),
        lose: once(lose),
        decline: once(refuse),
        busy: once(refuse),
      });
      const answer = await work();
      // A fault that this operation didn't meet must not wait for the next one, such as a
      // comparison, which sets no weather of its own.
      terminal.control({ cut: 0, mute: 0, lose: 0, decline: 0, busy: 0 });
      live();
      return answer;
    }
    return {
      ask: (request) => inTurn(() => reach(() => edge.ask(request))),
      move: (request) => inTurn(() => reach(() => noted(request.id, () => edge.move(request)))),
    };
  }

  const { showQr, pollStatus, cancel, reset } = qrPaymentActions;
  const stateNow = () => qrPaymentSlice.selectors.all(appStore.getState());

  /** The customer pays the code, or thinks better of it; the cashier closes the window when it takes too long. */
  async function payByCode({ weather }: Outside, random: Random) {
    const lose = () => random.chance(weather().lose);
    // Drawn anew before each request: one fault, or an empty list, which also clears a fault that
    // hasn't struck yet.
    const spoil = () => service.control({ faults: lose() ? [{ path: 'payment/qr', times: 1, fault: 'lost' }] : [] });
    spoil();
    await appStore.dispatch(showQr($requiredSum.getState()));
    const { qrData } = stateNow();
    for (let poll = 0; poll < 3 && stateNow().status === 'WAITING_FOR_PAYMENT'; poll += 1) {
      const { paymentId } = qrData!;
      // With a chance of 0.4 before each poll, about one code in five is still unpaid after three
      // (0.6 * 0.6 * 0.6 = 0.216). The payment can stand although the poll that would tell of it
      // is spoiled. `cancel` follows in either case.
      if (random.chance(0.4)) service.control({ qr: { paymentId, status: 'SUCCESS' } });
      spoil();
      await appStore.dispatch(pollStatus());
    }
    spoil();
    await appStore.dispatch(cancel());
    appStore.dispatch(reset());
    await untilSold();
  }

  return {
    terminalOf,
    book,
    compare,
    payByCode,
    /** A new day: yesterday's money is counted. */
    async begin() {
      // Those of several shifts wait for each other.
      for (let last: typeof comparing | undefined; last !== comparing; await turn()) {
        // A comparison begun during the wait puts a new promise in `comparing`, so the loop goes
        // round until it finds the one it has just awaited.
        last = comparing;
        await last;
      }
      terminal.payments.clear();
      // Emptied in place, since `book.moves` is this same array.
      moves.length = 0;
      comparisons.forget();
      service.qrPayments.clear();
      service.control({ faults: [] });
    },
    /** What was paid by code, beside what the till has sold so; in kopecks. */
    paidByCode(sales: readonly Sale[]): [paid: number, sold: number] {
      const sold = sales.flatMap(({ payments }) => payments).filter(({ way }) => way === 'qr');
      const total = (sums: readonly number[]) => sums.reduce((sum, one) => sum + one, 0);
      // A code that was shown but not paid counts for nothing.
      const paid = [...service.qrPayments.values()].filter(({ status }) => status === 'SUCCESS');
      return [total(paid.map(({ amount }) => amount)), total(sold.map(({ sum }) => sum))];
    },
    async close() {
      await Promise.all([service.stop(), terminal.stop()]);
    },
  };
}
