/*
 * Plays sales and returns through the whole program and checks that money, points and marked
 * pieces go back as they came. It begins with the ways of payment by country, goes on to a row cut
 * in two and a restart in the middle of a return, and ends with goods brought without a receipt,
 * where the program looks for their sale and asks the cashier. The steps keep one order: fill the
 * receipt, call `openPayment`, and only then read `$requiredSum` or the plan and pay.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { eposError } from '#fiscal/page/epos/errors.ts';
import { $order, $requiredSum, $stage, closePayment, payWithEchequeFx } from '#payments/model/payment.ts';
import type { PaymentParts } from '#payments/model/sale-payment.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { decimal } from '#receipt/test-shop.fixture.ts';
import { type Sale, WAYS } from '#sales-core/journal/sale.ts';
import { makeReturn } from '#sales-core/till/returns/find-sale.ts';
import { toPaymentParts } from '#sales-core/till/returns/plan-return.ts';
import { isRepaid } from '#sales-core/till/returns/return-terms.ts';
import { keptRows } from '#sales-core/till/returns/take-back.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { goods, soldGoods } from './goods.ts';
import { createOutside, type Life } from './outside.ts';
import { applyGiftCard, findDifferences } from './play-day.ts';
import { type Program, startProgram } from './program.ts';
import { createRandom } from './random.ts';

const nothing = { cash: 0, noncash: 0, debtSum: 0 } as const;
const byCash = (cash: number): PaymentParts => ({ ...nothing, cash });
const byCard = (noncash: number): PaymentParts => ({ ...nothing, noncash, way: 'card' });
/**
 * Gives each application payment a token of its own: `payme00token1`, then `payme00token2`.
 */
let tokens = 0;
const byApp = (): PaymentParts => ({ ...nothing, eps: { type: 'Payme', qrToken: `payme00token${++tokens}` } });
const toApp = (): PaymentParts => ({ ...nothing, eps: { type: '', qrToken: '' } });
const recorded = (noncash: number): PaymentParts => ({ ...nothing, noncash, way: 'recorded-card' });
const byCode = (amount: number): PaymentParts => ({
  ...nothing,
  qr: { amount, uuid: 'qr', transactionId: 'qr', acquiringType: 'SBP', externalOperationId: 'qr' },
});

/** How the customer pays, and what the cashier presses when he comes back without his receipt. */
const PAID = {
  cash: [byCash, byCash],
  card: [byCard, byCard],
  'card at a separate terminal': [recorded, recorded],
  'cash and card': [(due: number) => ({ ...byCard(due - 10_000), cash: 10_000 }), byCard],
  'gift card and cash': [byCash, byCash],
  'cash without a receipt': [
    (due: number) => ({ ...byCash(due), isNonFiscal: true }),
    (due: number) => ({ ...byCash(due), isNonFiscal: true }),
  ],
  'QR code': [byCode, recorded],
  application: [byApp, toApp],
} as const satisfies Record<string, [pay: (due: number) => PaymentParts, giveBack: (due: number) => PaymentParts]>;
type Way = keyof typeof PAID;

/**
 * Each country leaves out one of the eight ways, the QR code in `uz` and the application
 * elsewhere, so three countries give 21 cases.
 */
const cases = (['ru', 'kz', 'uz'] as const).flatMap((country) =>
  (Object.keys(PAID) as Way[])
    .filter((way) => way !== (country === 'uz' ? 'QR code' : 'application'))
    .map((way) => [country, way] as const),
);

const CODES = ['010460000000002221first', '010460000000002221second'];

/** Two of one product, a weight and two marked pieces; from the second of `parts` on, what the first has left. */
async function fill({ shop }: Program, parts: number, part: number) {
  const [bread, , cheese, , shoes] = goods();
  // One part holds 2 of bread, 0.333 of cheese and both codes. Of two parts, the first holds 1 of
  // bread, all the cheese and the first code, the second 1 of bread and the second code. The parts
  // must add up to the whole sale, or its returns would leave something behind.
  const share = decimal(2).div(parts);
  await shop.addPosition(bread!, new Quantity(share));
  if (part === 0) await shop.addPosition(cheese!, new Quantity(decimal(0.333)));
  const codes = parts === 1 ? CODES : [CODES[part]!];
  await shop.addPosition(shoes!, new Marks(codes.map(Mark.from)));
}

async function pay(program: Program, parts: PaymentParts) {
  // The stage is checked before `closePayment` ends it. The sender is awaited here because a
  // commit merely starts it in the background.
  await payWithEchequeFx(parts);
  expect($stage.getState()).toMatchObject({ kind: 'thanks' });
  closePayment();
  await program.documents.send();
}

/** What moved, in the words of the way back. */
const moved = (sales: readonly Sale[]) => {
  // Sales and returns are both counted under the way in which the money goes back, so a sale whose
  // money returns by another way can still be compared with its return. For that, a way back must
  // lead back to itself.
  const sums: Partial<Record<string, number>> = {};
  for (const { way, sum } of sales.flatMap(({ payments }) => payments)) {
    const back = WAYS[way].back!;
    sums[back] = (sums[back] ?? 0) + sum;
  }
  return sums;
};
const total = (sales: readonly Sale[], of: (document: Sale['body']['document']) => number) =>
  sales.reduce((sum, { body }) => sum + of(body.document), 0);
/**
 * Sums are added up over all the documents, so two halves can equal one sale. The taxation types
 * become a sorted set, because two returns have more receipts than the one sale. `bonus!` relies
 * on a named buyer, which `sell` below provides.
 */
const told = (sales: readonly Sale[]) => ({
  sum: total(sales, ({ sum }) => sum),
  points: total(sales, ({ bonus }) => bonus!.spent),
  moved: moved(sales),
  taxes: [...new Set(sales.flatMap(({ receipts }) => receipts.map(({ record }) => record.taxationType)))].sort(),
});

test.each(cases)('%s: what was paid by %s goes back as it came, in every book', async (country, way) => {
  // Disposed when the test's scope ends, also after a failed expectation.
  using database = openTestDatabase();
  const random = createRandom(1);
  const outside = createOutside(random, database, () => false, { isInUzbekistan: country === 'uz' });
  applySettings({ ...Settings.get.settingsObject, country, tokenEPOS: TOKEN });
  const program = await startProgram(outside.begin());
  const { shop, journal, ac } = program;
  // Both maps are filled while the test sells and handed to `findDifferences` at the end.
  const cards = new Map<string, number>();
  const agreements = new Map<string, number>();
  const [payParts, backParts] = PAID[way];

  /** Each buyer comes once. */
  async function sell() {
    // The count of earlier buyers, padded to 36 characters, serves as the id: zeros that end in 0,
    // then in 1. `agreements` grows just below, so no id comes twice.
    const uuid = String(agreements.size).padStart(36, '0');
    const buyer = { id: createId('native', uuid, 'Counterparty'), name: 'Гусев', bonus: {} };
    agreements.set(uuid, 7);
    await database.run('INSERT INTO counterparty (id, json_version, load_version, name, obj) VALUES (?, 1, 1, ?, ?)', [
      ...[buyer.id, buyer.name, JSON.stringify(buyer)],
    ]);
    await fill(program, 1, 0);
    await shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    await shop.recalc('SPEND', 7);
    await program.openPayment();
    // The gift card goes in after `openPayment` and before `$requiredSum` is read, so that the
    // cash covers only what the card leaves.
    if (way.startsWith('gift card')) applyGiftCard(random, cards);
    await pay(program, payParts($requiredSum.getState()));
    const [sale] = await journal.recentSales(1);
    return sale!;
  }

  /** As whoever has found the sale in the history: half of what can be halved, or all that is left. */
  async function takeBack(sale: Sale, isHalf: boolean) {
    // Read anew for each return: the second must know of the first, or `keptRows` would offer the
    // whole sale again.
    const known = (await journal.saleWithReturns(sale.id))!;
    const items = await soldGoods(sale);
    const rows = keptRows(sale, known.returns).flatMap((row, index) => {
      // Two of bread go back as 1 and 1. The cheese isn't 2, so the count stays 2 and the minimum
      // is its 0.333: it goes whole with the first half. On the second call its row has 0 left and
      // is dropped, but within the same `flatMap`, so `index` still matches the rows with the
      // items of the sale.
      const count = isHalf && row.quantity === 2 ? 1 : 2;
      const back = { row, item: items[index]!, quantity: Math.min(count, row.quantity) };
      return row.quantity > 0 ? { ...back, marks: (row.marks ?? []).slice(0, count) } : [];
    });
    const { receipt, plan } = await makeReturn({ journal, ac }, shop.receipt(), known, rows);
    await shop.loadDeferredReceipt(receipt);
    await program.openPayment();
    await pay(program, toPaymentParts(plan));
  }

  // The drawer holds something to pay out.
  await shop.addPosition(goods()[4]!, new Marks(['a', 'b', 'c'].map(Mark.from)));
  await program.openPayment();
  await pay(program, byCash($requiredSum.getState()));
  for (const parts of [1, 2]) {
    const sale = await sell();
    // A single part takes everything at once; of two, the first takes half and the second what is
    // left.
    for (let part = 0; part < parts; part += 1) await takeBack(sale, part + 1 < parts);
    const { returns } = (await journal.saleWithReturns(sale.id))!;
    expect(told(returns)).toEqual(told([sale]));
    // A row must have neither goods nor money left: a kopeck lost in rounding the halves would
    // show in `sum`.
    expect(keptRows(sale, returns).filter(({ quantity, sum }) => quantity > 0 || sum > 0)).toEqual([]);
  }
  for (const parts of [1, 2]) {
    const sale = await sell();
    for (let part = 0; part < parts; part += 1) {
      // `reset(false)` starts a return, `reset(true)` a sale. Here nobody names the sale, so the
      // parts are what the cashier presses and not those of a plan.
      await shop.reset(false);
      await fill(program, parts, part);
      await program.openPayment();
      await pay(program, backParts($requiredSum.getState()));
    }
    const { returns } = (await journal.saleWithReturns(sale.id))!;
    // The codes of the shoes tell whose return it is.
    expect(told(returns)).toEqual(told([sale]));
  }
  expect(await findDifferences(database, outside, { cards, agreements }, undefined)).toEqual([]);
});

test('a marked piece that its price has cut into two rows comes back also row by row', async () => {
  using database = openTestDatabase();
  applySettings({ ...Settings.get.settingsObject, country: 'ru' });
  const program = await startProgram(createOutside(createRandom(1), database, () => false).begin());
  const { shop, journal, ac } = program;
  // 1.222 at 614.29 comes to 750.66, and less 52.55 to 698.11. A price of 571.28 would give 698.10
  // and 571.29 would give 698.12, so no single price in whole kopecks fits, and the piece takes
  // two rows.
  const piece = new QuantityWithMark(decimal(1.222), [Mark.from('piece')]);
  await shop.addPosition(goods()[2]!, piece, undefined, undefined, decimal(614.29));
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(52.55) });
  await program.openPayment();
  await pay(program, byCash($requiredSum.getState()));
  const [sale] = await journal.recentSales(1);
  const items = await soldGoods(sale!);
  for (const [index, item] of items.entries()) {
    // The rows go back in separate returns, each planned with the one before it on record. The
    // kept rows hold their places, so `index` still finds the row of `item` after the first has
    // gone back.
    const known = (await journal.saleWithReturns(sale!.id))!;
    const row = keptRows(sale!, known.returns)[index]!;
    const back = { row, item, quantity: row.quantity, marks: row.marks ?? [] };
    const { receipt, plan } = await makeReturn({ journal, ac }, shop.receipt(), known, [back]);
    await shop.loadDeferredReceipt(receipt);
    await program.openPayment();
    await pay(program, toPaymentParts(plan));
  }
  const { returns } = (await journal.saleWithReturns(sale!.id))!;
  expect([items.length, moved(returns)]).toEqual([2, moved([sale!])]);
});

test('a return that ends after a restart remembers, too, that the tax office doesn’t know its sale', async () => {
  using database = openTestDatabase();
  applySettings({ ...Settings.get.settingsObject, country: 'uz', tokenEPOS: TOKEN });
  const life = createOutside(createRandom(1), database, () => false, { isInUzbekistan: true }).begin();
  // Breaks the return off at the card terminal: it throws instead of answering, so the program
  // can't know whether the money has moved.
  const move: Life['terminal']['move'] = async () => {
    throw new Error('нет питания');
  };
  const { shop, journal, ac, ...program } = await startProgram(life);
  await shop.addPosition(goods()[0]!, new Quantity(decimal(1)));
  await program.openPayment();
  await payWithEchequeFx(byCard($requiredSum.getState()));
  closePayment();
  const [sale] = await journal.recentSales(1);
  const known = (await journal.saleWithReturns(sale!.id))!;
  const [item] = await soldGoods(sale!);
  // With no returns given, the rows are those of the sale in full.
  const [row] = keptRows(sale!, []);
  const { receipt, plan } = await makeReturn({ journal, ac }, shop.receipt(), known, [
    { row: row!, item: item!, quantity: 1, marks: [] },
  ]);
  const cutOff = await startProgram({ ...life, terminal: { ...life.terminal, move } });
  await cutOff.shop.loadDeferredReceipt(receipt);
  await cutOff.openPayment();
  // Paid without the helper `pay`, which expects the stage `thanks`; this payment has no such end.
  await payWithEchequeFx(toPaymentParts(plan));
  // The restart on the same database. Asked about the broken move, the terminal now says that the
  // money has moved, so `recover` can go on to the receipt, and there the fiscal module answers
  // with an error. Calls other than `receipt` reach the life's own `send` unchanged.
  const again = await startProgram({
    ...life,
    terminal: { ...life.terminal, ask: async () => ({ kind: 'moved', slip: {} }) },
    send: (async (name, ...payload) => {
      if (name === 'receipt') throw eposError('ERROR_FISCAL_INDICATOR');
      return (life.send as (...call: unknown[]) => unknown)(name, ...payload);
    }) as Life['send'],
  });
  await again.recover();
  // Looked up by the id of the sale, not of the return: the mark must stay with the sale itself.
  const [{ state }] = (await journal.findDone(sale!.id))!.receipts as [Sale['receipts'][number]];
  expect(state).toMatchObject({ fiscal: { isUnknown: true } });
});

describe('goods that come back without a receipt', () => {
  const buyer = { id: createId('native', '0'.repeat(36), 'Counterparty'), name: 'Гусев', bonus: {} };
  // Milk costs 9999 kopecks and eggs 12 935; the expected sums below build on that.
  const [, milk, , eggs] = goods();
  let database: ReturnType<typeof openTestDatabase>;
  let program: Program;
  let offered: string[];
  let isHis: boolean;

  beforeEach(async () => {
    database = openTestDatabase();
    applySettings({ ...Settings.get.settingsObject, country: 'ru' });
    offered = [];
    isHis = true;
    const askCashier: Life['askCashier'] = async ({ details = '' }) => {
      // Non-breaking spaces become plain ones, so the expected texts can be written with ordinary
      // spaces. `isHis` is read at each question, so a test can change the answer after the
      // program has started.
      offered.push(details.replaceAll('\u00a0', ' '));
      return isHis;
    };
    program = await startProgram({ ...createOutside(createRandom(1), database, () => false).begin(), askCashier });
  });
  // The database is opened in one hook and used in the tests, so no single scope could close it by
  // `using`.
  afterEach(() => database[Symbol.dispose]());

  const bring = async (...items: (typeof milk)[]) => {
    for (const item of items) await program.shop.addPosition(item!, new Quantity(decimal(1)));
  };
  async function sell(items: readonly (typeof milk)[], parts: (due: number) => PaymentParts = byCash, points = 0) {
    await bring(...items);
    // A plain cash sale stays without a buyer, while points and credit bring him in. The
    // comparison is by reference: another function that pays in cash would name him too.
    if (parts !== byCash || points > 0) await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    if (points > 0) await program.shop.recalc('SPEND', points);
    await program.openPayment();
    await pay(program, parts($requiredSum.getState()));
  }
  const onCredit = (debtSum: number): PaymentParts => ({ ...nothing, debtSum });

  test.each([
    ['points', byCash, 50, 5099],
    ['nobody yet', onCredit, 0, 9999],
  ] as const)('are asked about where %s paid for them, though another sale holds all of them', async (...about) => {
    const [, parts, points, sum] = about;
    await sell([milk], parts, points);
    await sell([eggs]);
    await sell([milk, eggs]);
    offered = [];
    await program.shop.reset(false);
    await bring(milk, eggs);
    await program.openPayment();
    // Sale 1-1 is offered, and not the later cash sale that holds both goods. As the cashier
    // agrees, the sum is that of its milk alone: 9999 on credit, or 5099 where points have covered
    // 4900.
    expect([offered, $requiredSum.getState()]).toEqual([[expect.stringMatching(/^№ 1-1 /)], sum]);
  });

  async function earn() {
    await program.shop.reset(true);
    await bring(milk);
    await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    await program.shop.recalc('EARN');
    await program.openPayment();
    await pay(program, byCash($requiredSum.getState()));
  }

  test('are asked about for the points of their newest sale, not for those of each buyer before', async () => {
    isHis = false;
    const asked: number[] = [];
    for (const sold of [earn, earn, () => sell([milk])]) {
      await program.shop.reset(true);
      await sold();
      offered = [];
      await program.shop.reset(false);
      await bring(milk);
      await program.openPayment();
      asked.push(offered.length);
      // The return is given up unpaid, so it takes nothing from the sales that the next round
      // looks at.
      closePayment();
    }
    // The second round has two sales with points and still raises one question. In the third the
    // newest sale of milk has neither buyer nor points, and the older ones are not asked about.
    expect(asked).toEqual([1, 1, 0]);
  });

  test('take back the points that they have earned, though nobody names the buyer', async () => {
    await earn();
    await program.shop.reset(false);
    await bring(milk);
    await program.openPayment();
    await pay(program, byCash($requiredSum.getState()));
    const [back, sale] = await program.journal.recentDeals(2);
    // Checked first, because two documents that both lack earned points would be equal as well.
    expect(sale!.body.document.bonus?.earned).toBeGreaterThan(0);
    expect(back!.body.document.bonus).toEqual(sale!.body.document.bonus);
  });

  test('are asked about also where more are brought than their sale has left', async () => {
    await sell([milk, milk], byCash, 50);
    // Two of milk are 19 998, and 14 998 after 5000 in points, so one comes to 7499. In the second
    // round two are brought but one is left, and the sum stays 7499.
    for (const brought of [[milk], [milk, milk]]) {
      await program.shop.reset(false);
      await bring(...brought);
      await program.openPayment();
      expect($requiredSum.getState()).toBe(7499);
      await pay(program, byCash(7499));
    }
  });

  // The debt is 19 998, and one milk of 9999 comes back. The card goes first, up to what it has
  // repaid: after 10 000 in cash and 9998 by card, 9998 goes to the card and 1 is paid in cash.
  // Where cash has already covered the whole debt, a later card payment has no share in this sale,
  // and all 9999 goes back in cash.
  test.each<[string, [cash: number, card: number][], Partial<Record<string, number>>, isNamed?: boolean]>([
    ['by card', [[0, 19_998]], { card: 9999 }],
    ['by card, also where the buyer is named', [[0, 19_998]], { card: 9999 }, true],
    ['in cash', [[19_998, 0]], { cash: 9999 }],
    [
      'in cash, and the rest by card',
      [
        [10_000, 0],
        [0, 9998],
      ],
      { cash: 1, card: 9998 },
    ],
    [
      'in cash, as a later one was by card',
      [
        [19_998, 0],
        [0, 9998],
      ],
      { cash: 9999 },
    ],
  ])('go back the way their debt was repaid: %s', async (_, repayments, expected, isNamed = false) => {
    await sell([milk, milk], onCredit);
    for (const [cash, card] of repayments) {
      await program.debtRepaymentManager.repayDebt(cash + card, '', buyer.id, cash, card);
    }
    offered = [];
    await program.shop.reset(false);
    await bring(milk);
    if (isNamed) await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    await program.openPayment();
    // The question tells the cashier beforehand where the money goes. Without a card its text ends
    // in the whole 199,98 that was sold on credit, not in the 99,99 that comes back.
    expect(offered).toEqual([expect.stringMatching(expected.card ? /Безналичными вернётся/ : /В долг +199,98$/)]);
    // The parts planned in `$order` decide; where there are none, the required sum goes back in
    // cash.
    await pay(program, $order.getState()?.back?.parts ?? byCash($requiredSum.getState()));
    const [back, repaid] = await program.journal.recentDeals(2);
    expect(moved([back!])).toEqual(expected);
    // The card's part comes last among the payments of the return. Its `origin` must carry the
    // slip of the repayment, since the sale itself was on credit and has no slip.
    const slips = [repaid!.payments[0]!.state, back!.payments.at(-1)!.origin] as { slip?: object }[];
    if (expected.card) expect(slips[1]).toMatchObject(slips[0]!.slip!);
  });

  test('are known to be paid, though their buyer owes for others', async () => {
    await sell([milk], onCredit);
    await program.debtRepaymentManager.repayDebt(9999, '', buyer.id, 0, 9999);
    await sell([eggs], onCredit);
    // `recentSales` passes over the repayment made between these two sales, whereas `recentDeals`
    // counts repayments too.
    const [owed, repaid] = await program.journal.recentSales(2);
    expect([await isRepaid(program.journal, repaid!), await isRepaid(program.journal, owed!)]).toEqual([true, false]);
  });

  test('take no more from a card than it has repaid for all sales on credit together', async () => {
    for (const item of [milk, eggs]) {
      await sell([item], onCredit);
      await program.shop.reset(true);
    }
    await program.debtRepaymentManager.repayDebt(5000, '', buyer.id, 5000, 0);
    await program.debtRepaymentManager.repayDebt(17_934, '', buyer.id, 0, 17_934);
    // Of the 22 934 owed, 17 934 was repaid by card. The eggs come first and take 12 935 of it,
    // which leaves 4999 for the milk; its other 5000 goes back in cash. Counting each sale alone
    // would have given the milk 9999 from the card.
    for (const item of [eggs, milk]) {
      await program.shop.reset(false);
      await bring(item);
      await program.openPayment();
      await pay(program, $order.getState()?.back?.parts ?? byCash($requiredSum.getState()));
    }
    const [last, first] = await program.journal.recentDeals(2);
    expect([moved([first!]), moved([last!])]).toEqual([{ card: 12_935 }, { cash: 5000, card: 4999 }]);
  });

  test('go back to each card that has repaid their debt, one after the other', async () => {
    await sell([milk, milk], onCredit);
    for (const [cash, card] of [
      [1000, 0],
      [0, 9499],
      [0, 9499],
    ] as const) {
      await program.debtRepaymentManager.repayDebt(cash + card, '', buyer.id, cash, card);
    }
    // The debt of 19 998 was repaid as 1000 in cash and twice 9499 by card. Each milk of 9999
    // takes 9499 from one card payment, and its last 500 comes from the cash, not from the other
    // card.
    for (const _ of ['first', 'second']) {
      await program.shop.reset(false);
      await bring(milk);
      await program.openPayment();
      await pay(program, $order.getState()!.back!.parts!);
    }
    const [last, first] = await program.journal.recentDeals(2);
    expect([moved([first!]), moved([last!])]).toEqual([
      { cash: 500, card: 9499 },
      { cash: 500, card: 9499 },
    ]);
    // The sums of both returns are the same, so they can't show whether one card was used twice;
    // the reference numbers of the repayments can.
    const [cardOf, other] = [first!, last!].map(({ payments }) => payments.at(-1)!.origin?.referenceNumber);
    expect(cardOf).not.toBe(other);
  });
});
