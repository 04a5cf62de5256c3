/*
 * Puts receipts aside and brings them back over a test database, and checks that rows, buyer,
 * contact, discounts, cash and waiting codes stay with the right receipt. openDesk builds a fresh
 * shop, database and desk for each test, and changes to the open receipt mostly go through inTurn,
 * so that they queue up behind each other. The payment state belongs to its module and outlives a
 * test, which is why several tests close, reset or forget what they have opened.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { bringAgain } from '#payments/model/brought.ts';
import { $echequeTarget } from '#payments/model/echeque.ts';
import {
  $cashTaken,
  cashBrought,
  closePayment,
  forgetBuyer,
  openPayment,
  payWithEchequeFx,
  resetPayment,
  showUnfinished,
} from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { Quantity } from '#receipt/counters.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { openShop, product } from '#receipt/test-shop.fixture.ts';
import { type DemandCounterparty, LocalCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { kopecks } from '#shared/domain/money.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { createAgreedDiscounts } from './agreed-discounts.ts';
import { createArrivals } from './arrivals.ts';
import { createDeferredReceiptManager } from './deferred-receipt-manager.ts';
import { createPutAside } from './put-aside.tsx';
import type { ReceiptStore } from './receipt-store.ts';
import { createTurns } from './receipt-turns.ts';
import { createReceiptCodes } from './waiting-codes.ts';

// The rest of the module stays real; only the message to the cashier becomes a spy, which keeps
// its calls from one test to the next.
vi.mock('../tell-cashier.ts', async (load) => ({ ...(await load<object>()), tellOfReceipt: vi.fn() }));
vi.mock('#storage/page/daos.ts', () => ({ goods: { selectByIds: async () => [], items: async () => [] } }));

/**
 * A promise given as shownBuyer stands for a buyer who is still being looked up while the receipt
 * is put aside.
 */
async function openDesk(shownBuyer?: Promise<DemandCounterparty>) {
  const database = openTestDatabase();
  onTestFinished(() => database[Symbol.dispose]());
  const shop = openShop();
  const listeners = new Set<() => void>();
  const { inTurn, ...turns } = createTurns(() => [...listeners].forEach((tell) => void tell()), shop.receipt);
  const manager = await createDeferredReceiptManager(database);
  const receipt = {
    ...turns,
    getState: shop.receipt,
    // Set.add returns the set, which is truthy, so the expression yields the function that
    // unsubscribes.
    subscribe: (listener: () => void) => listeners.add(listener) && (() => listeners.delete(listener)),
    // Hands the shop to each change as its operations, as the desk expects of the store, while the
    // plain inTurn returned to the tests takes a callback without arguments.
    inTurn: (change: (operations: typeof shop) => unknown) => inTurn(() => change(shop)),
  } as unknown as ReceiptStore;
  const discounts = createAgreedDiscounts(receipt, shop.host.ac.discountManager);
  const scanned: string[] = [];
  const desk = createPutAside(
    receipt,
    manager,
    () => shownBuyer,
    discounts,
    async (code) => scanned.push(code),
  );
  const scan = (price: number) => inTurn(() => shop.addPosition(product({ price }), new Quantity(new Decimal(1))));
  return { database, shop, turns, inTurn, manager, desk, scan, scanned, discounts };
}

test('what is scanned while another receipt is brought back stays with one of the two', async () => {
  const { shop, turns, inTurn, manager, desk, scan } = await openDesk();
  await scan(1);
  await desk.putAside();
  // Not awaited, so that the scans below fall between the steps of bringing the receipt back.
  const goesOn = desk.goOnWith(manager.list()[0]!);
  for (let price = 20; price < 23; price++) {
    await scan(price);
    await new Promise(setImmediate);
  }
  await goesOn;
  // The kept sums are in kopecks and the open amount in roubles. 1 + 20 + 21 + 22 = 64, so a scan
  // that was lost or counted twice would change the total, whichever receipt it went to.
  const all = [...manager.list().map(({ sum }) => sum / 100), shop.receipt().amount().toNumber()];
  expect(all.reduce((total, sum) => total + sum)).toBe(64);

  // Beside another table's receipt, the cashier must read whose payment is open.
  await inTurn(() => shop.setDescription('Стол 5'));
  turns.hold(true);
  await expect(desk.goOnWith(manager.list()[0]!)).rejects.toThrow('«Стол 5»');
});

test('a receipt that is sold by itself while the cashier calls it back stays away', async () => {
  const { shop, inTurn, manager, desk, scan } = await openDesk();
  await scan(100);
  await desk.putAside();
  const [kept] = manager.list();
  const goOn = async () => ({ kind: 'refused', advice: '' }) as const;
  // The payment becomes unfinished only 50 ms into this turn, after goOnWith has been called. A
  // look at the payment stage before queueing would miss it, so the refusal has to come from a
  // later look.
  const begun = inTurn(async () => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    showUnfinished({ kind: 'unfinished', about: '', advice: '', goOn });
  });
  await expect(desk.goOnWith(kept!)).rejects.toThrow();
  await begun;
  resetPayment();
  // The drop is queued ahead of goOnWith, so the text in the cashier's hands is of a receipt that
  // no longer waits, and loading it would sell the goods twice.
  const sold = inTurn(() => manager.drop(kept!.receipt));
  await desk.goOnWith(kept!);
  await sold;
  expect(shop.receipt().positions).toEqual([]);
});

test('cash that is told of after the rows were written down is kept with them', async () => {
  const { database, scan } = await openDesk();
  await scan(100);
  // The row with the empty id holds everything about the receipt but its positions. A field that
  // was never set is absent from its JSON and reads as null.
  const kept = () => database.all("SELECT obj ->> '$.cash' AS cash FROM open_receipt WHERE id = ''", []);
  // Waits for the first write to land; otherwise a single write could carry both the rows and the
  // cash, and prove nothing about cash that comes later.
  await vi.waitFor(async () => expect(await kept()).toEqual([{ cash: null }]));
  cashBrought(3000);
  await vi.waitFor(async () => expect(await kept()).toEqual([{ cash: 3000 }]));
});

test('a receipt whose payment came to nothing is on the disk again before the cashier has read why', async () => {
  const { database, scan } = await openDesk();
  await scan(100);
  const kept = async () => (await database.all("SELECT 1 FROM open_receipt WHERE id = ''", [])).length;
  await vi.waitFor(async () => expect(await kept()).toBe(1));
  // Clears the stored receipt as a sale that takes it over would, and then refuses, so the record
  // can be there again only if it is written anew.
  const sell = async () => {
    await database.batch([{ sql: 'DELETE FROM open_receipt', params: [] }]);
    return { kind: 'refused', advice: 'Нет бумаги' } as const;
  };
  openPayment(paymentOrder({ sum: kopecks(10_000), sell }));
  // Only setTimeout is faked, and nobody advances it: a write put off by a timer would never
  // happen. setImmediate stays real, so the loop below can let the database work finish.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await payWithEchequeFx({ cash: 10_000, noncash: 0, debtSum: 0 });
  for (let turn = 0; turn < 10; turn++) await new Promise(setImmediate);
  expect(await kept()).toBe(1);
  closePayment();
});

test('the contact for the electronic receipt waits with the receipt, and goes to no other customer', async () => {
  const { shop, inTurn, manager, desk, scan } = await openDesk();
  await scan(100);
  const contact = { type: 'PHONE', value: '+79161234567' } as const;
  bringAgain({ contact });
  await desk.putAside();
  // Called between putting aside and going on, so that the contact found afterwards is the one
  // that came back with the receipt.
  forgetBuyer();
  await desk.goOnWith(manager.list()[0]!);
  expect($echequeTarget.getState()).toEqual(contact);
  await inTurn(() => shop.reset(true));
  forgetBuyer();
});

test('whoever hears of an unsold receipt that waits also hears of the cash given for it', async () => {
  const { shop, desk, scan } = await openDesk();
  await scan(100);
  // 10,000 kopecks are the 100,00 that the message must name.
  await desk.keepUnsold(writeReceipt(shop.receipt() as OpenReceipt), { cash: kopecks(10_000) });
  const content = expect.stringMatching(/ждёт в меню .* уже дал наличными 100,00/);
  await vi.waitFor(() => expect(tellOfReceipt).toHaveBeenCalledWith(expect.objectContaining({ content })));
});

test('goods behind a window come into the receipt that was open when the program ended', async () => {
  const { database, scan, desk, scanned } = await openDesk();
  await scan(100);
  // One row for the receipt itself and one for its single position; both must be on the disk
  // before the next start can find them.
  await vi.waitFor(async () => expect(await database.all('SELECT * FROM open_receipt', [])).toHaveLength(2));
  const keep = createReceiptCodes(database);
  let isOpen = false;
  const { come, goOn } = createArrivals<string>({
    isOpen: () => isOpen,
    takeOver: async () => !isOpen,
    async bring(code) {
      // Only milk opens a window; whatever comes while it is open has to wait.
      isOpen = code === 'milk';
      return isOpen ? 'asked' : 'added';
    },
    onWaiting() {},
    keep,
  });
  for (const code of ['milk', 'bread']) await come(async () => code);
  isOpen = false;
  await goOn();
  // Salt is added at once. Milk opens the window again, so tea and bread wait behind it, and these
  // three are what is left when the program ends. The earlier milk and bread are settled and must
  // not return.
  for (const code of ['salt', 'milk', 'tea', 'bread']) await come(async () => code);
  // A second manager over the same database plays the next start of the program, and leftOpen is
  // the receipt it finds there.
  const { leftOpen } = await createDeferredReceiptManager(database);
  await desk.goOnWith(leftOpen!);
  expect(scanned).toEqual(['milk', 'tea', 'bread']);
  expect(await database.all('SELECT * FROM waiting_code', [])).toEqual([]);
});

const collector = { kind: 'online', id: '1', name: 'Ким', hasBonus: true, counterparty: {} };

test.each([
  ['has been named', false],
  ['is still looked up', true],
])('what was agreed before the buyer with points, who %s, waits with the receipt', async (_, isLookedUp) => {
  const buyer = collector as unknown as DemandCounterparty;
  const { shop, inTurn, manager, desk, scan, discounts } = await openDesk(
    isLookedUp ? Promise.resolve(buyer) : undefined,
  );
  await scan(100);
  await scan(200);
  await inTurn(() => {
    const row = shop.receipt().positions[0] as OfflinePosition;
    return shop.updatePosition(0, withFields(row, { discount: { type: 'ABSOLUTE', value: new Decimal(40) } }));
  });
  discounts.select(10, 'PERCENT');
  // select isn't awaited; an empty turn ends only after the turns queued before it, so the amount
  // read next includes the discount.
  await inTurn(() => {});
  const agreed = Number(shop.receipt().amount());
  if (!isLookedUp) await discounts.nameBuyer(buyer);
  await desk.putAside();
  await scan(5);
  await desk.goOnWith(manager.list()[0]!);
  expect([shop.receipt().kind, Number(shop.receipt().amount())]).toEqual(['OnlineReceipt', 300]);
  await discounts.nameBuyer();
  // The row's 40 goes first, then 10 percent: (100 - 40) × 0.9 + 200 × 0.9 = 54 + 180 = 234. While
  // the buyer with points is named the amount is the plain 300, and without him the agreed
  // discounts must come back.
  expect([agreed, Number(shop.receipt().amount())]).toEqual([234, 234]);
});

test('a banknote that a receipt came to nothing with waits with it, also when its payment is still open', async () => {
  const { shop, desk, manager, scan } = await openDesk();
  await scan(100);
  const sell = async () => ({ kind: 'refused', advice: 'Нет бумаги' }) as const;
  openPayment(paymentOrder({ sum: kopecks(10_000), sell }));
  await payWithEchequeFx({ cash: 15_000, noncash: 0, debtSum: 0 });
  await desk.putAside();
  closePayment();
  // The whole 150,00 that was handed over is kept, not the 100,00 due, and the till's own count
  // returns to zero so that the next customer isn't credited with it.
  expect([manager.list()[0]?.cash, $cashTaken.getState(), shop.receipt().positions]).toEqual([15_000, 0, []]);
});

test('who has shown his card before a return still buys when that is given up, and nobody is taken for him', async () => {
  const { shop, inTurn, manager, desk, scan } = await openDesk();
  const buyer = new LocalCounterparty({ id: '1', name: 'Ким' });
  // Puts aside what is open and starts a return in the same step; reset(false) opens an empty
  // return.
  const bringBack = () => desk.putAside((operations) => operations.reset(false));
  const name = () => shop.receipt().counterparty?.name;
  await scan(1);
  await desk.putAside();
  await inTurn(() => shop.selectCounterparty(buyer));
  await bringBack();
  await scan(2);
  expect(name()).toBeUndefined();
  await inTurn(() => shop.reset(true));
  // The return was given up, so the buyer from before it is named again, a little after the reset
  // rather than within it.
  await vi.waitFor(() => expect(name()).toBe('Ким'));

  await bringBack();
  // Here the cashier goes on with a receipt that was put aside before the card was shown, so its
  // customer must stay unnamed.
  await desk.goOnWith(manager.list()[0]!);
  await inTurn(() => {});
  expect([name(), shop.receipt().positions.length]).toEqual([undefined, 1]);

  await inTurn(() => shop.reset(true));
  await inTurn(() => shop.selectCounterparty(buyer));
  await bringBack();
  await scan(2);
  // This return is carried through to the end. The receipt is reset to a sale just as when a
  // return is given up, but the payment is done, so the buyer must not come back.
  const sell = async () => {
    await inTurn(() => shop.reset(true));
    return { kind: 'done', isDemand: false, sum: kopecks(200), paid: [], change: kopecks(0) } as const;
  };
  openPayment(paymentOrder({ isDemand: false, sum: kopecks(200), sell }));
  await payWithEchequeFx({ cash: 200, noncash: 0, debtSum: 0 });
  closePayment();
  await inTurn(() => {});
  expect(name()).toBeUndefined();
});

test('a receipt that waits for a return is told of after the last one, and not where the cashier has gone on with it', async () => {
  const { shop, inTurn, manager, desk, scan } = await openDesk();
  // The spy is shared with the earlier tests, so their calls are cleared before counting.
  const told = vi.mocked(tellOfReceipt).mockClear();
  // Lets pending callbacks run and then waits for the turns they have queued; without it, the
  // checks that nothing was told could pass too early.
  const settled = () => new Promise(setImmediate).then(() => inTurn(() => {}));
  const bringBack = () => desk.putAside((operations) => operations.changeMode(false));
  await scan(1);
  await bringBack();
  await desk.goOnWith(manager.list()[0]!);
  await settled();
  await desk.putAside();
  await settled();
  expect(told).not.toHaveBeenCalled();

  await desk.goOnWith(manager.list()[0]!);
  await bringBack();
  // The sale mode lasts for a single turn before the next return begins, so the message has to
  // hold off until no return follows.
  await Promise.all([true, false].map((isDemand) => inTurn(() => shop.changeMode(isDemand))));
  await settled();
  expect(told).not.toHaveBeenCalled();
  await inTurn(() => shop.changeMode(true));
  await settled();
  expect(told).toHaveBeenCalledOnce();
});
