import { setImmediate as turn } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, type Mock, onTestFinished, test, vi } from 'vitest';
import { type RecalcRequest, ServicePath } from '#api/contract.ts';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import { qrClient } from '#api/page/clients.ts';
import { DeviceNotFound, OutOfPaperException } from '#fiscal/errors.ts';
import { eposError } from '#fiscal/page/epos/errors.ts';
import { $giftCard, giftCardSlice } from '#payments/giftcards/state.ts';
import { bringAgain, getBrought } from '#payments/model/brought.ts';
import type { PaymentStage } from '#payments/model/contract.ts';
import * as echeque from '#payments/model/echeque.ts';
import {
  $cardTaken,
  $cashTaken,
  $lastPaid,
  $order,
  $requiredSum,
  $shownStage,
  $stage,
  $wayToRepeat,
  cashBrought,
  closePayment,
  finishFx,
  forgetChange,
  payCash as payPlainCash,
  payWithEchequeFx,
} from '#payments/model/payment.ts';
import { createSaleTerminal, type MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { offlineToOnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { type OfflineReceipt, OnlineReceipt } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import type { AskCashier } from '#sales-core/ask-cashier.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { insertDocument } from '#sales-core/journal/documents.ts';
import { doubtGivenBack, knowSlip, leaveToTotals } from '#sales-core/journal/notices.ts';
import { saveShift } from '#sales-core/journal/shifts.ts';
import { findSlip } from '#sales-core/till/in-doubt/find-slip.ts';
import { LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { kopecks } from '#shared/domain/money.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { recalculate as reckon } from '../../stand-ins/service/loyalty.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';
import { goods } from './goods.ts';
import openSale from './open-sale-1.json' with { type: 'json' };
import { createOutside, type Life, type Outside } from './outside.ts';
import { findDifferences } from './play-day.ts';
import { type Program, startProgram } from './program.ts';
import { createRandom } from './random.ts';

let database: ReturnType<typeof openTestDatabase>;
let outside: Outside;
let program: Program;

beforeEach(async () => {
  database = openTestDatabase();
  outside = createOutside(createRandom(1), database, () => false);
  program = await startProgram(outside.begin());
});
afterEach(() => database[Symbol.dispose]());

/** What customers have paid by QR code and get back. */
async function owed() {
  const rows = await database.all("SELECT obj FROM operation WHERE kind = 'notice'", []);
  return rows
    .map((row) => JSON.parse((row as { obj: string }).obj))
    .flatMap(({ kind, sum }) => (kind === 'owed' ? sum : []));
}
const left = () =>
  database.all("SELECT kind, state FROM operation WHERE kind NOT IN ('notice', 'balance', 'number')", []);

const add = (item = product({ vat: 20 })) => program.shop.addPosition(item, new Quantity(decimal(1)));
const payCash = () => payWithEchequeFx({ cash: $requiredSum.getState(), noncash: 0, debtSum: 0 });

test('the contact of a buyer who leaves without his goods gets nobody else’s receipt', async () => {
  await add();
  await program.openPayment();
  echeque.setTab('PHONE');
  echeque.targetInputChanged({ target: { value: '+79161234567' } });
  closePayment();
  expect(echeque.$echequeTarget.getState()).toEqual({ type: 'PHONE', value: '+79161234567' });
  await program.shop.reset(true);
  expect(echeque.$echequeTarget.getState()).toBeNull();
});

test('a payment knows what gift cards have paid here and the service hasn’t heard of', async () => {
  program = await startProgram({ ...outside.begin(), post: () => Promise.reject(new Error('нет связи')) });
  const body = { giftCards: [{ name: '7', sum: 5000 }] };
  await program.journal.commit(insertDocument({ id: 'earlier', type: ServicePath.sale, body }));
  await add();
  await program.openPayment();
  expect($order.getState()?.spentCards).toEqual({ 7: 5000 });
});

test('whose points another receipt has taken hears what he pays now, and earns some when none are left', async () => {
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
  program = await startProgram({ ...outside.begin(), recalculate });
  await add();
  const buyer = { id: createId('native', 'b'.padEnd(36, '0'), 'Counterparty'), name: 'Гусев', bonus: {} };
  await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
  await program.shop.recalc('SPEND');
  const told: unknown[] = [];
  for (balance of [50, 20, 0]) {
    await program.shop.backToEditing();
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
});

test('a typed price that goods have never had is asked about before it leaves the drawer', async () => {
  const asked: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => void asked.push(title);
  program = await startProgram({ ...outside.begin(), askCashier });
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
  const isDear = expect.stringMatching(/^Вернуть 1\s000,00 за/);
  expect([$stage.getState().kind, asked.splice(0)]).toEqual(['closed', ['Возврат по этому чеку?', isDear]]);
  await open(false, 120);
  expect([$stage.getState().kind, asked]).toEqual(['choosing', []]);
});

test('a return names its receipt as the paper does, also where another register has printed the earlier shifts', async () => {
  const asked: (string | undefined)[] = [];
  const askCashier: Life['askCashier'] = async ({ details }) => asked.push(details) > 0;
  program = await startProgram({ ...outside.begin(), askCashier });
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
  const findOnSale = async () => void isWanted.mockReturnValue(false);
  program = await startProgram({ ...outside.begin(), askCashier, findOnSale });
  await program.shop.reset(false);
  await program.add(goods()[4]!, new Marks([Mark.from('code')]));
  await program.openPayment(isWanted);
  expect([isWanted(), askCashier.mock.calls]).toEqual([false, []]);
});

test('a receipt whose card may have been charged is not cleared without a word of it', async () => {
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    ask: async () => ({ kind: 'unknown', advice: '', isUnderWay: true }),
  };
  program = await startProgram({ ...outside.begin(), terminal, askCashier: async () => false });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  closePayment();
  expect(await program.warnOfClearing()).toContain('С карты могли списаться 100,00');
  await program.shop.reset(true);
  await add();
  expect(await program.warnOfClearing()).toBeUndefined();
});

test('a sale on credit, which stands on no receipt, tells what was taken off it', async () => {
  await add();
  await program.shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(12.5) });
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 8750 });
  const [sale] = await program.journal.recentSales(1);
  expect([sale!.receipts, sale!.body.discounts]).toEqual([[], [1250]]);
});

test('what was sold on credit brings no cash unasked while its buyer owes, though its sale is known', async () => {
  const asked: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => asked.push(title) === 1;
  program = await startProgram({ ...outside.begin(), askCashier });
  const id = createId('native', 'b'.padEnd(36, '0'), 'Counterparty');
  const buyer = new LocalCounterparty({ id, name: 'Гусев' });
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
  const named = { returnedSaleId: sale!.id, counterparty: buyer };
  await program.shop.host.setState(withFields(program.shop.receipt() as OfflineReceipt, named));
  await program.openPayment();
  expect([asked, $stage.getState().kind]).toEqual([['Записать в долг?', 'Покупатель должен 99,99'], 'closed']);
});

test('an order whose rows cost less than was paid for it in advance is not opened for payment', async () => {
  await add();
  const { host } = program.shop;
  const receipt = program.shop.receipt();
  if (receipt.kind !== 'OfflineReceipt') throw new Error(receipt.kind);
  await host.setState(withFields(receipt, { prepaidSum: new Cash(decimal(150)) }));
  await expect(program.openPayment()).rejects.toThrow('50,00');
  expect($stage.getState().kind).toBe('closed');
});

test('a receipt that is being edited again is not paid, though its sum is the same', async () => {
  await add();
  await program.openPayment();
  const { cashier, isDefaultCashier, isDemand, positions } = program.shop.receipt();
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
  await add(product({ vat: 13 }));
  await program.openPayment();
  const told = { kind: 'choosing', advice: expect.stringContaining('ККТ не знает ставку НДС 13%.') };
  expect($stage.getState()).toMatchObject(told);
  await payCash();
  // Nothing was asked of the register: Enter tries again.
  expect($stage.getState()).toEqual({ ...told, isRefused: false });
});

/** The customer is shown a code for the open payment. */
async function showCode(amount: number) {
  const qrData = { paymentId: 't', acquiringType: 'SBP', data: 'code' };
  await $order.getState()?.qr?.keepCode({ operationId: 'u', amount, qrData });
  return { amount, uuid: 'u', transactionId: 't', acquiringType: 'SBP', externalOperationId: 'e' };
}

test('a customer gets back what he paid by QR code for goods that can’t be sold', async () => {
  await add(product({ vat: 13 }));
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr: await showCode(10_000) });
  await finishFx('giveBack');
  expect([$stage.getState().kind, await owed()]).toEqual(['choosing', [10_000]]);
  // The next start would sell it.
  expect(await left()).toEqual([]);
});

test.each([
  // What the customer has paid by code, whether he takes the goods, and what he gets back.
  [10_000, true, [], [{ kind: 'sale', state: 'done' }]],
  [10_000, false, [10_000], []],
  // The goods cost something else by now.
  [9000, true, [9000], []],
])(
  'a code of %i that was paid while the program was away is sold only when the cashier says so: %s',
  async (amount, isSold, back, sales) => {
    vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
    const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
    await add();
    await program.openPayment();
    await showCode(amount);
    const asked: string[] = [];
    const askCashier: Life['askCashier'] = async ({ title }) => {
      asked.push(title);
      return isSold;
    };
    program = await startProgram({ ...outside.begin(), askCashier });
    await program.recover();
    // The service is away: the next customer is served all the same.
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
    status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
    await program.followCodes();
    await program.followCodes();
    expect(asked[0]).toContain('QR-код');
    expect([await owed(), await left()]).toEqual([back, [{ kind: 'sale', state: 'done' }, ...sales]]);
  },
);

test('money of a code whose receipt was sold for cash is owed with the time and the number of that receipt', async () => {
  vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
  const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  program = await startProgram({ ...outside.begin(), askCashier: async () => false });
  await add();
  await program.openPayment();
  await showCode(10_000);
  await payCash();
  closePayment();
  status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  await program.followCodes();
  const [sale] = await program.journal.recentSales(1);
  const receipt = sale!.body.document.name;
  expect(receipt).toMatch(/^\d+-\d+$/);
  expect(await program.journal.notices()).toMatchObject([{ kind: 'owed', at: expect.any(Number), receipt }]);
});

test.each([
  [false, false],
  [true, false],
  [true, true],
])(
  'a code is sold at once when the cashier has brought its receipt back himself (less one good: %s, to be paid: %s)',
  async (isLess, isOpen) => {
    vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
    vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
    await add();
    await add(product({ vat: 20 }));
    await program.openPayment();
    await showCode(20_000);
    const open = program.shop.receipt();
    program = await startProgram({ ...outside.begin(), askCashier: async () => true });
    await program.shop.loadDeferredReceipt(open);
    if (isLess) await program.shop.deletePosition(1);
    if (isOpen) await program.openPayment();
    await program.followCodes();
    expect([await owed(), await left()]).toEqual([[], [{ kind: 'sale', state: 'done' }]]);
    expect((await program.journal.recentSales(1))[0]?.body.document.sum).toBe(20_000);
  },
);

/** A code whose end nobody knows was shown before the program began anew; its receipt is in the cashier's hands again. */
async function leaveCode(askCashier: Life['askCashier']) {
  const cancelled = vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('нет связи'));
  const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  await add();
  await program.openPayment();
  await showCode(10_000);
  const open = program.shop.receipt();
  program = await startProgram({ ...outside.begin(), askCashier });
  await program.shop.loadDeferredReceipt(open);
  return { cancelled, status };
}

test.each([
  ['after the cashier has seen that it is paid', true],
  ['though nobody has told the cashier anything', false],
])('a code pays for its own receipt alone, %s, and the next customer for his', async (_, isSeenPaid) => {
  const { status } = await leaveCode(async () => true);
  if (isSeenPaid) {
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, program.shop.receipt().positions.length]).toEqual(['closed', 0]);
  }
  await add();
  status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  const followed = program.followCodes();
  await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
  await program.openPayment();
  await payCash();
  await followed;
  const sales = await program.journal.recentSales(3);
  const paid = sales.map(({ body: { document } }) => [document.sum, document.qr]);
  expect([paid, await owed()]).toEqual([
    [
      [10_000, 10_000],
      [10_000, 0],
    ],
    [],
  ]);
});

test('a receipt for which nobody waits goes without what is scanned meanwhile, and stays where it may be paid', async () => {
  await add();
  const leave = await program.prepareLeaving();
  const next = product({ vat: 20 });
  await add(next);
  await leave?.();
  expect(program.shop.receipt().positions.map(({ assortment }) => assortment.id)).toEqual([next.id]);
  const late = await program.prepareLeaving();
  cashBrought(kopecks(5000));
  await late?.();
  expect([program.shop.receipt().positions.length, await program.prepareLeaving()]).toEqual([1, undefined]);
  await leaveCode(async () => true);
  expect(await program.prepareLeaving()).toBeUndefined();
});

/** The cashier has seen it paid, and its customer has left with the goods. */
async function leavePaidCode() {
  const asked: string[] = [];
  const { status } = await leaveCode(async ({ title }) => {
    asked.push(title);
    return title.startsWith('Заплатил');
  });
  await program.openPayment();
  await payCash();
  const confirm = () => status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  const paidByCode = async () => (await program.journal.recentSales(9)).map(({ body }) => body.document.qr);
  return { asked, confirm, paidByCode };
}

test('what a code has paid is sold behind the change of the next customer, which stays until the cashier leaves it', async () => {
  const { confirm, paidByCode } = await leavePaidCode();
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 50_000, noncash: 0, debtSum: 0 });
  const seen = new Set<PaymentStage>();
  const stop = $shownStage.watch((stage) => void seen.add(stage));
  confirm();
  await program.followCodes();
  stop();
  expect([...seen]).toMatchObject([{ kind: 'thanks', change: 40_000 }]);
  expect([await paidByCode(), $lastPaid.getState()]).toMatchObject([[10_000, 0], { change: 40_000 }]);
  closePayment();
  expect($shownStage.getState().kind).toBe('closed');
});

test('whoever asks for the payment of goods that a code is just paying gets none for an empty receipt', async () => {
  const { confirm } = await leavePaidCode();
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 50_000, noncash: 0, debtSum: 0 });
  confirm();
  let asked: Promise<void> | undefined;
  const stop = $stage.updates.watch(({ kind }) => {
    if (kind === 'running') asked ??= program.openPayment();
  });
  await program.followCodes();
  stop();
  await asked;
  expect([asked, $shownStage.getState()]).toMatchObject([expect.any(Promise), { kind: 'thanks', change: 40_000 }]);
});

test('whoever asks for the payment of a return that is just being paid gets no other one on the next receipt', async () => {
  const askCashier = vi.fn(async () => true);
  program = await startProgram({ ...outside.begin(), askCashier });
  const [sold, other] = [product({ vat: 20 }), product({ vat: 20 })];
  for (const [item, way] of [[other, 'card'], [sold]] as const) {
    await add(item);
    await program.openPayment();
    await (way ? payWithEchequeFx({ cash: 0, noncash: 10_000, way, debtSum: 0 }) : payCash());
    closePayment();
  }
  await program.shop.reset(false);
  await add(sold);
  await program.openPayment();
  let asked: Promise<void> | undefined;
  const stop = $stage.updates.watch(({ kind }) => {
    if (kind === 'running') asked ??= program.openPayment();
  });
  await payCash();
  stop();
  await asked;
  expect([asked, $stage.getState().kind]).toEqual([expect.any(Promise), 'thanks']);
  expect(askCashier).not.toHaveBeenCalled();
  expect(program.shop.receipt()).toMatchObject({ isDemand: true, positions: [] });
});

test.each([
  ['belongs to the shift that ends when the bank has confirmed it', true],
  ['goes by itself into the next shift when it hasn’t, as the cashier is told', false],
])('what a code has paid %s, and nobody is asked to give it back', async (_, isConfirmed) => {
  const { asked, confirm, paidByCode } = await leavePaidCode();
  if (isConfirmed) confirm();
  await program.closeShift();
  expect(await paidByCode()).toEqual(isConfirmed ? [10_000] : []);
  confirm();
  await program.followCodes();
  expect(await paidByCode()).toEqual(isConfirmed ? [10_000] : []);
  await add();
  await program.openPayment();
  await payCash();
  await program.followCodes();
  expect((await paidByCode()).toSorted()).toEqual([0, 10_000]);
  const told = asked.filter((title) => !title.startsWith('Заплатил'));
  expect([told, await owed()]).toEqual([isConfirmed ? [] : ['100,00 по QR-коду ещё не записано'], []]);
});

test('cash that a customer gave for a receipt which turns out to be paid by its code goes back to him, and pays for no other', async () => {
  await leaveCode(async () => true);
  await program.openPayment();
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  expect([program.shop.receipt().positions.length, $cashTaken.getState()]).toEqual([0, 0]);
  await vi.waitFor(async () =>
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000 }]),
  );
});

test('a receipt whose code was never paid, whatever the cashier has seen, waits for other money', async () => {
  const asked: string[] = [];
  const { cancelled } = await leaveCode(async ({ title }) => asked.push(title) > 0);
  const { id } = program.shop.receipt().positions[0]!;
  await program.openPayment();
  await payCash();
  cancelled.mockResolvedValue(undefined);
  await program.followCodes();
  expect([program.putAside, await left()]).toEqual([[expect.stringContaining(id)], []]);
  expect(asked).toEqual([expect.any(String), expect.stringContaining('не подтвердил')]);
});

test('a receipt whose payment the power has cut off waits while another customer is served', async () => {
  await add();
  await program.openPayment();
  cutOff();
  await payCash();
  const { id } = program.shop.receipt().positions[0]!;
  program = await startProgram(outside.begin());
  await add();
  await program.recover();
  expect([program.putAside, await left()]).toEqual([[expect.stringContaining(id)], []]);
});

test('cash that a power cut has left in the drawer pays for its goods when the cashier has scanned them anew', async () => {
  const scan = async () => {
    for (const index of [1, 2]) await add(goods()[index]);
  };
  await scan();
  await program.openPayment();
  cutOff();
  await payCash();
  program = await startProgram(outside.begin());
  await scan();
  await program.openPayment();
  const due = $requiredSum.getState();
  await program.recover();
  await vi.waitFor(() => expect($cashTaken.getState()).toBe(due));
  await payCash();
  expect([$stage.getState(), program.putAside]).toMatchObject([{ kind: 'thanks', change: 0, cashBack: 0 }, []]);
  expect(await program.journal.notices()).toEqual([]);
});

test('what a power cut has kept the cashier from seeing, he hears with the cash that may still have to change hands', async () => {
  const life = outside.begin();
  const terminal: Life['terminal'] = {
    ...life.terminal,
    async move({ id, sum }) {
      outside.terminal.note(id, sum);
      throw new Error('нет питания');
    },
  };
  const told: string[] = [];
  const askCashier: Life['askCashier'] = async ({ text, details }) => {
    told.push(`${text}\n${details}`);
    return true;
  };
  for (const isDemand of [true, false]) {
    program = await startProgram({ ...life, terminal, askCashier });
    await program.shop.reset(isDemand);
    await add(goods()[1]);
    await program.openPayment();
    await payWithEchequeFx({ cash: 3_000, noncash: 6_999, way: 'card', debtSum: 0 });
    told.length = 0;
    program = await startProgram({ ...life, askCashier });
    await program.recover();
    expect(told).toEqual([
      expect.stringMatching(
        isDemand
          ? /не пробивайте её ещё раз\.\nЧек .*\nВозьмите наличными 30,00, если ещё не взяли\.$/
          : /не возвращайте деньги ещё раз\.\nЧек .*\nОтдайте наличными 30,00, если ещё не отдали\.$/,
      ),
    ]);
  }
});

test.each([
  ['has paid all', true],
  ['was declined, too', false],
])('a power cut forgets no cash that was taken beside a declined card, when the next card %s', async (_, isPaid) => {
  const life = outside.begin();
  const move = vi.fn<Life['terminal']['move']>(async () => {
    throw new Error('нет питания');
  });
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
  const ask: Life['terminal']['ask'] = async () =>
    isPaid ? { kind: 'moved', slip: {} } : { kind: 'refused', advice: '' };
  const askCashier: Life['askCashier'] = async () => undefined;
  program = await startProgram({ ...life, askCashier, terminal: { move, ask } });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  program = await startProgram({ ...life, askCashier, terminal: { move, ask } });
  await program.recover();
  await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(isPaid ? 0 : 1));
  const back = (await program.journal.notices()).flatMap((notice) => (notice.kind === 'cash-left' ? notice.sum : []));
  expect([back, $cashTaken.getState()]).toEqual(isPaid ? [[3000], 0] : [[], 3000]);
});

/** The power goes as soon as the next sale has begun. */
function cutOff() {
  const { begin } = program.journal;
  vi.spyOn(program.journal, 'begin').mockImplementation(async (sale) => {
    await begin(sale);
    throw new Error('нет питания');
  });
}

test('a power cut forgets no banknote whose receipt never came out: of goods it pays for them, of a debt it goes back', async () => {
  await add();
  await program.openPayment();
  cutOff();
  await payWithEchequeFx({ cash: 25_000, noncash: 0, debtSum: 0 });
  program = await startProgram(outside.begin());
  await program.recover();
  await vi.waitFor(() => expect($cashTaken.getState()).toBe(25_000));
  await program.openPayment();
  payPlainCash();
  await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', change: 15_000, cashBack: 0 }));

  cutOff();
  const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
  await expect(program.debtRepaymentManager.repayDebt(10_000, '', buyer, 10_000, 0)).rejects.toThrow();
  program = await startProgram({ ...outside.begin(), askCashier: async () => undefined });
  await program.recover();
  expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 10_000 }]);
});

test('a card that another terminal may have charged is named after a power cut, and goes back when it pays for nothing', async () => {
  const askCashier: Life['askCashier'] = async () => undefined;
  const payElsewhere = async () => {
    await add();
    await program.openPayment();
    cutOff();
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    program = await startProgram({ ...outside.begin(), askCashier });
    await program.recover();
    await vi.waitFor(() => expect($cardTaken.getState()).toBe(10_000));
  };
  await payElsewhere();
  await program.openPayment();
  expect([$wayToRepeat.getState(), $stage.getState()]).toEqual(['card', expect.objectContaining({ isRefused: true })]);
  await payCash();
  expect($stage.getState()).toMatchObject({ kind: 'thanks', isCardBack: true });
  closePayment();
  await payElsewhere();
  await program.shop.reset(true);
  await vi.waitFor(async () =>
    expect(await program.journal.notices()).toMatchObject([{ kind: 'card-left', sum: 10_000 }]),
  );
});

test('a card at a terminal that the register doesn’t know has paid once the cashier says so', async () => {
  const asked: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => asked.push(title) === 2;
  program = await startProgram({ ...outside.begin(), askCashier });
  await add();
  await program.openPayment();
  const pay = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
  await pay();
  expect([$stage.getState().kind, $cardTaken.getState(), await left()]).toEqual(['choosing', 0, []]);
  await pay();
  expect([$stage.getState().kind, await left()]).toEqual(['thanks', [{ kind: 'sale', state: 'done' }]]);
  expect(asked).toEqual(Array(2).fill('Терминал одобрил 100,00?'));
});

test('money that a card is to get back is asked for beside the next receipt until it has, also after a power cut', async () => {
  const life = outside.begin();
  for (const isGivenBack of [false, true]) {
    const askCashier: Life['askCashier'] = async ({ title }) => {
      if (!title.startsWith('Верните на карту')) return true;
      await vi.waitFor(() => expect($stage.getState().kind).toBe('thanks'));
      return isGivenBack;
    };
    program = await startProgram({ ...life, askCashier });
    await program.shop.reset(false);
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    const owedAt = isGivenBack ? undefined : 'terminal';
    await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', sum: 10_000, owedAt }));
    expect($lastPaid.getState()).toMatchObject({ owedAt });
    program = await startProgram(life);
    forgetChange();
    await program.recallLast();
    expect($lastPaid.getState()).toMatchObject({ sum: 10_000, owedAt });
  }
});

test('after a power cut the last customer still gets the cash that another card has made needless', async () => {
  const life = outside.begin();
  const move = vi.fn<Life['terminal']['move']>(async () => ({ kind: 'moved', slip: {} }));
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
  program = await startProgram({ ...life, terminal: { ...life.terminal, move } });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: 3000 });
  program = await startProgram(life);
  forgetChange();
  await program.recallLast();
  expect($lastPaid.getState()).toMatchObject({ change: 0, cashBack: 3000 });
});

test('whoever has just repaid a debt gets his own change, not that of the last receipt', async () => {
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 50_000, noncash: 0, debtSum: 0 });
  closePayment();
  expect($lastPaid.getState()).toMatchObject({ change: 40_000 });
  const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
  await program.debtRepaymentManager.repayDebt(10_000, '', buyer, 10_000, 0, 90_000);
  expect($lastPaid.getState()).toMatchObject({ sum: 10_000, change: 90_000 });
});

test.each(['at once', 'after a power cut'])(
  'the cash of a debt goes back when it turns out %s that a card hasn’t paid the rest',
  async (when) => {
    const life = outside.begin();
    const answer = async () => ({ kind: 'refused', advice: '' }) as const;
    const move = vi.fn<typeof answer>(when === 'at once' ? answer : () => new Promise(() => {}));
    const own = { ...life, terminal: { move, ask: answer }, askCashier: async () => undefined };
    program = await startProgram(own);
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    const repaid = program.debtRepaymentManager.repayDebt(10_000, '', buyer, 3000, 7000);
    if (when === 'at once') await expect(repaid).rejects.toThrow();
    else {
      await vi.waitFor(() => expect(move).toHaveBeenCalled());
      program = await startProgram(own);
      await program.recover();
    }
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000, name: 'Погашение долга' }]);
  },
);

test.each<[string, cash: number, card: number, left: number[]]>([
  ['all of it in cash', 10_000, 0, []],
  ['a part of it in cash', 2000, 0, [1000]],
  ['all of it by card', 0, 10_000, [3000]],
  ['less cash beside a card', 1000, 9000, [2000]],
])('the cash that a card has left lying counts once its debt is repaid, %s', async (_, cash, card, left) => {
  const life = outside.begin();
  const move = vi.fn<Life['terminal']['move']>(async () => ({ kind: 'moved', slip: {} }));
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' }).mockResolvedValueOnce({ kind: 'refused', advice: '' });
  const told: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => void told.push(title);
  program = await startProgram({ ...life, askCashier, terminal: { ...life.terminal, move } });
  const [buyer, other] = ['1', '2'].map((end) => createId('sync', `${end}`.padStart(36, '0'), 'Counterparty'));
  const repay = (of: string, ...parts: [cash: number, card: number]) =>
    program.debtRepaymentManager.repayDebt(parts[0] + parts[1], '', of, ...parts);
  const sums = async () => (await program.journal.notices()).map((notice) => 'sum' in notice && notice.sum);
  // The same banknotes and some more, each time told whole.
  for (const given of [2000, 3000]) {
    await expect(repay(buyer!, given, 10_000 - given)).rejects.toThrow();
    expect(await sums()).toEqual([given]);
  }
  await repay(other!, 10_000, 0);
  await repay(buyer!, cash, card);
  expect(await sums()).toEqual(left);
  await vi.waitFor(() => expect(told).toHaveLength(2 + left.length));
  forgetChange();
  await program.recallLast();
  expect($lastPaid.getState()).toMatchObject({ sum: cash + card, cashBack: undefined });
});

test('a terminal that is back knows better than the cashier whether the card was charged', async () => {
  let isBack = false;
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    ask: async () => (isBack ? { kind: 'moved', slip: {} } : { kind: 'unknown', advice: '' }),
  };
  const askCashier: Life['askCashier'] = async () => {
    isBack = true;
    return false;
  };
  program = await startProgram({ ...outside.begin(), terminal, askCashier });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, await left()]).toEqual(['thanks', [{ kind: 'sale', state: 'done' }]]);
});

test('a terminal that is back shows the cashier its slip before his no counts', async () => {
  const asked: (string | undefined)[] = [];
  const slip = 'ОПЛАТА 100.00 RRN 1';
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    ask: async () =>
      asked.length === 0
        ? { kind: 'unknown', advice: 'молчит' }
        : { kind: 'unknown', advice: slip, lastSlip: { receiptData: slip, isCopy: true } },
  };
  const askCashier: Life['askCashier'] = async (question) => asked.push(question.details) === 2;
  program = await startProgram({ ...outside.begin(), terminal, askCashier });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, asked]).toEqual(['thanks', ['', slip]]);
});

test('a slip that stood beside one question is an old one for the next customer, and stands nowhere without a word', async () => {
  const slip = 'ОПЛАТА 100.00 RRN 1';
  const asked: string[] = [];
  const answers = [false, false, undefined];
  const shown: MoveAnswer = { kind: 'unknown', advice: slip, isUnderWay: true, lastSlip: { receiptData: slip } };
  const terminal: Life['terminal'] = { move: async () => ({ kind: 'unknown', advice: '' }), ask: async () => shown };
  const askCashier: Life['askCashier'] = async ({ text }) => {
    asked.push(/(на слип|Этот слип|прошлую операцию)/.exec(text)![0]);
    return answers.shift();
  };
  program = await startProgram({ ...outside.begin(), terminal, askCashier });
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  await add();
  await program.openPayment();
  await payCard();
  await payCash();
  await add();
  await program.openPayment();
  await payCard();
  expect(asked).toEqual(['на слип', 'Этот слип', 'прошлую операцию']);
  // Whoever can't tell serves the next customer.
  expect([$stage.getState().kind, program.shop.receipt().positions, program.putAside.length]).toEqual([
    'closed',
    [],
    1,
  ]);
});

/** The cashier has seen what a terminal of its own says. */
const isAboutOther = (title: string) => title.startsWith('Терминал одобрил');

/** Nothing is left but the cashier's own yes, for the terminal's totals. */
const believed = [{ isBelieved: true }];

describe('money that moves after the cashier has said that it did not', () => {
  let asked: string[];
  let texts: string[];
  let answers: (boolean | undefined | Promise<boolean>)[];
  let bought: ReturnType<typeof product>;
  let terminal: { move: Mock<Life['terminal']['move']>; ask: Life['terminal']['ask']; now: MoveAnswer };
  let comparedAt: number;
  const silent: MoveAnswer = { kind: 'unknown', advice: '', isUnderWay: true };
  const moved: MoveAnswer = { kind: 'moved', slip: { referenceNumber: 'late', filename: 'days' } };
  const stillMoved = 'Списались ли всё-таки с карты 100,00?';
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  const open = () => database.all("SELECT id FROM operation WHERE state = 'open'", []);
  /** What the cashier is to compare: our sum, and each operation in doubt with his word. */
  const comparison = async () => {
    const moves = (await program.journal.notices()).flatMap((one) =>
      one.kind === 'doubted' && one.totals ? [one] : [],
    );
    return [
      ...new Set(moves.map(({ totals }) => totals?.ours)),
      ...moves.map(({ request, isBelieved }) => `${request.direction} ${request.sum} ${isBelieved ? 'yes' : 'no'}`),
    ];
  };
  const start = async () => {
    const askCashier: Life['askCashier'] = async ({ title, text }) => {
      if (isAboutOther(title)) return true;
      asked.push(title.replaceAll('\u00a0', ' '));
      texts.push(text.replaceAll('\u00a0', ' '));
      return answers.shift();
    };
    program = await startProgram({ ...outside.begin(), terminal, comparedAt: () => comparedAt, askCashier });
  };

  beforeEach(async () => {
    comparedAt = 0;
    asked = [];
    texts = [];
    answers = [false];
    const move = vi.fn<Life['terminal']['move']>(async () => silent);
    terminal = { move, now: silent, ask: async () => terminal.now };
    await start();
    bought = product({ vat: 20 });
    await add(bought);
    await program.openPayment();
    await payCard();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', ['Списались ли с карты 100,00?']]);
  });

  test('counts for its receipt, and is not taken again in cash nor by card', async () => {
    terminal.now = moved;
    await payCash();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('Наличные не берите'),
    });
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length, asked]).toEqual(['thanks', 1, []]);
    const [sale] = await program.journal.recentCardSales(1);
    expect(sale!.payments).toMatchObject([{ way: 'card', state: { slip: { referenceNumber: 'late' } } }]);
    expect(await open()).toEqual([]);
  });

  test('is heard of before the card pays again, though the cashier has just denied it once more', async () => {
    vi.spyOn(answers, 'shift').mockImplementation(() => {
      terminal.now = moved;
      return false;
    });
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length, asked]).toEqual(['thanks', 1, [stillMoved]]);
  });

  test.each(['something else for the same sum', 'the same in the next shift'])(
    'is offered to nobody who buys %s',
    async (what) => {
      await program.shop.reset(true);
      if (what.includes('next')) await program.closeShift();
      await add(what.includes('next') ? bought : undefined);
      await program.openPayment();
      terminal.now = moved;
      terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
      await payCard();
      expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
    },
  );

  test.each([
    'goes back when another customer pays by then, and the shift does not end without a word of it',
    'and so it does when the goods were scanned anew before he paid in cash',
  ])('%s', async (name) => {
    if (name.includes('anew')) {
      await program.shop.reset(true);
      await add(bought);
      await program.openPayment();
    }
    await payCash();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', []]);
    terminal.now = moved;
    await start();
    await add();
    await program.openPayment();
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    answers = [false, true, true];
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
    const [, sold] = await program.journal.recentSales(2);
    expect(texts.slice(1)).toEqual([expect.stringContaining(`по чеку ${sold!.body.document.name}: верните`)]);
    await program.closeShift();
    expect(asked).toEqual([...Array(2).fill('С карты всё-таки списались 100,00'), 'Как вернули 100,00?']);
    await vi.waitFor(async () => expect(await open()).toEqual([]));
  });

  test('counts for no receipt while it goes back in cash', async () => {
    terminal.now = moved;
    await payCash();
    await program.moveCash('cash-in', kopecks(10_000), '');
    const { moveCash } = program.shiftManager;
    let paid: Promise<unknown> | undefined;
    vi.spyOn(program.shiftManager, 'moveCash').mockImplementationOnce(async (...move) => {
      // The customer pays anew before the fiscal register has booked that cash.
      paid = payCard();
      for (let turns = 0; turns < 100; turns += 1) await turn();
      return moveCash(...move);
    });
    terminal.move.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'new' } });
    answers = [true, true];
    await program.recover();
    await vi.waitFor(() => expect(paid).toBeDefined());
    await paid;
    expect([$stage.getState().kind, terminal.move.mock.calls.length, await open()]).toEqual(['thanks', 2, []]);
  });

  const showing = (receiptData: string): MoveAnswer => ({
    ...{ kind: 'unknown', advice: receiptData, isUnderWay: true },
    lastSlip: { receiptData, isCopy: true },
  });

  test.each(['put off', 'looked at', 'looked at beside another customer', 'told beside him of a receipt put aside'])(
    'is known by a new slip where the terminal shows no more than its last one, and counts once: %s',
    async (way) => {
      const maybe = 'С карты могли списаться 100,00';
      const isSeen = way !== 'put off';
      terminal.now = showing('ОПЛАТА 100.00 RRN 1');
      if (way.includes('beside')) {
        const waiting = program.shop.receipt() as OnlineReceipt;
        const isAside = way.includes('aside');
        if (isAside) await (await createDeferredReceiptManager(database)).save(waiting);
        await program.shop.reset(true);
        await add(bought);
        await program.openPayment();
        terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { receiptData: 'ОПЛАТА 100.00 RRN 2' } });
        answers = isAside ? [isSeen] : [false, isSeen];
        await payCard();
        expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', isAside ? [maybe] : [maybe, maybe]]);
        expect(texts.at(-1)?.includes('отложенный')).toBe(isAside);
        await program.shop.loadDeferredReceipt(waiting);
        await program.openPayment();
      } else {
        answers = [isSeen || undefined];
        await payCash();
        expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', [maybe]]);
      }
      answers = [true];
      const charged = terminal.move.mock.calls.length;
      await payCard();
      // Nobody says twice whose money it is.
      const again = way === 'looked at' ? [] : [maybe];
      expect([$stage.getState().kind, asked, terminal.move.mock.calls.length]).toEqual(['thanks', again, charged]);
      expect(await program.journal.notices()).toMatchObject(believed);
    },
  );

  test('is found by the totals where the slip of the next attempt has covered its own', async () => {
    answers = [false, false];
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['choosing', 2]);
    terminal.now = showing('ОПЛАТА 100.00 RRN 2');
    answers = [true];
    await payCard();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    await program.leaveToTotals({ slip: 'ИТОГО 200.00' });
    expect(asked).toEqual(['С карты всё-таки списались 100,00']);
  });

  test('is not taken again with another sum, and counts as the part that it has paid', async () => {
    const isRefused = { kind: 'choosing', advice: expect.stringMatching(/Карта уже оплатила 100,00/) };
    answers = [true];
    await payWithEchequeFx({ cash: 5000, noncash: 5000, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', [stillMoved]]);
    terminal.now = moved;
    await add(product({ vat: 20, price: 58 }));
    await program.openPayment();
    for (const noncash of [15_800, 0]) {
      await payWithEchequeFx({ cash: 15_800 - noncash, noncash, way: 'card', debtSum: 0 });
      expect($stage.getState()).toMatchObject(isRefused);
    }
    await payWithEchequeFx({ cash: 5800, noncash: 10_000, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, terminal.move.mock.calls.length, await open()]).toEqual(['thanks', 1, []]);
    expect(asked).toEqual([]);
  });

  test('counts for the debt that it was to repay, though others have bought something since', async () => {
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    const repay = () => program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000);
    answers = [false];
    await expect(repay()).rejects.toThrow();
    terminal.now = showing('ОПЛАТА 50.00 RRN 1');
    answers = [true];
    await payCash();
    await payCash();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    answers = [true];
    await repay();
    expect([asked, terminal.move.mock.calls.length]).toEqual([['С карты могли списаться 50,00'], 2]);
  });

  test('stays in the comparison though he has looked at its slip, and was paid in cash', async () => {
    terminal.now = showing('ОПЛАТА 100.00 RRN 1');
    answers = [false];
    await payCash();
    expect([$stage.getState().kind, asked.splice(0).length]).toEqual(['thanks', 1]);
    await start();
    await program.closeShift();
    expect(asked).toEqual([]);
    answers = [true];
    await program.leaveToTotals({ slip: 'ИТОГО 100.00', isShared: true });
    expect(texts.at(-1)).toMatch(/прошло 0,00\. Во всех слипах/);
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
  });

  test.each([
    ['asked nothing where they are ours', '279.00', []],
    ['told whose money it is', '379.00', ['С карты всё-таки списались 100,00', 'Как вернули 100,00?']],
    ['asked where they can’t be read', '0.00', ['Сверьте итоги терминала: смены № 1–2']],
  ])('is left to the totals where no slip has told of it, and the cashier is %s', async (_, total, told) => {
    const receiptData = 'ОПЛАТА 100.00 RRN 1';
    terminal.move.mockResolvedValue({ kind: 'moved', slip: { receiptData } });
    answers = [false];
    await payCard();
    expect(asked.splice(0)).toEqual([stillMoved]);
    // The slip is that of the next customer.
    terminal.now = showing(`КОПИЯ\n${receiptData}`);
    await program.closeShift();
    expect(asked).toEqual([]);
    // They were compared only the next day, when two others had paid, one of them at his second attempt.
    await add();
    await program.openPayment();
    await payCard();
    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    terminal.move.mockResolvedValueOnce(silent);
    answers = [false, true];
    const payLess = () => payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    await payLess();
    await payLess();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', ['Списались ли с карты 79,00?']]);
    answers = [];
    await program.leaveToTotals({ slip: `ИТОГО ${total}` });
    expect(asked).toEqual([]);
    answers = [true, false];
    await program.closeShift();
    const isGoingBack = { isRecorded: true, request: { sum: 10_000 } };
    const left = told.length > 1 ? [isGoingBack] : [];
    await vi.waitFor(async () => expect(await program.journal.notices()).toMatchObject(left));
    expect(asked).toEqual(told);
  });

  test('is asked for no more when the cashier has given it back after the totals had lacked that', async () => {
    const request = { id: 'late', sum: kopecks(10_000), direction: 'give' } as const;
    for (const isWrong of [undefined, true] as const) {
      await program.journal.commit(doubtGivenBack({ kind: 'doubted', at: 0, name: '', request, isWrong }));
    }
    await program.journal.commit(...leaveToTotals({}));
    expect(await comparison()).toEqual([-20_000, 'take 10000 no', 'give 10000 yes']);
  });

  test('stands in the totals of its own shift alone, though it counts only in the next one', async () => {
    const waiting = program.shop.receipt() as OnlineReceipt;
    const payLess = async () => {
      await add(product({ vat: 20, price: 79 }));
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    };
    await program.shop.reset(true);
    answers = [false];
    await payLess();
    terminal.now = showing('ОПЛАТА 100.00 RRN 1');
    answers = [false, false];
    await program.closeShift();
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    expect(await program.journal.notices()).toMatchObject([{ request: { sum: 10_000 }, slip: {} }]);
    await program.shop.reset(true);
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    answers = [true];
    await payCard();
    expect(await program.journal.notices()).toEqual([]);
    terminal.now = silent;
    answers = [true];
    await payLess();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 3]);
    await program.closeShift();
    await program.leaveToTotals({ slip: 'ИТОГО 79.00' });
    expect(await comparison()).toEqual([]);
  });

  test.each([
    { isMoved: true, isHeard: true, ours: 0 },
    { isMoved: false, isHeard: true, ours: 0 },
    { isMoved: true, isHeard: false, ours: 5000 },
  ])(
    'stands in the totals that were heard before the cashier has told of it, and is asked about by the next ones: %o',
    async ({ isMoved, isHeard, ours }) => {
      const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
      let look = (_: boolean) => {};
      answers = [new Promise((resolve) => (look = resolve))];
      const repaid = program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000).catch(() => {});
      await vi.waitFor(() => expect(asked).toHaveLength(1));
      comparedAt = Date.now() + 1;
      if (isHeard) await program.journal.commit(...leaveToTotals({ at: comparedAt }));
      look(isMoved);
      await repaid;
      await program.closeShift();
      await program.leaveToTotals({ slip: `ИТОГО ${ours / 100}.00`, before: comparedAt });
      expect(await comparison()).toEqual([ours, 'take 10000 no', `take 5000 ${isMoved ? 'yes' : 'no'}`]);
    },
  );

  test('may be that of the same customer’s next attempt: the totals hold one of them', async () => {
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', [stillMoved, 'Списались ли с карты 100,00?']]);
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    expect([asked, await comparison()]).toEqual([[], []]);
  });

  test('is that which the cashier has seen under the next attempt: nobody gets it back', async () => {
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0).length]).toEqual(['thanks', 2]);
    const { id: first } = terminal.move.mock.calls[0]![0];
    terminal.ask = async ({ id }) => (id === first ? moved : { kind: 'refused', advice: '' });
    await program.closeShift();
    const [sale] = await program.journal.recentCardSales(1);
    expect(sale!.payments).toMatchObject([{ id: first, state: { slip: { referenceNumber: 'late' } } }]);
    expect(asked).toEqual([]);
  });

  test('is told from the payment of a sale that only the next shift has finished', async () => {
    await program.shop.reset(true);
    terminal.move.mockResolvedValueOnce(moved);
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    const at = Date.now();
    await program.shiftManager.close(kopecks(0));
    await program.shiftManager.ready(true);
    await database.run("UPDATE operation SET shift_id = ? WHERE kind = 'sale'", [
      program.shiftManager.store.state.shift!.id,
    ]);
    await program.leaveToTotals({ slip: 'ИТОГО 100.00', at });
    expect(await program.journal.notices()).toEqual([]);
  });

  test('stands in totals that hold all shifts of which the journal has heard of none', async () => {
    await database.run("DELETE FROM operation WHERE kind = 'notice'", []);
    const life = outside.begin();
    let isFull = true;
    const batch: typeof life.database.batch = async (statements) => {
      if (isFull && statements.some(({ sql }) => sql.includes('json_object('))) throw new Error('диск полон');
      return life.database.batch(statements);
    };
    const disk = { ...life.database, batch };
    program = await startProgram({
      ...life,
      database: disk,
      terminal,
      askCashier: async () => answers.shift(),
      reconcile: async () => ({}),
    });
    answers = [];
    terminal.move.mockResolvedValueOnce(moved);
    await add();
    await program.openPayment();
    await payCard();
    await program.closeShift();
    await program.shiftManager.reconcile().catch(() => {});
    isFull = false;
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    await program.journal.commit(...leaveToTotals({}));
    expect(await comparison()).toEqual([10_000, 'take 10000 no']);
  });

  test('is not to be given back for goods that were recorded as paid at another terminal', async () => {
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    await program.leaveToTotals({});
    expect((await program.journal.notices())[0]).toMatchObject({ totals: { ours: 0, elsewhere: 10_000 } });
    answers = [false, false];
    await start();
    await program.closeShift();
    expect(asked.at(-1)).toBe('Есть ли в терминале лишняя оплата 100,00?');
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
  });

  test('is in the totals though the customer has got it back in cash', async () => {
    await payCash();
    terminal.now = moved;
    answers = [true, true];
    await add();
    await program.openPayment();
    await payCash();
    await vi.waitFor(() => expect(asked.at(-1)).toBe('Как вернули 100,00?'));
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    terminal.now = silent;
    answers = [true, true];
    await add();
    await program.openPayment();
    await payCard();
    await program.leaveToTotals({ slip: 'ИТОГО 200.00' });
    expect(await comparison()).toEqual([]);
  });

  test('is in the totals while it is owed, and leaves those of the shift in which the terminal’s menu has given it back', async () => {
    await payCash();
    terminal.now = moved;
    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    const payLess = () => payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    terminal.move.mockImplementationOnce(async () => {
      terminal.now = silent;
      return silent;
    });
    answers = [false, true];
    await payLess();
    const told = ['С карты всё-таки списались 100,00', 'Списались ли с карты 79,00?'];
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', told]);
    answers = [false];
    await program.closeShift();
    answers = [true];
    await program.leaveToTotals({});
    expect(texts.at(-1)).toContain('прошло 179,00.');

    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    answers = [true];
    await payLess();
    asked = [];
    answers = [true, false];
    await program.closeShift();
    expect(asked).toEqual(['С карты всё-таки списались 100,00', 'Как вернули 100,00?']);
    await program.leaveToTotals({});
    expect(await comparison()).toEqual([-2100, 'take 7900 yes', 'give 10000 yes']);
  });

  test('is compared with the bank’s report where the terminal has no totals, until it tells by itself', async () => {
    answers = [false, true];
    await payCard();
    await program.leaveToTotals({});
    expect(await comparison()).toEqual([10_000, 'take 10000 no', 'take 10000 yes']);
    terminal.now = moved;
    await program.closeShift();
    expect(texts).toContainEqual(expect.stringMatching(/В отчёте банка столько же\?$/));
    expect(asked).toContain('С карты всё-таки списались 100,00');
    expect(await comparison()).toEqual([10_000, 'take 10000 yes']);
  });

  test('counts by the cashier’s word where the terminal can’t tell, also for a receipt that has waited', async () => {
    terminal.now = { kind: 'unknown', advice: 'Нет операции' };
    const waiting = program.shop.receipt();
    // Another customer buys the same.
    const same = () => add(bought);
    await program.shop.reset(true);
    for (const customer of [same, () => program.shop.loadDeferredReceipt(waiting as OnlineReceipt)]) {
      await customer();
      await program.openPayment();
      if (customer === same) await payCash();
    }
    expect(asked).toEqual([]);
    answers = [true];
    await payCard();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', [stillMoved]]);
    expect(terminal.move).toHaveBeenCalledTimes(1);
    await program.closeShift();
    await program.leaveToTotals({});
    expect(await comparison()).toEqual([10_000, 'take 10000 yes']);
  });

  test('is asked about no more once the terminal knows nothing of it, and stays for the comparison', async () => {
    const ask = vi.spyOn(terminal, 'ask');
    terminal.now = { kind: 'unknown', advice: 'Нет операции' };
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    answers = [false];
    for (const _ of ['first', 'second']) {
      await payCard();
      expect([$stage.getState().kind, ask.mock.calls.length]).toEqual(['thanks', 1]);
      await add();
      await program.openPayment();
    }
    // This one has never been known to it.
    terminal.move.mockResolvedValue(terminal.now);
    answers = [false];
    await payCard();
    ask.mockClear();
    await payCash();
    expect([$stage.getState().kind, ask.mock.calls.length]).toEqual(['thanks', 0]);
    await program.leaveToTotals({});
    expect((await comparison()).filter((one) => one === 'take 10000 no')).toHaveLength(2);
  });

  test('is forgotten when the terminal says that it has not moved', async () => {
    terminal.now = { kind: 'refused', advice: '' };
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    await payCard();
    expect([$stage.getState().kind, asked, await open()]).toEqual(['thanks', [], []]);
  });
});

describe('a receipt that waits for a silent terminal', () => {
  const silent: MoveAnswer = { kind: 'unknown', advice: '', isUnderWay: true };
  let terminal: { move: Mock<Life['terminal']['move']>; ask: Mock<Life['terminal']['ask']> };
  let answers: boolean[];
  let asked: string[];
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  const paidByCard = async () => (await program.journal.recentSales(9)).map(({ body }) => body.document.noCash);
  const start = async (life = outside.begin()) => {
    const askCashier: Life['askCashier'] = async ({ title }) => {
      asked.push(title.replaceAll('\u00a0', ' '));
      return answers.shift();
    };
    program = await startProgram({ ...life, terminal, askCashier });
  };
  async function leave() {
    await add();
    await program.openPayment();
    await payCard();
    expect($stage.getState().kind).toBe('closed');
  }
  const answer = () => {
    terminal.ask.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'late', filename: 'days' } });
    return vi.advanceTimersByTimeAsync(5000);
  };

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    answers = [];
    asked = [];
    terminal = { move: vi.fn(async () => silent), ask: vi.fn(async () => silent) };
    await start();
  });

  test('is there after a power cut right after its sale has come to nothing, and is sold by itself', async () => {
    const { database: disk, ...life } = outside.begin();
    const batch: typeof disk.batch = async (statements) => {
      await disk.batch(statements);
      if (statements.some(({ sql }) => sql.startsWith('DELETE FROM operation'))) throw new Error('нет питания');
    };
    await start({ ...life, database: { ...disk, batch } });
    await add();
    await program.openPayment();
    const contact = { type: 'EMAIL', value: 'gusev@example.com' } as const;
    bringAgain({ contact });
    await payCard();
    await start();
    expect([program.waiting(), echeque.$echequeTarget.getState()]).toMatchObject([[{ contact }], null]);
    await program.recover();
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    const [sale] = await program.journal.recentSales(1);
    expect(sale!.receipts[0]!.record.counterparty).toMatchObject({ emailOrPhone: contact.value });
    expect([program.waiting(), terminal.move.mock.calls.length]).toEqual([[], 1]);
  });

  test('is sold once, though its customer comes back while another waits for the same answer', async () => {
    await leave();
    await leave();
    await add();
    await answer();
    const [newest] = program.waiting();
    await program.inTurn(async (operations) => {
      await operations.reset(true);
      await operations.loadDeferredReceipt(readReceipt(newest!.receipt));
    });
    await program.openPayment();
    await payCard();
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    await vi.advanceTimersByTimeAsync(5000);
    expect([await paidByCard(), terminal.move.mock.calls.length]).toEqual([[10_000, 10_000], 2]);
  });

  test('is asked about by itself, though it begins to wait while an earlier one waits for its turn', async () => {
    await leave();
    await add();
    await answer();
    terminal.ask.mockResolvedValue(silent);
    await program.openPayment();
    await payCard();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 10_000]));
    expect(terminal.move).toHaveBeenCalledTimes(2);
  });

  test('takes its buyer and his discount along when the next customer’s goods join it while it is sold', async () => {
    const { shop } = program;
    const id = createId('native', 'b'.padEnd(36, '0'), 'Counterparty');
    await shop.selectCounterparty(new LocalCounterparty({ id, name: 'Гусев' }));
    await add();
    await shop.selectDiscount({ type: 'PERCENT', value: decimal(10) });
    await program.openPayment();
    await payWithEchequeFx({ cash: 3000, noncash: 6000, way: 'card', debtSum: 0 });
    const load = shop.loadDeferredReceipt;
    vi.spyOn(shop, 'loadDeferredReceipt').mockImplementationOnce(async (kept) => {
      await load(kept);
      void program.add(product({ vat: 20 }), new Quantity(decimal(1)));
    });
    await answer();
    await vi.waitFor(() => expect(shop.receipt().positions).toHaveLength(1));
    await program.inTurn(async () => {});
    expect([shop.receipt().counterparty, shop.receipt().amount().toNumber(), getBrought().cash]).toEqual([
      undefined,
      100,
      undefined,
    ]);
  });

  test('is not paid in cash before somebody has said whether the card has paid it', async () => {
    await leave();
    await program.shop.loadDeferredReceipt(readReceipt(program.waiting()[0]!.receipt) as OnlineReceipt);
    await program.openPayment();
    answers = [true];
    await payCash();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('Наличные не берите'),
    });
    await payCard();
    expect([await paidByCard(), terminal.move.mock.calls.length]).toEqual([[10_000], 1]);
  });

  test('gives back the cash that lay there before a card has paid all of it', async () => {
    await add();
    await program.openPayment();
    terminal.move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
    await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
    await payCard();
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000 }]);
  });

  test('keeps the cash that was given beside the card, and counts it once the card has paid the rest', async () => {
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 5000, noncash: 7000, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, program.waiting()]).toMatchObject(['closed', [{ cash: 5000 }]]);
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([7000]));
    const [sale] = await program.journal.recentSales(1);
    expect([sale!.body.document.cash, terminal.move.mock.calls.length]).toEqual([3000, 1]);
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 2000 }]);
  });

  test('is shown together with that cash, though its payment can’t be opened', async () => {
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
    vi.spyOn(program.journal, 'spentCards').mockRejectedValueOnce(new Error('диск занят'));
    await answer();
    await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
    await vi.waitFor(() => expect(getBrought().cash).toBe(3000));
  });

  test('keeps no shift open where it is paid and can’t be sold: the cashier says so', async () => {
    await leave();
    vi.spyOn(program.journal, 'spentCards').mockRejectedValue(new Error('диск занят'));
    await answer();
    await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
    [answers, asked] = [[false], []];
    await program.closeShift();
    expect([program.shiftManager.isOpen(), asked]).toEqual([false, ['С карты всё-таки списались 100,00']]);
  });

  const buyer = createId('native', '00000000-0000-4000-8000-000000000001', 'Counterparty');

  test('needs no receipt where a card pays off a debt, and gives back the cash beside that', async () => {
    await expect(program.debtRepaymentManager.repayDebt(5000, '', buyer, 2000, 3000)).rejects.toThrow(
      'касса спишет долг',
    );
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 2000 }, { kind: 'doubted' }]);
    await add();
    await program.openPayment();
    await answer();
    expect(await program.journal.recentDeals(9)).toEqual([]);
    await payCash();
    await vi.waitFor(async () => expect(await program.journal.recentDeals(9)).toHaveLength(2));
    const [debt] = await program.journal.recentDeals(1);
    expect([debt, terminal.move.mock.calls.length]).toMatchObject([
      { direction: 'debt', payments: [{ sum: 3000 }] },
      1,
    ]);
  });

  async function returnMilk() {
    const payForMilk = () => payWithEchequeFx({ cash: 0, noncash: 9999, way: 'card', debtSum: 0 });
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { referenceNumber: '1', filename: 'days' } });
    await add(goods()[1]);
    await program.openPayment();
    await payForMilk();
    closePayment();
    await program.shop.reset(false);
    await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    await payForMilk();
    expect([$stage.getState().kind, program.waiting().length]).toEqual(['closed', 1]);
  }

  test('is finished by itself also where it gives money back to a card, and its sale is asked about once', async () => {
    await returnMilk();
    await answer();
    await vi.waitFor(async () => expect(await program.journal.recentDeals(9)).toHaveLength(2));
    expect([program.waiting(), terminal.move.mock.calls.length]).toEqual([[], 2]);
  });

  test('is paid out to nobody once its goods have come back for cash, and the cashier hears of the card at once', async () => {
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
    await returnMilk();
    await program.shop.reset(false);
    await add(goods()[1]);
    answers = [true, false];
    await program.openPayment();
    await payCash();
    closePayment();
    asked = [];
    await answer();
    await vi.waitFor(() => expect(asked).toEqual(['На карту всё-таки вернулись 99,99']));
    expect([program.waiting(), program.shop.receipt().positions.length]).toEqual([[], 0]);
    answers = [true];
    await program.closeShift();
    expect([program.shiftManager.isOpen(), (await program.journal.recentDeals(9)).length]).toEqual([false, 3]);
  });

  test('is asked about once at the end of the shift, though the cashier puts that off at the next one', async () => {
    await leave();
    await leave();
    [answers, asked] = [[false], []];
    await program.closeShift();
    expect([program.shiftManager.isOpen(), asked.length]).toEqual([true, 2]);
    answers = [false];
    await program.closeShift();
    expect([program.shiftManager.isOpen(), asked.length]).toEqual([false, 3]);
  });

  test('has the terminal compare its totals once, however often the cashier puts the end of the shift off', async () => {
    const reconcile = vi.fn(async () => ({}));
    await start({ ...outside.begin(), reconcile } as Life);
    await leave();
    terminal.ask.mockResolvedValue({ kind: 'unknown', advice: '' });
    for (const _ of 'ab') await program.closeShift();
    expect([program.shiftManager.isOpen(), reconcile.mock.calls.length]).toEqual([true, 1]);
  });

  test('is told of where the money has not moved, and so is a debt', async () => {
    await returnMilk();
    await expect(program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000)).rejects.toThrow();
    asked = [];
    terminal.ask.mockResolvedValue({ kind: 'refused', advice: '' });
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(() => expect(asked).toEqual(['На карту не вернулись 99,99', 'Карта не погасила долг на 50,00']));
    expect([program.waiting().length, await program.journal.notices()]).toEqual([1, []]);
  });

  test('is not charged again when the cashier has seen it paid, and the terminal still shows an older slip', async () => {
    const receiptData = 'ОПЛАТА 50.00';
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { receiptData } });
    await add();
    await program.openPayment();
    await payCard();
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData, isCopy: true } });
    await leave();
    answers = [true];
    await program.closeShift();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 10_000]));
    expect(terminal.move).toHaveBeenCalledTimes(2);
  });
});

describe('a terminal whose answer is lost, and that shows its last slip alone', () => {
  let slips: string[];
  let terminal: Awaited<ReturnType<typeof startTerminal>>;
  let asked: string[];
  let answers: boolean[];
  let isOutOfPaper: boolean;
  let beforePrint: () => Promise<void>;
  let comparedAt: number;
  const milk = goods()[1];
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 9_999, way: 'card', debtSum: 0 });

  beforeEach(async () => {
    terminal = await startTerminal();
    terminal.control({ undated: 1 });
    asked = [];
    answers = [];
    slips = [];
    isOutOfPaper = false;
    beforePrint = async () => {};
    comparedAt = 0;
    const life = outside.begin();
    program = await startProgram({
      ...life,
      send: (async (name: 'memstate', ...payload: []) => {
        if ((name as string) === 'receipt' && isOutOfPaper) throw OutOfPaperException;
        if ((name as string) === 'receipt') await beforePrint();
        if ((name as string) === 'slip') slips.push((payload as unknown as [{ str: string }])[0].str);
        return life.send(name, ...payload);
      }) as Life['send'],
      terminal: createSaleTerminal(new UnitodiDriver(terminal.connection, fetch), 'unitodi') as Life['terminal'],
      terminalName: 'unitodi',
      comparedAt: () => comparedAt,
      askCashier: async ({ title, details = '' }) => {
        asked.push(`${title.replaceAll('\u00a0', ' ')} ${/ОПЛАТА|ОТМЕНА|ВОЗВРАТ/.exec(details)}`);
        return answers.shift();
      },
    });
    await add(milk);
    await program.openPayment();
  });
  afterEach(() => terminal.stop());

  test('answers by a dated slip, once another has shown how its clock goes, and asks nobody', async () => {
    terminal.control({ undated: 0 });
    await payCard();
    await add(milk);
    await program.openPayment();
    terminal.control({ lose: 1 });
    await payCard();
    expect([$stage.getState().kind, asked, terminal.charged()]).toEqual(['thanks', [], 2 * 9_999]);
    for (const lose of [0, 1]) {
      closePayment();
      await program.shop.reset(false);
      await add(milk);
      answers = [true];
      await program.openPayment();
      expect($order.getState()?.back?.ways).toMatchObject({ cash: 0, noCash: 9_999 });
      terminal.control({ lose });
      await payCard();
      expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', ['Возврат по этому чеку? ОПЛАТА']]);
    }
    expect(terminal.charged()).toBe(0);
    // Nothing has moved since: what it shows is the slip of before.
    await add(milk);
    await program.openPayment();
    terminal.control({ cut: 1 });
    answers = [false];
    await payCard();
    expect([$stage.getState().kind, asked.at(-1)]).toEqual(['choosing', expect.stringContaining('Списались ли')]);
  });

  test('leaves it to the cashier which of two payments of one sum its slip is for', async () => {
    terminal.control({ undated: 0 });
    await payCard();
    terminal.control({ mute: 99 });
    for (const fault of ['cut', 'lose']) {
      await add(milk);
      await program.openPayment();
      terminal.control({ [fault]: 1 });
      await payCard();
    }
    terminal.control({ mute: 0 });
    asked = [];
    await program.closeShift();
    expect([asked, (await program.journal.recentSales(9)).length]).toEqual([
      ['Списались ли всё-таки с карты 99,99? ОПЛАТА'],
      1,
    ]);
  });

  test('leaves the customer his slip, and nobody that of the customer before', async () => {
    for (const fault of ['lose', 'cut'] as const) {
      terminal.control({ [fault]: 1 });
      answers = [true];
      await payCard();
      expect($stage.getState().kind).toBe('thanks');
      await vi.waitFor(() => expect(slips).toEqual([expect.stringMatching(/ОПЛАТА[\s\S]*99\.99/)]));
      await add(milk);
      await program.openPayment();
    }
    expect(slips).toHaveLength(1);
    expect(asked).toEqual(['Списались ли с карты 99,99? ОПЛАТА', 'Списались ли с карты 99,99? null']);
  });

  test.each([
    ['', 229.5, 'С карты могли списаться 99,99 ОПЛАТА'],
    [' of the same sum', 99.99, 'Списались ли всё-таки с карты 99,99? null'],
  ])(
    'shows and prints no slip of another account%s, and charges nobody twice whose own it has covered',
    async (_, amount, question) => {
      const waiting = program.shop.receipt() as OnlineReceipt;
      terminal.control({ lose: 1 });
      await payCard();
      const { receiptData: slip = '' } = await new UnitodiDriver(terminal.connection, fetch).payment({ amount });
      if (amount === 99.99) await program.journal.commit(...knowSlip({ id: 'other', at: Date.now(), slip }));
      await program.shop.loadDeferredReceipt(waiting);
      await program.openPayment();
      answers = [true];
      await payCard();
      expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Списались ли с карты 99,99? ОПЛАТА', question]]);
      expect([terminal.charged(), slips.join().includes(slip)]).toEqual([9_999 + amount * 100, false]);
    },
  );

  test('ends no shift before the cashier has said whether the card has paid a receipt that waits', async () => {
    const waiting = program.shop.receipt() as OnlineReceipt;
    terminal.control({ lose: 1 });
    await payCard();
    await (await createDeferredReceiptManager(database)).save(waiting);
    const isClosed = async () => (await program.journal.newestShifts())[0]?.closedAt !== undefined;
    answers = [];
    await program.closeShift();
    expect([await isClosed(), outside.books.receipts.length]).toEqual([false, 0]);
    answers = [true];
    await program.closeShift();
    await vi.waitFor(() => expect(outside.books.receipts).toHaveLength(1));
    await program.closeShift();
    expect([await isClosed(), terminal.charged()]).toEqual([true, 9_999]);
  });

  test.each([
    ['', 0],
    [', also where they were compared before its receipt was printed', -9_999],
  ])('has in its totals what the cashier gives back in its menu, and only records here%s', async (when, ours) => {
    terminal.control({ lose: 1 });
    answers = [true];
    await payCard();
    closePayment();
    await program.shop.reset(false);
    await add(milk);
    await program.openPayment();
    answers = [true];
    if (when) beforePrint = () => program.journal.commit(...leaveToTotals({}));
    await payCard();
    expect([$stage.getState(), terminal.charged()]).toMatchObject([{ kind: 'thanks', owedAt: 'terminal' }, 9_999]);
    await program.leaveToTotals({});
    expect((await program.journal.notices()).slice(-2)).toMatchObject([
      { kind: 'owed-for-return', sum: 99_99, isToCard: true },
      { isRecorded: true, totals: { ours } },
    ]);
  });

  test.each([true, false])(
    'has no return through the separate terminal in its totals (sale known: %s)',
    async (isKnown) => {
      await payCard();
      closePayment();
      await program.shop.reset(false);
      await add(isKnown ? milk : goods()[0]);
      answers = [true, true];
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'recorded-card', debtSum: 0 });
      expect($stage.getState()).toMatchObject({ kind: 'thanks', owedAt: 'terminal' });
      expect((await program.journal.notices()).filter(({ kind }) => kind === 'doubted')).toEqual([]);
    },
  );

  test.each([0, 1])(
    'shows what the cashier gives back in its menu for no other return (undated: %i)',
    async (undated) => {
      terminal.control({ undated });
      await payCard();
      closePayment();
      await program.shop.reset(false);
      await add(milk);
      answers = [true, false];
      await program.openPayment();
      terminal.control({ cut: 1 });
      await payCard();
      expect(asked).toEqual(['Возврат по этому чеку? ОПЛАТА', expect.stringContaining('Вернулись ли на карту')]);
      await payWithEchequeFx({ cash: 0, noncash: 9_999, way: 'recorded-card', debtSum: 0 });
      expect($stage.getState()).toMatchObject({ kind: 'thanks', owedAt: 'terminal' });
      const [referenceNumber] = terminal.payments.keys();
      const menu = new UnitodiDriver(terminal.connection, fetch);
      await menu.returnPayment({ amount: 99.99, referenceNumber, isSameShift: false });
      asked = [];
      await program.closeShift();
      expect(asked.join()).not.toMatch(/вернул|вернуться/);
    },
  );

  test('tells of no late payment by totals that hold a cancelled one', async () => {
    terminal.control({ cut: 1 });
    answers = [false, false];
    await payCard();
    isOutOfPaper = true;
    await payCard();
    await finishFx('giveBack');
    isOutOfPaper = false;
    await payCash();
    expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
    asked = [];
    const { receiptData: slip } = await new UnitodiDriver(terminal.connection, fetch).resultsRevise();
    await program.leaveToTotals({ slip });
    await program.closeShift();
    expect(asked).toEqual([expect.stringContaining('Сверьте итоги терминала')]);
  });

  test('has in its totals what goes back of a payment that stood in those before', async () => {
    isOutOfPaper = true;
    await payCard();
    comparedAt = Date.now();
    await program.journal.commit(...leaveToTotals({ at: comparedAt }));
    terminal.control({ lose: 1 });
    answers = [true];
    await finishFx('giveBack');
    expect([$stage.getState().kind, terminal.charged()]).toEqual(['choosing', 0]);
    await program.journal.commit(...leaveToTotals({}));
    expect(await program.journal.notices()).toMatchObject([
      { isBelieved: true, totals: { ours: -9_999, back: 9_999 } },
    ]);
  });

  test('shows the slip of a return that is still open for no earlier attempt', async () => {
    terminal.control({ undated: 0 });
    await payCard();
    closePayment();
    await program.shop.reset(false);
    await add(milk);
    answers = [true, false, false];
    await program.openPayment();
    terminal.control({ cut: 1 });
    await payCard();
    isOutOfPaper = true;
    await payCard();
    expect([$stage.getState().kind, terminal.charged()]).toEqual(['unfinished', 0]);
    asked = [];
    await program.closeShift().catch(() => {});
    expect(asked).toEqual([]);
  });

  describe('and gives back the money of a sale without its receipt', () => {
    beforeEach(async () => {
      isOutOfPaper = true;
      await payCard();
      terminal.control({ lose: 1 });
      answers = [false];
      await finishFx('giveBack');
      expect([$stage.getState().kind, asked.splice(0)]).toEqual([
        'unfinished',
        ['Вернулись ли на карту 99,99? ОТМЕНА'],
      ]);
    });

    test('is asked again before the receipt is printed', async () => {
      isOutOfPaper = false;
      answers = [true];
      await finishFx('goOn');
      expect([$stage.getState().kind, asked]).toEqual(['choosing', ['Вернулись ли на карту 99,99? ОТМЕНА']]);
      expect([outside.books.receipts, await left()]).toEqual([[], []]);
    });

    test('is left to the totals where the cashier says no once more', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      expect([$stage.getState().kind, outside.books.receipts.length]).toEqual(['thanks', 1]);
      asked = [];
      await program.leaveToTotals({ slip: 'ИТОГО 0.00' });
      await program.closeShift();
      expect(asked).toEqual([expect.stringContaining('Сверьте итоги терминала')]);
    });

    test('counts it for the goods that are returned later, when it refuses to give it back twice', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      closePayment();
      await program.shop.reset(false);
      await add(milk);
      await program.openPayment();
      answers = [true, true];
      await payCard();
      expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
      expect(await program.journal.notices()).toMatchObject(believed);
    });

    test('has in the totals of then what it refuses to give back once more', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      closePayment();
      await program.journal.commit(...leaveToTotals({}));
      await program.shop.reset(false);
      await add(milk);
      await program.openPayment();
      answers = [true, true];
      await payCard();
      expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
      await add(milk);
      await program.openPayment();
      terminal.control({ lose: 1 });
      answers = [true];
      await payCard();
      await program.journal.commit(...leaveToTotals({}));
      expect(await program.journal.notices()).toMatchObject([{ isBelieved: true, totals: { ours: 9_999 } }]);
    });

    test('ends the sale when it refuses to give it back twice, and the cashier sees why', async () => {
      answers = [true];
      await finishFx('giveBack');
      expect([$stage.getState(), asked]).toMatchObject([
        { kind: 'choosing', advice: expect.stringContaining('На карту вернулись') },
        ['Вернулись ли на карту 99,99? ОТМЕНА'],
      ]);
      expect([terminal.charged(), await left()]).toEqual([0, []]);
    });
  });

  test('leaves its slip known, though its sale is not', async () => {
    isOutOfPaper = true;
    await payCard();
    await finishFx('giveBack');
    expect([$stage.getState().kind, await left()]).toEqual(['choosing', []]);
    const { receiptData } = await new UnitodiDriver(terminal.connection, fetch).chequeCopy();
    expect([receiptData, await findSlip(program.journal, receiptData)]).toEqual([
      expect.stringContaining('ОТМЕНА'),
      expect.any(Number),
    ]);
  });

  test('gives nothing back twice: what the cashier has denied counts when he finds it on the slip', async () => {
    await payCard();
    closePayment();
    await program.shop.reset(false);
    await add(milk);
    await program.openPayment();
    terminal.control({ lose: 1 });
    answers = [true, false];
    await payCard();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('могли вернуться на карту'),
    });
    asked = [];
    answers = [true, true];
    await payCard();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', ['На карту могли вернуться 99,99 ОТМЕНА']]);
    expect([terminal.charged(), await program.journal.notices()]).toMatchObject([0, believed]);
  });

  test('is asked about before the shift takes a return along that was put aside, and when the goods come again', async () => {
    const maybe = 'На карту могли вернуться 99,99 ОТМЕНА';
    const beginReturn = async () => {
      closePayment();
      await program.shop.reset(false);
      await add(milk);
      await program.openPayment();
    };
    await payCard();
    await beginReturn();
    terminal.control({ lose: 1 });
    answers = [true, false];
    await payCard();
    const deferred = await createDeferredReceiptManager(database);
    await deferred.save(program.shop.receipt() as OnlineReceipt);
    await program.shop.reset(true);
    asked = [];
    const hasClosed = async () => (await program.journal.newestShifts())[0]!.closedAt !== undefined;
    for (const isAnswered of [false, true]) {
      answers = isAnswered ? [false] : [];
      await program.closeShift();
      const question = 'Вернулись ли всё-таки на карту 99,99? ОТМЕНА';
      expect([await hasClosed(), asked.splice(0)]).toEqual([isAnswered, [question]]);
    }
    await deferred.remove(deferred.list().map(({ id }) => id));
    answers = [true];
    await program.leaveToTotals({ slip: 'ИТОГО 0.00' });
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    await beginReturn();
    asked = [];
    answers = [true, true, true];
    await program.moveCash('cash-in', kopecks(10_000), '');
    await payCash();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', [maybe]]);
    await payCard();
    const card = 'Вернуть деньги на эту карту? ОПЛАТА';
    expect([$stage.getState().kind, asked.at(-1), terminal.charged()]).toEqual(['thanks', card, 0]);
    expect([await program.journal.notices(), await program.journal.comparedReturns()]).toEqual([[], []]);
  });

  test('charges nobody twice whose slip stood beside the cashier’s no, also when others have paid since', async () => {
    const maybe = 'С карты могли списаться 99,99 ОПЛАТА';
    terminal.control({ lose: 1 });
    answers = [false];
    await payCard();
    const waiting = program.shop.receipt() as OnlineReceipt;
    await program.shop.reset(true);
    await add(milk);
    await program.openPayment();
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual([
      'thanks',
      ['Списались ли с карты 99,99? ОПЛАТА', maybe, maybe],
    ]);
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    answers = [true];
    await payCard();
    expect([$stage.getState().kind, asked, terminal.charged()]).toEqual(['thanks', [maybe], 2 * 9_999]);
  });
});

describe('what an application has moved, though the cashier has said that it has not', () => {
  let asked: string[];
  let answers: (boolean | undefined)[];
  let isLost: boolean;
  let isCut = false;
  let silence: Promise<void> | undefined;
  let codes = 0;
  const before = Settings.get.settingsObject;
  const question = 'Прошла ли оплата через Payme на 19,99?';
  const payByApp = () =>
    payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: 'Payme', qrToken: `code${++codes}00` } });
  const registered = () => outside.module!.registered();
  const start = async () => {
    const life = outside.begin();
    program = await startProgram({
      ...life,
      send: (async (name: 'memstate', ...payload: []) => {
        if ((name as string) === 'receipt' && isCut) throw eposError('CASH_REGISTER_ERROR');
        const answer = await life.send(name, ...payload);
        if ((name as string) === 'receipt' && isLost) throw eposError('CASH_REGISTER_ERROR');
        if ((name as string) === 'receipt') await silence;
        return answer;
      }) as Life['send'],
      askCashier: async ({ title }) => {
        if (isAboutOther(title)) return true;
        asked.push(title.replaceAll('\u00a0', ' '));
        return answers.shift();
      },
    });
  };

  const serveNext = async (...products: Parameters<typeof add>[0][]) => {
    closePayment();
    await program.shop.reset(true);
    for (const one of products) await add(one);
    await program.openPayment();
  };
  const sellTwo = async (pay: () => Promise<unknown>) => {
    await serveNext(goods()[1], goods()[1]);
    await pay();
  };

  beforeEach(async () => {
    applySettings({ ...before, country: 'uz', tokenEPOS: TOKEN });
    outside = createOutside(createRandom(1), database, () => false, { isInUzbekistan: true });
    asked = [];
    answers = [false];
    isLost = true;
    silence = undefined;
    await start();
    await add(goods()[0]);
    await program.openPayment();
    await payByApp();
    isLost = false;
    expect([$stage.getState().kind, asked.splice(0), registered()]).toEqual(['choosing', [question], ['1999']]);
  });
  afterEach(() => {
    vi.useRealTimers();
    applySettings(before);
  });

  const payElsewhere = () => payWithEchequeFx({ cash: 0, noncash: 1999, way: 'recorded-card', debtSum: 0 });
  test.each([
    ['cash, which goes back', payCash, { cashBack: 1999, isCardBack: false }],
    ['another terminal, which gives it back', payElsewhere, { cashBack: 0, isCardBack: true }],
    ['another code', payByApp, { cashBack: 0, isCardBack: false }],
  ])('is looked for again before %s', async (_, pay, back) => {
    answers = [undefined, true];
    await pay();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('могла пройти') });
    await pay();
    expect([$stage.getState(), asked, registered()]).toMatchObject([
      { kind: 'thanks', ...back },
      [question, question],
      ['1999'],
    ]);
    expect([program.shop.receipt().positions, await left()]).toEqual([[], [{ kind: 'sale', state: 'done' }]]);
  });

  test('is told when its code is refused, and looked for again before another is taken', async () => {
    answers = [false, true];
    await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: 'Payme', qrToken: `code${codes}00` } });
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('посмотрите в телефоне покупателя'),
    });
    await payByApp();
    expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [question, question], ['1999']]);
  });

  test('pays for its own goods alone, also when the program has ended since', async () => {
    closePayment();
    const open = program.shop.receipt();
    await start();
    await program.shop.loadDeferredReceipt(open);
    await add(goods()[0]);
    await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    expect([$stage.getState(), asked]).toMatchObject([{ kind: 'thanks', sum: 1999, rest: 11998 }, [question]]);
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, registered(), asked.length]).toEqual(['thanks', ['1999', '11998'], 1]);
  });

  test.each([
    ['and scanned once more', 3, { rest: 9999, takenOut: undefined }],
    ['and tells which of them are not there any more', 1, { takenOut: expect.stringMatching(/^1 × [^,]+$/) }],
  ])('pays also for goods that were taken out of the receipt %s', async (_, scanned, left) => {
    isLost = true;
    answers = [false];
    await sellTwo(async () => {
      closePayment();
      await add(goods()[2]);
      await program.openPayment();
      await payByApp();
    });
    isLost = false;
    closePayment();
    await program.shop.deletePosition(0);
    for (let count = 0; count < scanned; count += 1) await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    expect($stage.getState()).toMatchObject({ kind: 'thanks', ...left });
  });

  test('leaves nothing of its receipt to the next customer, where it could not be written down', async () => {
    closePayment();
    await add(goods()[1]);
    answers = [true];
    vi.spyOn(program.journal, 'begin').mockRejectedValueOnce(new Error('диск полон'));
    await program.openPayment();
    await finishFx('goOn');
    expect([$stage.getState().kind, asked, await left()]).toEqual(['choosing', [question], []]);
    await program.shop.reset(true);
    await add(goods()[1]);
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, program.shop.receipt().positions]).toEqual(['thanks', []]);
  });

  test('is looked for again when its receipt is paid, though he has compared it while that waited', async () => {
    const compare = 'Проверьте оплату через Payme на 19,99';
    const deferred = await createDeferredReceiptManager(database);
    const waiting = program.shop.receipt() as OnlineReceipt;
    await deferred.keep(waiting);
    answers = [true];
    await program.closeShift();
    await deferred.save(waiting);
    await sellTwo(payCash);
    expect(asked.splice(0)).toEqual([compare]);
    // The next shift has taken it along.
    answers = [true];
    await program.closeShift();
    closePayment();
    await program.shop.loadDeferredReceipt(waiting);
    answers = [true];
    await program.openPayment();
    expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [compare, question], ['1999', '19998']]);
    expect(await program.journal.notices()).toEqual([]);
  });

  test('is told of once where the next receipt shows it, and waits with its own', async () => {
    await sellTwo(payCash);
    await serveNext(goods()[1]);
    isLost = true;
    answers = [false];
    await payByApp();
    isLost = false;
    const waiting = program.shop.receipt() as OnlineReceipt;
    await (await createDeferredReceiptManager(database)).save(waiting);
    asked = [];
    answers = [true];
    await serveNext(goods()[0]);
    await payCash();
    await vi.waitFor(async () => {
      expect(asked).toEqual(['Проверьте оплату через Payme на 99,99']);
      expect(await program.journal.notices()).toMatchObject([{ sum: 1999 }, { sum: 9999, isSeen: true }]);
    });
    await start();
    await program.recover();
    closePayment();
    await program.shop.loadDeferredReceipt(waiting);
    answers = [true];
    await program.openPayment();
    expect([$stage.getState().kind, asked.slice(1)]).toEqual(['thanks', ['Прошла ли оплата через Payme на 99,99?']]);
    expect(registered()).toEqual(['1999', '19998', '9999', '1999']);
  });

  describe('for a receipt that was cleared since', () => {
    beforeEach(async () => {
      closePayment();
      expect(await program.warnOfClearing()).toContain('Через Payme могли уже заплатить 19,99');
      await program.shop.reset(true);
      await add(goods()[0]);
      await add(goods()[1]);
      expect(await program.warnOfClearing()).toBeUndefined();
    });
    const whose = expect.stringMatching(/^Это тот покупатель, который платил через Payme \d\d\.\d\d \d\d:\d\d\?$/);

    test('pays for the same goods of the same customer', async () => {
      answers = [true, true];
      await program.openPayment();
      expect([$stage.getState(), asked]).toMatchObject([{ kind: 'thanks', sum: 1999 }, [whose, question]]);
      expect(program.shop.receipt().positions.map(({ assortment }) => assortment.name)).toEqual([goods()[1]!.name]);
    });

    test('pays for no other customer, who is asked about once', async () => {
      answers = [false];
      await program.openPayment();
      closePayment();
      await program.openPayment();
      await payCash();
      expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [whose], ['1999', '11998']]);
    });
  });

  test.each([
    ['goes back once', true, ['-9999'], []],
    ['is to be compared where it may go back twice', false, ['-9999', '-9999'], ['Проверьте возврат в Payme на 99,99']],
  ])('%s', async (_, isSeen, refunds, toCompare) => {
    await sellTwo(payByApp);
    await program.shop.reset(false);
    await add(goods()[1]);
    await program.openPayment();
    const giveBack = () => payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
    const question = 'Вернулись ли в Payme 99,99?';
    isLost = true;
    answers = [true, false];
    await giveBack();
    expect(asked.splice(0)).toEqual(['Возврат по этому чеку?', question]);
    isLost = false;
    answers = [undefined, isSeen];
    await giveBack();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('могли вернуться') });
    await giveBack();
    // The number of the second refund tells at once that there is a first one.
    const told = ['thanks', [question, question, ...toCompare]];
    await vi.waitFor(() => expect([$stage.getState().kind, asked]).toEqual(told));
    asked.length = 0;
    expect(registered()).toEqual(['1999', '19998', ...refunds]);
    await program.closeShift();
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99', ...toCompare]);
  });

  test.each([
    ['', false, false],
    [', also after a restart', true, false],
    [', and pays out no cash that was to be given instead', false, true],
    [', and books none after a restart', true, true],
  ])(
    'leaves nothing to compare when it has gone back at first, by the receipt that an application has paid%s',
    async (_, isCutOff, isThenInCash) => {
      closePayment();
      const sell = async (pay: () => Promise<unknown>) => {
        await program.shop.reset(true);
        await add(goods()[1]);
        await program.openPayment();
        await pay();
      };
      await sell(payByApp);
      await sell(payCash);
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      const giveBack = () => payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
      const question = 'Вернулись ли в Payme 99,99?';
      isLost = true;
      answers = [true, false];
      await giveBack();
      isLost = false;
      const later = isThenInCash ? ['9999'] : [];
      if (isThenInCash) {
        const returning = program.shop.receipt() as OnlineReceipt;
        await sell(payCash);
        // Its number tells of the refund.
        await vi.waitFor(() => expect(asked.splice(2)).toEqual(['Проверьте возврат в Payme на 99,99']));
        await program.shop.reset(false);
        await program.shop.loadDeferredReceipt(returning);
        answers = [false];
        await program.openPayment();
      }
      // The module has nothing left to give back.
      const which = isThenInCash ? [false, false, true] : [];
      answers = [...(isThenInCash ? which : [false]), isCutOff ? undefined : true];
      await (isThenInCash ? payCash : giveBack)();
      const whose = 'Возврат по этому чеку?';
      expect(asked.splice(0)).toEqual([whose, question, question, ...which.map(() => whose), question]);
      if (!isCutOff) expect($stage.getState()).toMatchObject({ kind: 'thanks', isCashKept: isThenInCash });
      if (isCutOff) {
        await start();
        answers = [true, true];
        await program.recover();
        expect(asked.splice(0)).toEqual([question, expect.stringContaining('завершён')]);
      }
      // The number and the money of the first attempt.
      const [back] = await program.journal.recentDeals(1);
      expect([back!.direction, back!.body.document]).toMatchObject(['return', { name: '1-4', cash: 0, qr: 9999 }]);
      expect(back!.payments).toMatchObject([{ way: 'eps', sum: 9999 }]);
      await sell(payCash);
      expect(registered()).toEqual(['1999', '9999', '9999', '-9999', ...later, '9999']);
      await program.closeShift();
      expect(asked).toEqual(['Проверьте оплату через Payme на 19,99']);
    },
  );

  test('is only recorded, where the module alone knows the number of what cash has paid', async () => {
    isLost = true;
    answers = [true];
    await sellTwo(payCash);
    isLost = false;
    await program.shop.reset(false);
    await add(goods()[1]);
    await program.openPayment();
    answers = [true];
    await payCash();
    expect($stage.getState()).toMatchObject({ kind: 'thanks', sum: 9999, owedAt: 'module', ways: { cash: 9999 } });
    expect(registered()).toEqual(['1999', '19998']);
  });

  describe('while the module is silent', () => {
    let paying: Promise<unknown>;
    let end: (failure?: Error) => void;
    beforeEach(async () => {
      await serveNext(goods()[1]);
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      asked.length = 0;
      silence = new Promise((resolve, reject) => {
        end = (failure) => (failure ? reject(failure) : resolve());
      });
      paying = payByApp();
      await vi.waitFor(() => expect(registered()).toHaveLength(2));
    });
    test('is asked about soon, until the module has been silent for a minute', async () => {
      answers = [false, false, false, false, true];
      await vi.waitFor(async () => {
        await vi.advanceTimersByTimeAsync(12_000);
        expect(asked.length).toBeGreaterThan(4);
      });
      await paying;
      expect([$stage.getState().kind, registered()]).toEqual(['thanks', ['1999', '9999']]);
    });

    test.each([
      ['keeps the numbers', undefined, '2', []],
      ['tells of a refusal', 'ERROR_SYSTEM', undefined, ['E-POS не принял чек на 99,99']],
    ] as const)('is believed to the cashier, and a late answer %s', async (_, refusal, number, told) => {
      answers = [true];
      await vi.advanceTimersByTimeAsync(12_000);
      await paying;
      expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', ['Прошла ли оплата через Payme на 99,99?']]);
      end(refusal && eposError(refusal));
      await vi.waitFor(async () => {
        const [sale] = await program.journal.recentSales(1);
        const { state } = sale!.receipts[0]!;
        expect(state.kind === 'printed' && state.fiscal.lastdoc?.fiscalDocumentNumber).toBe(number);
        expect(asked).toEqual(told);
        // The service hears of the sale with all that is known of it.
        const { fiscal } = outside.books.documents.get(sale!.id)?.body ?? {};
        expect(fiscal?.map(({ documentNumber }) => documentNumber)).toEqual([number]);
      });
    });

    test('has answered before the shift ends', async () => {
      answers = [true];
      await vi.advanceTimersByTimeAsync(12_000);
      await paying;
      const closed = vi.fn();
      const closing = program.closeShift().then(closed);
      await vi.advanceTimersByTimeAsync(1000);
      expect(closed).not.toHaveBeenCalled();
      end(eposError('ERROR_SYSTEM'));
      await closing;
      expect(asked).toContain('E-POS не принял чек на 99,99');
    });
  });

  const payByCard = () => payWithEchequeFx({ cash: 0, noncash: 9999, way: 'recorded-card', debtSum: 0 });
  const payMore = () => payWithEchequeFx({ cash: 10_000, noncash: 0, debtSum: 0 });
  test.each([
    ['cash is sold once when he finds it', payCash, true, true, ['9999'], []],
    ['cash with change is sold once', payMore, true, true, ['9999'], []],
    ['a card is sold once', payByCard, true, true, ['9999'], []],
    [
      'cash that he doesn’t find is told of when the next one shows it',
      payCash,
      true,
      false,
      ['9999', '9999'],
      ['чек'],
    ],
    ['cash that never was there is forgotten when the next one shows that', payCash, false, false, ['9999'], []],
    ['a return goes back once when he finds it', payCash, true, true, ['-9999'], []],
    ['a return that he doesn’t find is told of', payCash, true, false, ['-9999', '-9999'], ['чек возврата']],
  ])('so a receipt of %s', async (name, pay, isRegistered, isFound, receipts, toCompare) => {
    const isReturn = name.startsWith('a return');
    await sellTwo(payCash);
    await program.shop.reset(!isReturn);
    await add(goods()[1]);
    await program.openPayment();
    const question = `Вышел ли чек ${isReturn ? 'возврата ' : ''}на 99,99?`;
    [isLost, isCut] = [isRegistered, !isRegistered];
    answers = isReturn ? [true, false] : [false];
    await pay();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('мог уже'),
    });
    expect(asked.splice(0).at(-1)).toBe(question);
    [isLost, isCut] = [false, false];
    answers = [undefined, isFound];
    await pay();
    expect($stage.getState().kind).toBe('choosing');
    await pay();
    const compare = toCompare.map((what) => `Проверьте ${what} на 99,99`);
    await vi.waitFor(() => expect(asked).toEqual([question, question, ...compare]));
    const change = kopecks(pay === payMore ? 1 : 0);
    expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: 0, isCardBack: false, change });
    expect(registered()).toEqual(['1999', '19998', ...receipts]);
    asked.length = 0;
    await program.closeShift();
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99', ...compare]);
  });

  test.each([
    ['receipt', payCash, 'Вышел ли чек на 99,99?'],
    ['payment', payByApp, 'Прошла ли оплата через Payme на 99,99?'],
  ])('and a %s that he has seen by mistake is told of once, when the next one shows it', async (_, pay, doubt) => {
    await sellTwo(payCash);
    const sellOne = async (by: () => Promise<unknown>) => {
      await serveNext(goods()[1]);
      await by();
      expect($stage.getState().kind).toBe('thanks');
    };
    isCut = true;
    answers = [true, true];
    await sellOne(pay);
    isCut = false;
    await sellOne(payCash);
    await vi.waitFor(() => expect(asked).toEqual([doubt, 'В E-POS нет чека на 99,99']));
    await sellOne(payCash);
    await program.closeShift();
    expect(asked.slice(2)).toEqual(['Проверьте оплату через Payme на 19,99']);
  });

  test('has taken back by one receipt too many: that is the return of the next piece, also after a restart', async () => {
    await sellTwo(payCash);
    const bringBack = async () => {
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      await payCash();
    };
    const question = 'Вышел ли чек возврата на 99,99?';
    isLost = true;
    answers = [true, false];
    await bringBack();
    isLost = false;
    answers = [false, true];
    await payCash();
    await vi.waitFor(async () => {
      expect(asked.at(-1)).toBe('Проверьте чек возврата на 99,99');
      expect(await program.journal.notices()).toHaveLength(1);
    });
    await start();
    asked.length = 0;
    answers = [true, true];
    await bringBack();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Возврат по этому чеку?', question]]);
    expect(registered()).toEqual(['1999', '19998', '-9999', '-9999']);
    expect(await program.journal.doubtedReceipts()).toHaveLength(1);
  });

  test('lets nobody wait for the marking system where the module takes nothing back without its sale', async () => {
    const findOnSale = vi.fn(async () => undefined);
    program = await startProgram({ ...outside.begin(), askCashier: async () => undefined, findOnSale });
    await program.shop.reset(false);
    await program.add(goods()[4]!, new Marks([Mark.from('code')]));
    await program.openPayment();
    expect([$stage.getState(), findOnSale.mock.calls]).toMatchObject([
      { advice: expect.stringContaining('E-POS') },
      [],
    ]);
  });

  test('is no return of goods that have come back since', async () => {
    await serveNext(goods()[1]);
    await payCash();
    // The number of a receipt is lost: the next ones tell nothing.
    await serveNext(goods()[0]);
    [isLost, answers] = [true, [true]];
    await payCash();
    const bringBack = async () => {
      await program.shop.reset(false);
      await add(goods()[1]);
      answers = [true, false];
      await program.openPayment();
      await payCash();
    };
    [isLost, isCut] = [false, true];
    await bringBack();
    const waiting = program.shop.receipt() as OnlineReceipt;
    isCut = false;
    await bringBack();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    expect([asked, $stage.getState()]).toMatchObject([[], { kind: 'choosing' }]);
  });

  test('leaves the number of its receipt to no other sale, like one that nobody has seen printed', async () => {
    await serveNext(goods()[1]);
    isLost = true;
    answers = [false];
    await payCash();
    expect([$stage.getState().kind, asked]).toEqual(['choosing', [expect.stringContaining('99,99')]]);
    isLost = false;
    answers = [false];
    await payCash();
    const [sold] = await program.journal.recentSales(1);
    expect([$stage.getState().kind, sold!.body.document.name]).toEqual(['thanks', '1-3']);
  });

  test('is to be compared before the shift ends, where he has taken other money', async () => {
    closePayment();
    answers = [false, true];
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', [question]]);
    await program.closeShift();
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99']);
  });

  test('is recorded when the cashier says in the evening that its customer has left with the goods', async () => {
    await sellTwo(payCash);
    closePayment();
    await program.shop.reset(true);
    await add(goods()[1]);
    answers = [false];
    await program.closeShift();
    // The next customer's.
    expect(program.shop.receipt().positions).toHaveLength(1);
    const [other, paid] = await program.journal.recentSales(2);
    expect([asked, registered()]).toEqual([['Проверьте оплату через Payme на 19,99'], ['1999', '19998']]);
    expect([paid, await program.journal.notices()]).toMatchObject([
      { shiftId: other!.shiftId, payments: [{ way: 'eps', sum: 1999 }] },
      [],
    ]);
  });

  test.each([
    ['the same receipt', false, [false]],
    ['the same goods, which the same customer has scanned anew,', true, [true, false]],
  ])('is not recorded where %s was paid otherwise since', async (_, isAnew, told) => {
    answers = told;
    if (isAnew) await serveNext(goods()[0]);
    await payCash();
    expect(registered()).toEqual(['1999', '1999']);
    answers = [false];
    await program.closeShift();
    answers = [false];
    await program.closeShift();
    expect(asked.at(-1)).toBe('Проверьте оплату через Payme на 19,99');
    expect(await program.journal.recentDeals(2)).toHaveLength(1);
  });

  describe('back for one of two pieces', () => {
    const bringBack = async () => {
      closePayment();
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
    };
    const question = 'Вернулись ли в Payme 99,99?';
    beforeEach(async () => {
      await sellTwo(payByApp);
      [isLost, answers] = [true, [true, false]];
      await bringBack();
      isLost = false;
      await serveNext(goods()[0]);
      asked = [];
    });

    test.each([
      ['is recorded', false],
      ['is asked about before more goes back, though the cashier has found it,', true],
    ])('%s after the next customer', async (_, isChecked) => {
      answers = [isChecked];
      await payCash();
      await vi.waitFor(() => expect(asked).toContain('Проверьте возврат в Payme на 99,99'));
      await vi.waitFor(async () => expect(await program.journal.notices()).toHaveLength(1));
      if (isChecked) {
        answers = [true, true];
        await bringBack();
        expect(asked).toContain(question);
      }
      const deals = await program.journal.recentDeals(2);
      expect(deals.map(({ direction }) => direction)).toEqual(['sale', 'return']);
      expect(registered()).toEqual(['1999', '19998', '-9999', '1999']);
    });
  });

  test('adds nothing to a shift that has ended by then', async () => {
    closePayment();
    answers = [undefined, true];
    await program.closeShift();
    await program.openPayment();
    const [sale] = await program.journal.recentSales(1);
    expect(sale!.shiftId).toBe((await program.journal.newestShifts())[0]!.id);
  });
});

test('money that is owed to a customer is asked about until somebody has given it, and leaves the drawer once', async () => {
  await add();
  await program.openPayment();
  await payCash();
  const asked: string[] = [];
  let answer: boolean | undefined;
  const askCashier: Life['askCashier'] = async ({ title }) => {
    asked.push(title);
    return answer;
  };
  program = await startProgram({ ...outside.begin(), askCashier });
  await add(product({ vat: 13 }));
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr: await showCode(10_000) });
  await finishFx('giveBack');
  for (answer of [undefined, false, true]) {
    program = await startProgram({ ...outside.begin(), askCashier });
    // The power is cut as soon as the cash is booked.
    vi.spyOn(program.journal, 'answerNotice').mockRejectedValue(new Error('нет питания'));
    await program.recover();
    if (answer === false) await program.closeShift();
    await vi.waitFor(async () => expect(await program.journal.notices()).toHaveLength(answer ? 0 : 1));
  }
  expect(asked.map((title) => title.replaceAll('\u00a0', ' '))).toEqual([
    ...Array(5).fill('Верните покупателю 100,00'),
    'Как вернули 100,00?',
  ]);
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
  program = await startProgram({
    ...life,
    askCashier: async ({ title }) => {
      asked.push(title);
      return true;
    },
  });
  await add();
  await program.openPayment();
  outside.passNight();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Смена открыта больше суток']]);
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
  onTestFinished(() => {
    vi.useRealTimers();
    applySettings(before);
  });
  outside = createOutside(createRandom(1), database, () => false, { isInUzbekistan: true });
  const asked: string[] = [];
  program = await startProgram({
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
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 26 * 3_600_000 });
  await buy();
  await buy();
  expect(asked).toEqual(['Смена открыта больше суток']);
  const [shift] = await program.journal.newestShifts();
  expect([shift!.number, (await program.journal.recentSales(1))[0]!.shiftId]).toEqual([number, shift!.id]);
});

test('a register that hangs while it prints is given up, and the cashier tells whether the receipt is out', async () => {
  const life = outside.begin();
  let isHanging = false;
  const send = (async (name, ...payload) => {
    if (isHanging) return new Promise(() => {});
    const answer = await (life.send as (...call: unknown[]) => Promise<unknown>)(name, ...payload);
    isHanging = name === 'receipt';
    return isHanging ? new Promise(() => {}) : answer;
  }) as Life['send'];
  const answers = [false, true];
  const askCashier = vi.fn<AskCashier>(async () => answers.shift());
  program = await startProgram({ ...life, send, askCashier });
  await add();
  await program.openPayment();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const afterMinute = async (work: Promise<unknown>) => {
    await vi.waitFor(async () => {
      await vi.advanceTimersByTimeAsync(10_000);
      expect($stage.getState().kind).not.toBe('running');
    });
    await work;
  };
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
  // The next time it is back while the cashier still looks for the paper.
  isHanging = false;
  askCashier.mockImplementationOnce((_, withdrawn) => {
    isHanging = false;
    return new Promise((resolve) => withdrawn?.addEventListener('abort', () => resolve(undefined)));
  });
  closePayment();
  await add();
  await program.openPayment();
  await afterMinute(payCash());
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
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect(outside.books.receipts.map(({ sum }) => sum)).toEqual(['0.00', '0.00', '100.00']);
});

test('a sale of two receipts is kept once the first is printed, also when the register can’t open its shift then', async () => {
  const life = outside.begin();
  let fault: string | undefined;
  program = await startProgram({
    ...life,
    askCashier: async () => true,
    send: (async (name: 'memstate', ...payload: []) => {
      if (name === fault) throw OutOfPaperException;
      const answer = await life.send(name, ...payload);
      if ((name as string) === 'receipt') fault ??= name;
      return answer;
    }) as Life['send'],
  });
  await add(product({ taxSystem: TaxSystem.PatentBased }));
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 20_000, way: 'recorded-card', debtSum: 0 });
  for (fault of ['shiftExceeds24Hours', '']) await finishFx('goOn');
  expect($stage.getState().kind).toBe('thanks');
  expect(outside.books.receipts).toHaveLength(2);
});

test('a receipt in doubt is looked for on the paper of the register that was to print it', async () => {
  const life = outside.begin();
  const texts: string[] = [];
  let isReplaced = false;
  program = await startProgram({
    ...life,
    askCashier: async ({ text }) => void texts.push(text),
    send: (async (name: 'memstate', ...payload: []) => {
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
});

test('a document that the service stumbles over keeps no other from it for long', async () => {
  let stone: string | undefined;
  const post: Life['post'] = async ({ body }) => {
    stone ??= body.syncId;
    if (body.syncId === stone) throw DravikError.fromString(ErrorMessage.ServiceError, 500);
  };
  program = await startProgram({ ...outside.begin(), post });
  for (let sale = 0; sale < 2; sale += 1) {
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
  }
  await program.documents.send();
  const now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now + 60_000);
  onTestFinished(() => clock.mockRestore());
  await program.documents.send();
  expect(await database.all('SELECT id FROM documents', [])).toEqual([{ id: stone }]);
});

test.each([
  [true, { kind: 'thanks' }],
  // It was silent and is back: no more is it called disconnected.
  [false, { kind: 'choosing', advice: expect.stringContaining('Проверьте бумагу') }],
])('a register that names no last receipt gets none twice: the cashier tells, %s', async (isSeen, stage) => {
  const life = outside.begin();
  const asked: string[] = [];
  program = await startProgram({
    ...life,
    send: (async (name: 'memstate', ...payload: []) => {
      const answer = await life.send(name, ...payload);
      if (name === 'memstate') return { fiscalParams: answer.fiscalParams };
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
  await insert('strange', { ...openSale.obj, id: 'strange', direction: 'barter' });
  const asked: string[] = [];
  const life = outside.begin();
  const [payment] = openSale.obj.payments;
  // The customer was charged before the power went.
  outside.terminal.note(payment!.id, payment!.sum);
  program = await startProgram({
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
  const silent: Life['terminal'] = { ...life.terminal, move: () => new Promise(() => {}) };
  const declined: Life['terminal'] = { ...life.terminal, ask: async () => ({ kind: 'refused', advice: '' }) };
  const giftCard = { name: '7', status: 'CAN_BE_USED', currentBalance: kopecks(2000) };
  program = await startProgram({ ...life, terminal: silent });
  await add();
  await program.openPayment();
  appStore.dispatch(giftCardSlice.actions.returnGiftCard(giftCard));
  void payWithEchequeFx({ cash: 3000, noncash: 5000, way: 'card', debtSum: 0 });
  await vi.waitFor(async () =>
    expect((await program.journal.openSales())[0]?.payments[1]).toMatchObject({ state: { kind: 'asked' } }),
  );
  program = await startProgram({ ...outside.begin(), terminal: declined });
  await program.recover();
  await vi.waitFor(() => expect([$cashTaken.getState(), $giftCard.getState()]).toEqual([3000, giftCard]));
  expect(program.shop.receipt().positions).toHaveLength(1);
});
