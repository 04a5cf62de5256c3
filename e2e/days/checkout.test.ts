import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type RecalcRequest, ServicePath } from '#api/contract.ts';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import { DeviceNotFound, OutOfPaperException } from '#fiscal/errors.ts';
import type { FiscalParams, LastReceipt } from '#fiscal/records.ts';
import { $giftCard, giftCardSlice } from '#payments/giftcards/state.ts';
import { getBrought } from '#payments/model/brought.ts';
import * as echeque from '#payments/model/echeque.ts';
import {
  $cashTaken,
  $order,
  $requiredSum,
  $stage,
  closePayment,
  finishFx,
  payWithEchequeFx,
} from '#payments/model/payment.ts';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { offlineToOnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { type OfflineReceipt, OnlineReceipt } from '#receipt/receipts.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import type { AskCashier } from '#sales-core/ask-cashier.ts';
import { insertDocument } from '#sales-core/journal/documents.ts';
import { findLeftReceipt, type ReceiptLeft } from '#sales-core/journal/notices.ts';
import { saveShift } from '#sales-core/journal/shifts.ts';
import { findLeftReceipts } from '#sales-core/till/register/left-receipts.ts';
import { LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { kopecks } from '#shared/domain/money.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { within } from '#shared/utils/within.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { recalculate as reckon } from '../../stand-ins/service/loyalty.ts';
import { goods } from './goods.ts';
import openSale from './open-sale-1.json' with { type: 'json' };
import type { Life } from './outside.ts';
import { findDifferences } from './play-day.ts';
import {
  add,
  closeTill,
  database,
  left,
  moveTill,
  openTill,
  outside,
  payCash,
  prepay,
  program,
  showCode,
  startTill,
} from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

test('the contact of a buyer who leaves without his goods gets nobody else’s receipt', async () => {
  await add();
  await program.openPayment();
  echeque.setTab('PHONE');
  echeque.targetInputChanged({ target: { value: '+79161234567' } });
  // Closing the payment must keep the contact, since the same buyer may come back to it; both
  // places that hold it are checked. Only `reset`, which starts another receipt, empties them.
  closePayment();
  const contact = { type: 'PHONE', value: '+79161234567' };
  expect([echeque.$echequeTarget.getState(), getBrought()]).toMatchObject([contact, { contact }]);
  await program.shop.reset(true);
  expect([echeque.$echequeTarget.getState(), getBrought().contact]).toEqual([null, undefined]);
});

test('a payment knows what gift cards have paid here and the service hasn’t heard of', async () => {
  // With every post refused, the document committed below stays in the journal unsent, and its
  // gift card sum has to be counted from there.
  await startTill({ ...outside.begin(), post: () => Promise.reject(new Error('нет связи')) });
  // The card is keyed by its name and the sum is in kopecks: 5000 spent earlier must turn up in
  // the order as `{ 7: 5000 }`.
  const body = { giftCards: [{ name: '7', sum: 5000 }] };
  await program.journal.commit(insertDocument({ id: 'earlier', type: ServicePath.sale, body }));
  await add();
  await program.openPayment();
  expect($order.getState()?.spentCards).toEqual({ 7: 5000 });
});

test('whose points another receipt has taken hears what he pays now, and earns some when none are left', async () => {
  // `recalculate` closes over this variable and reads it at each request, so assigning it later
  // changes what the service answers without another `startTill`.
  let balance = 50;
  const recalculate = async (request: RecalcRequest) => {
    const bonus = { programId: '', programName: '', balance };
    return reckon(
      request,
      { id: '', name: '', meta: { type: 'counterparty', id: '', idType: 'native' }, bonus },
      false,
      () => 0,
    );
  };
  await startTill({ ...outside.begin(), recalculate });
  await add();
  const buyer = { id: createId('native', 'b'.padEnd(36, '0'), 'Counterparty'), name: 'Гусев', bonus: {} };
  await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
  // Fixes 50 points on the receipt while the balance is still 50. The payments opened below are
  // compared with this number.
  await program.shop.recalc('SPEND');
  const told: unknown[] = [];
  // The loop assigns the outer `balance`, not a new variable. The receipt costs 100,00: with 20
  // points left 80,00 is due, with none the full 100,00, and then 5 points are earned. The third
  // advice still says 50 and not 20, so opening a payment doesn't replace the number that the
  // receipt was reckoned with.
  for (balance of [50, 20, 0]) {
    await program.openPayment();
    const stage = $stage.getState();
    told.push([stage.kind === 'choosing' && stage.advice, $order.getState()?.bonus?.bonusToEarn]);
    closePayment();
  }
  expect(told).toEqual([
    [undefined, 0],
    ['Спишется 20 баллов, а не 50: больше списать нельзя. К оплате 80,00.', 0],
    ['Спишется 0 баллов, а не 50: больше списать нельзя. К оплате 100,00.', 5],
  ]);

  // Spent at another till while the payment stood open.
  const showQr = () => expect($order.getState()!.qr!.checkGoods(undefined)).rejects.toThrow('Чек изменился');
  // Cash and the QR code have to notice the change alike. `payCash` itself resolves and leaves a
  // closed payment behind, while `checkGoods` rejects, which is why `showQr` wraps the
  // expectation.
  for (const pay of [payCash, showQr]) {
    balance = 20;
    await program.shop.recalc('SPEND');
    await program.openPayment();
    // The same check passes while the balance is unchanged, so the refusal that follows comes from
    // the points alone.
    await $order.getState()!.qr!.checkGoods(undefined);
    expect($stage.getState().kind).toBe('choosing');
    balance = 0;
    await pay();
    expect([$stage.getState().kind, await program.journal.recentSales(1)]).toEqual(['closed', []]);
  }
});

test('a typed price that goods have never had is asked about before it leaves the drawer', async () => {
  const asked: string[] = [];
  // `void` makes the answer undefined, which is no assent: a payment that needs a yes can't go on,
  // yet the question is recorded.
  const askCashier: Life['askCashier'] = async ({ title }) => void asked.push(title);
  await startTill({ ...outside.begin(), askCashier });
  const bought = goods()[1]!;
  const open = async (isDemand: boolean, price: number) => {
    await program.shop.reset(isDemand);
    await program.shop.addPosition(bought, new Quantity(decimal(1)), undefined, undefined, decimal(price));
    await program.openPayment();
  };
  // It was dearer once.
  await open(true, 120);
  await payCash();
  closePayment();
  await open(false, 1000);
  // `\s` is there for the separator of thousands, which needn't be an ordinary space.
  const isDear = expect.stringMatching(/^Вернуть 1\s000,00 за/);
  // `splice(0)` returns the questions and empties the list at once, so that the next comparison
  // starts from nothing. The first question gets no yes and the price is asked about next; without
  // a yes to that one the payment closes.
  expect([$stage.getState().kind, asked.splice(0)]).toEqual(['closed', ['Возврат по этому чеку?', isDear]]);
  // 120 was really paid in the sale above, so this return reaches the choice of payment without a
  // question, though the goods cost less now.
  await open(false, 120);
  expect([$stage.getState().kind, asked]).toEqual(['choosing', []]);
});

test('what comes back without a receipt brings what was paid for it, sale by sale', async () => {
  const asked: string[] = [];
  // `push` returns the new length, so the answer is always true. What is kept is the number after
  // "№", the receipt that the return is offered against.
  const askCashier: Life['askCashier'] = async ({ details }) => asked.push(details!.match(/№ (\S+)/)![1]!) > 0;
  await startTill({ ...outside.begin(), askCashier });
  const [bread, butter, cheese] = goods();
  type Row = [item: typeof bread, quantity: number, price?: number];
  // Sells or returns the rows, pays in cash and answers the sum due followed by the receipts asked
  // about. The sum has to be read after `openPayment`, which may reprice the rows, and before the
  // payment is closed.
  const open = async (isDemand: boolean, ...rows: Row[]) => {
    await program.shop.reset(isDemand);
    for (const [item, quantity, price] of rows) {
      // An undefined price leaves the goods at their ordinary one; a given price stands for what
      // was typed by hand.
      const own = price === undefined ? undefined : decimal(price);
      await program.shop.addPosition(item!, new Quantity(decimal(quantity)), undefined, undefined, own);
    }
    await program.openPayment();
    const due = $requiredSum.getState();
    await payCash();
    closePayment();
    return [due, ...asked.splice(0)];
  };
  // The sales are numbered in the order of these calls, 1-1 to 1-4, and the expectations below
  // name them by that number. Adding or moving one changes the others.
  await open(true, [butter, 1, 150]);
  await open(true, [butter, 1]);
  await open(true, [bread, 2, 10]);
  // The cheese is sold as 1.237 and comes back as 1.24. The return brings 1.237 × 300 = 371,10,
  // that is 37_110, and not the 372,00 that the weight on the scales would make.
  await open(true, [cheese, 1.237, 300], [bread, 1, 15]);
  // Whoever paid more before the price went down isn't here.
  expect(await open(false, [butter, 1])).toEqual([9999]);
  // Receipt 1-4 has one bread at 15,00, and that is all the return brings: 1500. The other two
  // breads and the butter are not in the sum.
  expect(await open(false, [bread, 3], [butter, 1])).toEqual([1500, '1-4']);
  // The bread of 1-4 has been returned by now, so the next search reaches back to 1-3, where two
  // at 10,00 make 2000.
  expect(await open(false, [bread, 2])).toEqual([2000, '1-3']);
  // One sale may hold the same goods in two rows with different prices. Returning a single bread
  // brings 500, the price of the row at 5,00.
  await open(true, [bread, 1, 5], [bread, 1]);
  expect(await open(false, [bread, 1])).toEqual([500, '1-9']);
  // These scales show a little more.
  expect(await open(false, [cheese, 1.24])).toEqual([37_110, '1-4']);
});

test('a return names its receipt as the paper does, also where another register has printed the earlier shifts', async () => {
  const asked: (string | undefined)[] = [];
  // Always true, as `push` never returns 0: the cashier agrees to whatever receipt is offered.
  const askCashier: Life['askCashier'] = async ({ details }) => asked.push(details) > 0;
  await startTill({ ...outside.begin(), askCashier });
  // A closed shift number 5 in the journal makes the next one the sixth there, while the register
  // begins its own count at 1. Hence the question names the sale 1-1, as printed, and the return's
  // document is 6-2. It has to be committed before the first sale opens a shift.
  await program.journal.commit(saveShift({ id: 'former', number: 5, openedAt: 1, closedAt: 2 }));
  for (const [isDemand, price] of [
    [true, 120],
    [false, 110],
  ] as const) {
    await program.shop.reset(isDemand);
    await program.shop.addPosition(goods()[1]!, new Quantity(decimal(1)), undefined, undefined, decimal(price));
    await program.openPayment();
    await payCash();
    closePayment();
  }
  const [back] = await program.journal.recentDeals(1);
  expect([asked, back!.body.document.name]).toEqual([[expect.stringMatching(/^№ 1-1 /)], '6-2']);
});

test('a return that is called off while the marking system looks for its sale is asked about no more', async () => {
  const askCashier = vi.fn(async () => undefined);
  const isWanted = vi.fn(() => true);
  // The search itself turns `isWanted` to false, which puts the calling off exactly between the
  // start of the search and the question after it. `openPayment` must therefore ask `isWanted`
  // again once the search has ended.
  const findOnSale = async () => void isWanted.mockReturnValue(false);
  await startTill({ ...outside.begin(), askCashier, findOnSale });
  await program.shop.reset(false);
  await program.add(goods()[4]!, new Marks([Mark.from('code')]));
  await program.openPayment(isWanted);
  expect([isWanted(), askCashier.mock.calls]).toEqual([false, []]);
});

test('a receipt whose card may have been charged is not cleared without a word of it', async () => {
  // The terminal neither confirms nor refuses, at the payment and when asked later, so whether
  // 100,00 has been charged stays open.
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    ask: async () => ({ kind: 'unknown', advice: '', isUnderWay: true }),
  };
  await startTill({ ...outside.begin(), terminal, askCashier: async () => false });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  closePayment();
  // Closing the payment doesn't settle the doubt, so the warning must outlive it. After `reset`
  // the new receipt has no such payment and nothing is warned of.
  expect(await program.warnOfClearing()).toContain('С карты могли списаться 100,00');
  await program.shop.reset(true);
  await add();
  expect(await program.warnOfClearing()).toBeUndefined();
});

test('a sale on credit, which stands on no receipt, tells what was taken off it', async () => {
  await add();
  await program.shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(12.5) });
  await program.openPayment();
  // 100,00 less 12,50 is 87,50, all of it owed. No receipt is printed, so the discount of 1250 has
  // to be found in the body of the sale.
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 8750 });
  const [sale] = await program.journal.recentSales(1);
  expect([sale!.receipts, sale!.body.discounts]).toEqual([[], [1250]]);
});

test.each([
  ['its sale is known', true, []],
  ['nobody has named the buyer', false, ['Возврат по этому чеку?']],
])('what was sold on credit brings no cash unasked while its buyer owes, though %s', async (_, isKnown, before) => {
  const asked: string[] = [];
  // Agrees to the first 1 + `before.length` questions and refuses the next. In both rows of the
  // table the refused one is the last, about the debt, so cash would leave only after a yes to it.
  const askCashier: Life['askCashier'] = async ({ title }) => asked.push(title) <= 1 + before.length;
  await startTill({ ...outside.begin(), askCashier });
  const id = createId('native', 'b'.padEnd(36, '0'), 'Counterparty');
  const buyer = new LocalCounterparty({ id, name: 'Гусев' });
  // The buyer is written straight into the table, so the till finds him there as one it has
  // already loaded.
  await database.run('INSERT INTO counterparty (id, json_version, load_version, name, obj) VALUES (?, 1, 1, ?, ?)', [
    ...[id, buyer.name, JSON.stringify(buyer.counterparty)],
  ]);
  await add(goods()[1]);
  await program.shop.selectCounterparty(buyer);
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: $order.getState()!.sum });
  const [sale] = await program.journal.recentSales(1);
  await program.shop.reset(false);
  await add(goods()[1]);
  // A receipt that carries the sale and the buyer spares the question which sale is returned.
  // Without them the sale must be found and confirmed first, and the debt comes to light only
  // then.
  const named = { returnedSaleId: sale!.id, counterparty: buyer };
  if (isKnown) await program.shop.host.setState(withFields(program.shop.receipt() as OfflineReceipt, named));
  await program.openPayment();
  const expected = ['Записать в долг?', ...before, 'Покупатель должен 99,99'];
  expect([asked, $stage.getState().kind]).toEqual([expected, 'closed']);
});

test('nobody owes money of whom the service hasn’t heard, and it hears as soon as it can', async () => {
  let isAway = true;
  // `isAway` is read at each call, so setting it to false brings the service back for the running
  // till.
  const post = async () => (isAway ? Promise.reject(new Error('нет связи')) : undefined);
  const asked: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => void asked.push(title);
  await startTill({ ...outside.begin(), post, askCashier });
  const uuid = 'b'.padEnd(36, '0');
  // The document has the same uuid as the buyer's `sync` id below. While it waits in the journal,
  // the service can't know him, and the debt has to wait too.
  await program.journal.commit(insertDocument({ id: uuid, type: ServicePath.counterparties, body: {} }));
  await add();
  await program.shop.selectCounterparty(
    new LocalCounterparty({ id: createId('sync', uuid, 'Counterparty'), name: 'Гусев' }),
  );
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 10_000 });
  expect($stage.getState()).toMatchObject({
    kind: 'choosing',
    advice: expect.stringMatching(/^Гусев: в долг можно, когда/),
  });
  // The refusal comes before the question: the cashier isn't asked to confirm a debt that can't be
  // taken.
  expect(asked).toEqual([]);
  isAway = false;
  // This attempt gets the waiting document through, so the question is reached. Its answer is
  // undefined, so no debt is made and the order can still be paid in cash.
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 10_000 });
  expect(asked).toEqual(['Записать в долг?']);
  await payCash();
  expect($stage.getState().kind).toBe('thanks');
});

test('an order whose rows cost less than was paid for it in advance is not opened for payment', async () => {
  await add();
  const { host } = program.shop;
  const receipt = program.shop.receipt();
  if (receipt.kind !== 'OfflineReceipt') throw new Error(receipt.kind);
  // 150,00 is prepaid for rows of 100,00, and the error names the 50,00 between them.
  await host.setState(withFields(receipt, { prepaidSum: new Cash(decimal(150)) }));
  await expect(program.openPayment()).rejects.toThrow('50,00');
  expect($stage.getState().kind).toBe('closed');
});

test.each([
  ['sold at another till', { isSold: true, prepaid: 0 }, /уже продан в другой кассе/],
  ['paid back', { prepaid: 2000 }, /^Предоплата.*40,00.*20,00/],
])('an order that was %s while its payment stood open takes no money', async (_, change, advice) => {
  await add();
  // `prepay` answers a function that changes the order outside the till afterwards. Calling it
  // after `openPayment` leaves the till with knowledge that is out of date.
  const tell = await prepay(4000);
  await program.openPayment();
  tell(change);
  await expect($order.getState()!.qr!.checkGoods([])).rejects.toThrow(advice);
  // Paying in cash doesn't throw but goes back to the choice with the same advice. The empty list
  // from `left` shows that no operation was begun.
  await payCash();
  expect([$stage.getState(), await left()]).toMatchObject([
    { kind: 'choosing', advice: expect.stringMatching(advice) },
    [],
  ]);
});

test('a receipt that is being edited again is not paid, though its sum is the same', async () => {
  await add();
  await program.openPayment();
  const { cashier, isDefaultCashier, isDemand, positions } = program.shop.receipt();
  // The rows are turned into online ones without a change of price or quantity, so a comparison of
  // sums alone wouldn't notice that this is another receipt.
  const rows = (positions as Parameters<typeof offlineToOnlinePosition>[0][]).map(offlineToOnlinePosition);
  await program.shop.host.setState(new OnlineReceipt({ cashier, isDefaultCashier, isDemand, positions: rows }));
  expect($stage.getState().kind).toBe('closed');
});

test('a sale that becomes a return is not paid any more, nor the other way round', async () => {
  await add();
  await program.openPayment();
  await program.shop.changeMode(false);
  expect($stage.getState().kind).toBe('closed');
  await program.openPayment();
  // The cashier takes the money while it is still on its way.
  const changed = program.inTurn(({ changeMode }) => changeMode(true));
  await payCash();
  await changed;
  expect([$stage.getState().kind, $order.getState(), await left()]).toEqual(['closed', null, []]);
});

test('why a payment can’t begin is told in the cashier’s words', async () => {
  // The rate makes the receipt unprintable, and this is found before the register is sent
  // anything.
  await add(product({ vat: 13 }));
  await program.openPayment();
  const told = { kind: 'choosing', advice: expect.stringContaining('ККТ не знает ставку НДС 13%.') };
  expect($stage.getState()).toMatchObject(told);
  await payCash();
  // Nothing was asked of the register: Enter tries again.
  expect($stage.getState()).toEqual({ ...told, isRefused: false });
});

test('money that is owed to a customer is asked about until somebody has given it, and leaves the drawer once', async () => {
  await add();
  await program.openPayment();
  await payCash();
  const asked: string[] = [];
  // `askCashier` reads this variable when it is called, so the loop below changes the answers by
  // assigning it.
  let answer: boolean | undefined;
  const askCashier: Life['askCashier'] = async ({ title }) => {
    asked.push(title);
    return answer;
  };
  await startTill({ ...outside.begin(), askCashier });
  // These goods can't be printed on a receipt, yet the code has taken 100,00 for them, so the
  // money has to go back.
  await add(product({ vat: 13 }));
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr: await showCode(10_000) });
  await finishFx('giveBack');
  // Each round is a restart with the notice still in the journal. Neither undefined nor false
  // removes it; only true does.
  for (answer of [undefined, false, true]) {
    await startTill({ ...outside.begin(), askCashier });
    // The power is cut as soon as the cash is booked.
    vi.spyOn(program.journal, 'answerNotice').mockRejectedValue(new Error('нет питания'));
    await program.recover();
    // Closing the shift asks once more. It also leaves no open shift for the cash given back in
    // the last round, which is why shift 2 is opened for it.
    if (answer === false) await program.closeShift();
    await vi.waitFor(async () => expect(await program.journal.notices()).toHaveLength(answer ? 0 : 1));
  }
  // The five are one from `giveBack`, one from each of the three starts and one from closing the
  // shift. How the money was returned is asked only after a yes.
  expect(asked.map((title) => title.replaceAll('\u00a0', ' '))).toEqual([
    ...Array(5).fill('Верните покупателю 100,00'),
    'Как вернули 100,00?',
    'Для этих наличных касса открыла смену № 2',
  ]);
  // The first sale put 100,00 in and the return took 100,00 out. Booking it twice would leave the
  // drawer below zero.
  expect(await program.journal.drawer()).toBe(0);
  await program.documents.send();
  const nobody = { cards: new Map(), agreements: new Map() };
  expect(await findDifferences(database, outside, nobody, undefined)).toEqual([]);
});

test('a sale whose shift is a day old is printed in the next one, and counts there', async () => {
  await add();
  await program.openPayment();
  const life = outside.begin();
  const asked: string[] = [];
  await startTill({
    ...life,
    askCashier: async ({ title }) => {
      asked.push(title);
      return true;
    },
  });
  await add();
  await program.openPayment();
  // The night passes with the payment already open, so the age of the shift has to be noticed when
  // the money is taken, not only when the payment is opened.
  outside.passNight();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Смена открыта больше суток']]);
  // The register's books and the journal are checked apart: printing in shift 2 while the sale is
  // booked in shift 1 would upset the totals of both.
  expect(outside.books.receipts.map(({ shift }) => shift)).toEqual([2]);
  const [sale] = await database.all(
    "SELECT shift.obj ->> 'number' AS number FROM operation JOIN shift ON shift.id = shift_id WHERE kind = 'sale'",
    [],
  );
  expect(sale).toEqual({ number: 2 });
});

test.each([
  ['renewed', true, 2],
  ['kept where the cashier wants that', false, 1],
])('yesterday’s shift is %s in Uzbekistan, where the module sells on in it', async (_, isRenewed, number) => {
  const before = Settings.get.settingsObject;
  applySettings({ ...before, country: 'uz', tokenEPOS: TOKEN });
  // The settings and the clock are shared by all tests of this module, so they are put back even
  // when the test fails.
  onTestFinished(() => {
    vi.useRealTimers();
    applySettings(before);
  });
  moveTill({ isInUzbekistan: true });
  const asked: string[] = [];
  await startTill({
    ...outside.begin(),
    askCashier: async ({ title }) => {
      asked.push(title);
      return isRenewed;
    },
  });
  const buy = async () => {
    await add(goods()[0]);
    await program.openPayment();
    await payCash();
    closePayment();
  };
  await buy();
  // Only `Date` is faked, 26 hours ahead, so the shift is over a day old while timers go on
  // running by themselves.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 26 * 3_600_000 });
  await buy();
  // The second purchase after the night shows that the question isn't repeated. This matters most
  // where the cashier has kept the shift, as it is still too old then.
  await buy();
  expect(asked).toEqual(['Смена открыта больше суток']);
  const [shift] = await program.journal.newestShifts();
  expect([shift!.number, (await program.journal.recentSales(1))[0]!.shiftId]).toEqual([number, shift!.id]);
});

/** Answers how to wait for a payment that a silent register holds up. */
function hurryTime() {
  // Install it before the payment starts, since timers set earlier run on the real clock. `Date`
  // isn't faked, so the shift doesn't grow old meanwhile.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  return async (work: Promise<unknown>) => {
    // Each try moves the clock on by 10 seconds until the stage is no longer running. `work` is
    // awaited only afterwards: awaited first, it would wait for timers that nobody advances.
    await vi.waitFor(async () => {
      await vi.advanceTimersByTimeAsync(10_000);
      expect($stage.getState().kind).not.toBe('running');
    });
    await work;
  };
}

test('a register that hangs while it prints is given up, and the cashier tells whether the receipt is out', async () => {
  const life = outside.begin();
  let isHanging = false;
  const send = (async (name, ...payload) => {
    if (isHanging) return within(30_000, new Promise(() => {}));
    const answer = await (life.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
    // Set after the register has done its work: the receipt is in its books, but the answer never
    // arrives. From then on each call waits out its 30 seconds instead of reaching the register.
    isHanging = name === 'receipt';
    return isHanging ? new Promise(() => {}) : answer;
  }) as Life['send'];
  // The replies are handed out in order, first no, then yes; once they are used up `shift` gives
  // undefined.
  const answers = [false, true];
  const askCashier = vi.fn<AskCashier>(async () => answers.shift());
  await startTill({ ...life, send, askCashier });
  await add();
  await program.openPayment();
  const afterMinute = hurryTime();
  await afterMinute(payCash());
  expect($stage.getState()).toMatchObject({
    kind: 'unfinished',
    advice: expect.stringContaining('ККТ не отвечает'),
  });
  // A start that the register holds up tells of it at once.
  const forget = await program.tellOfOpen();
  expect([...program.waits]).toEqual([expect.stringContaining('Чек на 100,00 ждёт ответа ККТ')]);
  forget();
  expect(program.waits.size).toBe(0);
  await afterMinute(finishFx('goOn'));
  expect($stage.getState().kind).toBe('thanks');
  // It is asked until it answers again, and tells whether the cashier was right.
  const [left] = await program.journal.notices();
  isHanging = false;
  // Moves the clock past the pause before the register is asked again. It answers now, and the
  // notice goes without a word from the cashier.
  await vi.advanceTimersByTimeAsync(40_000);
  await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
  const { former } = left as ReceiptLeft;
  // Plays a register whose memory is just as it was before the receipt, the case in which the yes
  // of the cashier was wrong.
  const recall = async () => ({ ...former, fiscalParams: former.fiscalParams as FiscalParams });
  const commit = vi.fn(async () => {});
  expect(await findLeftReceipts({ notices: async () => [left!], commit }, recall)).toBe(true);
  // Nothing new in the memory means no number to give the receipt, so it is settled with null.
  expect(commit).toHaveBeenCalledWith(findLeftReceipt(left!.id, null));
  // The next time it is back while the cashier still looks for the paper.
  isHanging = false;
  askCashier.mockImplementationOnce((_, withdrawn) => {
    isHanging = false;
    // The promise settles only when the question is withdrawn. If the till didn't abort it once
    // the register answers, this payment would never end.
    return new Promise((resolve) => withdrawn?.addEventListener('abort', () => resolve(undefined)));
  });
  closePayment();
  await add();
  await program.openPayment();
  await afterMinute(payCash());
  // Two sales, two receipts: the doubt over each has led to no second printing.
  expect([$stage.getState().kind, outside.books.receipts.length]).toEqual(['thanks', 2]);
  expect(askCashier.mock.calls.map(([{ title }]) => title)).toEqual(Array(3).fill('Вышел ли чек на 100,00?'));
});

test('goods that cost nothing are on a receipt too: alone, and beside others in a tax system of their own', async () => {
  const free = product({ price: 0, taxSystem: TaxSystem.PatentBased });
  await add(free);
  await program.openPayment();
  await payCash();
  closePayment();
  await add(free);
  await add();
  // The rows belong to two tax systems, so this sale makes two receipts, and the one of 0.00 must
  // not be dropped. Together with the first sale that gives three sums.
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect(outside.books.receipts.map(({ sum }) => sum)).toEqual(['0.00', '0.00', '100.00']);
});

test('a sale of two receipts is kept once the first is printed, also when the register can’t open its shift then', async () => {
  const life = outside.begin();
  let fault: string | undefined;
  await startTill({
    ...life,
    askCashier: async () => true,
    send: (async (name: 'memstate', ...payload: []) => {
      // Throws before the call is passed on, so a faulty command leaves no trace in the register's
      // books.
      if (name === fault) throw OutOfPaperException;
      const answer = await life.send(name, ...payload);
      // `??=` sets the fault only while there is none, right after the first receipt has been
      // printed. The second is therefore refused for lack of paper, with one half of the sale
      // already out.
      if ((name as string) === 'receipt') fault ??= name;
      return answer;
    }) as Life['send'],
  });
  await add(product({ taxSystem: TaxSystem.PatentBased }));
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 20_000, way: 'recorded-card', debtSum: 0 });
  // Assigns the outer `fault`. In the first round the question about the age of the shift fails,
  // and the sale must stay unfinished so that it can be gone on with.
  for (fault of ['shiftExceeds24Hours', '']) await finishFx('goOn');
  expect($stage.getState().kind).toBe('thanks');
  expect(outside.books.receipts).toHaveLength(2);
});

test('the money of an unfinished sale stays when the sale has come to its end meanwhile', async () => {
  const life = outside.begin();
  let isOutOfPaper = true;
  const send = (async (name: 'memstate', ...payload: []) => {
    if ((name as string) === 'receipt' && isOutOfPaper) throw OutOfPaperException;
    return life.send(name, ...payload);
  }) as Life['send'];
  await startTill({ ...life, send });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect($stage.getState().kind).toBe('unfinished');
  isOutOfPaper = false;
  // Finishes the sale behind the back of the open payment, whose stage was last seen as
  // unfinished.
  await program.recover();
  await finishFx('giveBack');
  // One move on the terminal is the charge itself. A second would be a refund for a sale that has
  // its receipt.
  expect([outside.terminal.moves.length, outside.books.receipts.length]).toEqual([1, 1]);
  expect(await left()).toEqual([{ kind: 'sale', state: 'done' }]);
});

test('what was paid in cash is printed once another register has taken the place of the broken one', async () => {
  const life = outside.begin();
  let isBroken = false;
  let isReplaced = false;
  const send = (async (name: 'memstate', ...payload: []) => {
    // Breaks at the first receipt, and every command after it fails as well, until `isBroken` is
    // cleared. `isReplaced` keeps the new register from breaking in the same way.
    isBroken ||= !isReplaced && (name as string) === 'receipt';
    if (isBroken) throw DeviceNotFound;
    const answer = await life.send(name, ...payload);
    // Another `fnNumber` is how the till can tell that it is talking to a different register.
    return name === 'memstate' ? { ...answer, fiscalParams: { fnNumber: isReplaced ? 'new' : 'old' } } : answer;
  }) as Life['send'];
  await startTill({ ...life, send, askCashier: async () => false });
  await add();
  await program.openPayment();
  await payCash();
  expect($stage.getState().kind).toBe('unfinished');
  isReplaced = true;
  isBroken = false;
  await finishFx('goOn');
  expect([$stage.getState().kind, outside.books.receipts.length]).toEqual(['thanks', 1]);
});

test('a receipt in doubt is looked for on the paper of the register that was to print it, and in its memory once it is back', async () => {
  const life = outside.begin();
  const texts: string[] = [];
  let isReplaced = false;
  await startTill({
    ...life,
    // `push` never returns 0, so the answer is always no. The text is kept because it has to say
    // which register's paper to look at.
    askCashier: async ({ text }) => texts.push(text) === 0,
    send: (async (name: 'memstate', ...payload: []) => {
      // The swap happens at the moment the receipt is sent: the command fails, and the next
      // `memstate` already names another register.
      isReplaced ||= (name as string) === 'receipt';
      if ((name as string) === 'receipt') throw DeviceNotFound;
      const answer = await life.send(name, ...payload);
      return isReplaced && name === 'memstate' ? { ...answer, fiscalParams: { fnNumber: 'another' } } : answer;
    }) as Life['send'],
  });
  await add();
  await program.openPayment();
  await payCash();
  expect(texts).toEqual([expect.stringMatching(/ленту прежней ККТ.* больше 1/)]);

  const lastReceipt = { sum: '100.00', fiscalSign: 'new', fiscalDocumentNumber: '2' } as LastReceipt;
  // Asked of `life` directly, past the wrapper above, to get the number of the register that was
  // to print the receipt.
  const { fiscalParams } = await life.send('memstate');
  const left: (string | null | undefined)[] = [];
  // Both rounds offer the same last receipt. From the other register it proves nothing and the
  // notice stays without a number; from the right one it gives the number 2.
  for (const fnNumber of ['another', fiscalParams.fnNumber]) {
    await findLeftReceipts(program.journal, async () => ({ fiscalParams: { fnNumber }, lastReceipt }));
    const notices = await program.journal.notices();
    left.push(...notices.map((notice) => (notice.kind === 'receipt-left' ? notice.number : notice.kind)));
  }
  expect(left).toEqual([undefined, '2']);
});

test('a receipt that never came out is told of also where the register breaks down over the next one', async () => {
  const life = outside.begin();
  let isDead = false;
  const send = (async (name: 'memstate', ...payload: []) => {
    const isReceipt = (name as string) === 'receipt';
    // The first receipt isn't registered, the next one is.
    if (isReceipt && asked.length > 0) await life.send(name, ...payload);
    isDead ||= isReceipt;
    if (isDead) throw DeviceNotFound;
    return life.send(name, ...payload);
  }) as Life['send'];
  const asked: string[] = [];
  // The cashier says yes each time, also about the first receipt, which isn't in the register. The
  // mistake can come to light only when the register answers again, at the next sale.
  await startTill({ ...life, send, askCashier: async ({ title }) => asked.push(title) > 0 });
  const afterMinute = hurryTime();
  for (let sale = 0; sale < 2; sale += 1) {
    isDead = false;
    await add();
    await program.openPayment();
    const paying = payCash();
    // Waits until the receipt has been sent. The clock is hurried only while the stage is running,
    // so looking at it too early could take the stage before the payment for its end.
    await vi.waitFor(() => expect(isDead).toBe(true));
    await afterMinute(paying);
    expect($stage.getState().kind).toBe('thanks');
  }
  // One for the first sale. The second receipt is registered, so nothing may be said against it.
  expect(asked.filter((title) => /не вышел/.test(title))).toHaveLength(1);
});

test('a document that the service stumbles over keeps no other from it for long', async () => {
  let stone: string | undefined;
  const post: Life['post'] = async ({ body }) => {
    // The first document to be posted becomes the one that always fails; the others are taken
    // without an error.
    stone ??= body.syncId;
    if (body.syncId === stone) throw DravikError.fromString(ErrorMessage.ServiceError, 500);
  };
  await startTill({ ...outside.begin(), post });
  for (let sale = 0; sale < 2; sale += 1) {
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
  }
  await program.documents.send();
  const now = performance.now();
  // A minute passes without waiting, so the second `send` comes after any shorter pause that the
  // failure has caused.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now + 60_000);
  onTestFinished(() => clock.mockRestore());
  await program.documents.send();
  // The failing document is kept for a later try, and the others have gone past it.
  expect(await database.all('SELECT id FROM documents', [])).toEqual([{ id: stone }]);
});

test.each([
  [true, { kind: 'thanks' }],
  // It was silent and is back: no more is it called disconnected.
  [false, { kind: 'choosing', advice: expect.stringContaining('Проверьте бумагу') }],
])('a register that names no last receipt gets none twice: the cashier tells, %s', async (isSeen, stage) => {
  const life = outside.begin();
  const asked: string[] = [];
  await startTill({
    ...life,
    send: (async (name: 'memstate', ...payload: []) => {
      const answer = await life.send(name, ...payload);
      // Leaves out `lastReceipt`, so the register can't settle by itself whether the receipt was
      // printed.
      if (name === 'memstate') return { fiscalParams: answer.fiscalParams };
      // The receipt has already been passed on when this throws, so it is in the books although
      // the till hears of a failure. Printing it again would make two.
      if ((name as string) === 'receipt') throw DeviceNotFound;
      return answer;
    }) as Life['send'],
    askCashier: async ({ title }) => {
      asked.push(title);
      return isSeen;
    },
  });
  await add();
  await program.openPayment();
  await payCash();
  expect([$stage.getState(), asked.length, outside.books.receipts.length]).toMatchObject([stage, 1, 1]);
});

test('a sale that the first version has left open is finished; one of an unknown version is shown and kept', async () => {
  const insert = (id: string, obj: object) =>
    database.run(
      `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, obj) VALUES (?, ?, 'sale', 'open', ?, ?, ?, ?)`,
      [id, openSale.shift_id, openSale.at, openSale.cash, openSale.noncash, JSON.stringify(obj)],
    );
  await insert(openSale.id, openSale.obj);
  // A direction that the till doesn't know must not keep it from finishing the other sale, and the
  // row has to stay open rather than be dropped.
  await insert('strange', { ...openSale.obj, id: 'strange', direction: 'barter' });
  const asked: string[] = [];
  const life = outside.begin();
  const [payment] = openSale.obj.payments;
  // The customer was charged before the power went.
  outside.terminal.note(payment!.id, payment!.sum);
  await startTill({
    ...life,
    askCashier: async ({ title }) => {
      asked.push(title);
      return undefined;
    },
  });
  await program.recover();
  expect(await database.all("SELECT id, state FROM operation WHERE kind = 'sale' ORDER BY id", [])).toEqual([
    { id: openSale.id, state: 'done' },
    { id: 'strange', state: 'open' },
  ]);
  expect(asked).toEqual([
    expect.stringMatching(/Чек на 100,00 .* не закончен/),
    expect.stringMatching(/100,00 .* завершена/),
  ]);
  expect(outside.books.receipts).toHaveLength(1);
});

test('cash and a gift card wait with their receipt when the card beside them is declined only after a power cut', async () => {
  const life = outside.begin();
  // A move that never settles holds the sale where the power cut is to find it, with the card
  // asked and no answer.
  const silent: Life['terminal'] = { ...life.terminal, move: () => new Promise(() => {}) };
  const declined: Life['terminal'] = { ...life.terminal, ask: async () => ({ kind: 'refused', advice: '' }) };
  const giftCard = { name: '7', status: 'CAN_BE_USED', currentBalance: kopecks(2000) };
  await startTill({ ...life, terminal: silent });
  await add();
  await program.openPayment();
  appStore.dispatch(giftCardSlice.actions.returnGiftCard(giftCard));
  // Not awaited, since it can never finish. 3000 in cash, 5000 by card and 2000 from the gift card
  // make up the 100,00.
  void payWithEchequeFx({ cash: 3000, noncash: 5000, way: 'card', debtSum: 0 });
  // The restart must wait until the journal says that the card was asked: before that there is no
  // such sale to recover.
  await vi.waitFor(async () =>
    expect((await program.journal.openSales())[0]?.payments[1]).toMatchObject({ state: { kind: 'asked' } }),
  );
  await startTill({ ...outside.begin(), terminal: declined });
  await program.recover();
  // Only the card was declined. The cash in the drawer and the gift card are put back into the
  // payment, so the cashier needn't take them again.
  await vi.waitFor(() => expect([$cashTaken.getState(), $giftCard.getState()]).toEqual([3000, giftCard]));
  expect(program.shop.receipt().positions).toHaveLength(1);
});

test('a weight that the cashier means is asked about once, however often its payment is opened', async () => {
  const askCashier = vi.fn<Life['askCashier']>(async () => true);
  await startTill({ ...outside.begin(), askCashier });
  const potatoes = product({ packagingType: PackagingType.Weight, uom: 'кг' });
  await program.shop.addPosition(potatoes, new Quantity(decimal(353)));
  const open = async () => {
    await program.openPayment();
    closePayment();
    // The count runs over the whole test, so [1, 1] means that the second opening asked nothing.
    return askCashier.mock.calls.length;
  };
  expect([await open(), await open()]).toEqual([1, 1]);
  const { positions } = program.shop.receipt() as OfflineReceipt;
  // The assent holds for the weight it was given to. Ten times as much is another weight, and the
  // count goes up to 2.
  await program.shop.updatePosition(0, withFields(positions[0]!, { counter: new Quantity(decimal(3530)) }));
  expect(await open()).toBe(2);
});
