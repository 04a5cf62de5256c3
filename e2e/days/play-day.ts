import { setImmediate as turn } from 'node:timers/promises';
import { ServicePath } from '#api/contract.ts';
import { giftCardSlice } from '#payments/giftcards/state.ts';
import {
  $giftCardSum,
  $requiredSum,
  $stage,
  closePayment,
  finishFx,
  payWithEchequeFx,
} from '#payments/model/payment.ts';
import type { PaymentParts } from '#payments/model/sale-payment.ts';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { decimal } from '#receipt/test-shop.fixture.ts';
import type { CoreDatabase } from '#sales-core/journal/database.ts';
import { DEAL_KINDS, isSoldBy } from '#sales-core/journal/operations.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { saleTxt } from '#sales-core/texts/sale-txt.ts';
import { makeReturn } from '#sales-core/till/returns/find-sale.ts';
import { toPaymentParts } from '#sales-core/till/returns/plan-return.ts';
import { exceeds, returnableRows } from '#sales-core/till/returns/take-back.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { kopecks, toKopecks } from '#shared/domain/money.ts';
import { toPenny } from '#shared/format/price.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { type CardTraits, MEMORIES } from './card-terminal.ts';
import { goods, lateGood, soldGoods } from './goods.ts';
import { createOutside, FINE, type Outside, type Spoil } from './outside.ts';
import { type Program, startProgram, untilSold } from './program.ts';
import { createRandom, type Random } from './random.ts';
import type { RealDevices } from './real-devices.ts';
import { BANKS, type BankName } from './slips.ts';

export interface DayOptions {
  readonly spoil?: Spoil;
  readonly devices?: RealDevices;
  /** The register doesn't number its documents. */
  readonly isUncounted?: boolean;
  readonly isInUzbekistan?: boolean;
}

let codes = 0;

async function fillReceipt(random: Random, { shop }: Program) {
  for (let row = random.int(1, 4); row > 0; row -= 1) {
    const item = random.pick(goods());
    const isWeighed = item.assortment.packagingType.isFractional;
    const quantity = new Quantity(isWeighed ? decimal(random.int(1, 3000)).div(1000) : decimal(random.int(1, 5)));
    await shop.addPosition(item, item.marked ? new Marks([Mark.from(`code ${++codes}`)]) : quantity);
  }
  if (random.chance(0.3)) await shop.selectDiscount({ type: 'PERCENT', value: decimal(random.int(1, 50)) });
  if (random.chance(0.2)) await shop.changeMode(false);
}

/** The points that buyers have agreed to spend. */
type Agreements = Map<string, number>;

/** A buyer with points; some spend them, also when one more product comes. */
async function nameBuyer(random: Random, { shop }: Program, agreements: Agreements) {
  const uuid = String(agreements.size).padStart(36, '0');
  agreements.set(uuid, 0);
  const record = { id: createId('native', uuid, 'Counterparty'), name: uuid, bonus: {} };
  await shop.selectCounterparty(new OnlineCounterparty(record, null));
  if (!shop.receipt().isDemand || random.chance(0.4)) return;
  const points = random.int(1, 9);
  await shop.recalc('SPEND', points);
  if (shop.receipt().kind !== 'OnlineRecalcReceipt') return;
  agreements.set(uuid, points);
  await shop.backToEditing();
  if (random.chance(0.5)) await shop.addPosition(goods()[0]!, new Quantity(decimal(1)));
}

/** As from the history: a part of an earlier sale becomes the receipt; answers how the money goes back. */
async function bringBack(
  random: Random,
  { shop, journal, ac }: Program,
  sales: readonly string[],
  accounts: Outside['accounts'],
) {
  const known = sales.length > 0 ? await journal.saleWithReturns(random.pick(sales)) : undefined;
  if (!known || known.sale.payments.some(({ way }) => way === 'debt')) return undefined;
  const items = await soldGoods(known.sale);
  const kept = returnableRows(known.sale, known.returns).map((row, index) => ({ row, item: items[index]! }));
  const rows = kept
    .filter(({ row }) => row.quantity > 0)
    .slice(0, random.int(1, 4))
    .map(({ row, item }) => {
      const { marks = [] } = row;
      const part = item.assortment.packagingType.isFractional ? row.quantity / 2 : random.int(1, row.quantity);
      const quantity = marks.length > 0 ? row.quantity : Math.max(0.001, Math.round(part * 1000) / 1000);
      return { row, item, quantity, marks };
    });
  if (rows.length === 0) return undefined;
  const { receipt, plan } = await makeReturn({ journal, ac }, shop.receipt(), known, rows);
  await shop.reset(false);
  await shop.loadDeferredReceipt(receipt);
  accounts.serve(known.sale.id);
  return toPaymentParts(plan);
}

/** The balances of the customers' gift cards in the morning; each customer has a new one. */
type Cards = Map<string, number>;

export function applyGiftCard(random: Random, cards: Cards) {
  const balance = random.int(1, 200_000);
  const card = { name: `card ${cards.size}`, status: 'CAN_BE_USED', currentBalance: kopecks(balance) };
  cards.set(card.name, balance);
  const { getGiftCardDetails, acceptGiftCard } = giftCardSlice.actions;
  appStore.dispatch(getGiftCardDetails.fulfilled(card, '', card.name));
  appStore.dispatch(acceptGiftCard());
}

/** Whatever a customer pays with, or takes back; `exact`: what the register has asked to be paid by card. */
function choosePayment(random: Random, due: number, isDemand: boolean, exact?: number): PaymentParts {
  const nothing = { cash: 0, noncash: 0, debtSum: 0 } as const;
  const byCard = (noncash: number) => ({ ...nothing, noncash, way: 'card' }) as const;
  if (due === 0) return nothing;
  if (exact !== undefined && exact <= due) return { ...byCard(exact), cash: due - exact };
  if (random.chance(0.4)) return byCard(due);
  const noncash = random.int(1, due);
  const qr = { amount: due, uuid: 'qr', transactionId: 'qr', acquiringType: 'SBP', externalOperationId: 'qr' };
  const ways: PaymentParts[] = [
    { ...nothing, cash: due },
    { ...nothing, cash: due + random.int(0, 100_000) },
    byCard(due),
    { ...byCard(due), way: 'recorded-card' },
    { ...byCard(noncash), cash: due - noncash },
    { ...nothing, cash: due, isNonFiscal: true },
    { ...nothing, debtSum: due },
    { ...nothing, qr },
  ];
  if (Settings.get.isCountryUz) {
    const type = random.pick(['Payme', 'Uzum', 'ClickPASS']);
    const eps = isDemand ? { type, qrToken: `payment${++codes}` } : { type: '', qrToken: '' };
    // In place of the service's code.
    ways[ways.length - 1] = { ...nothing, eps };
    if (!isDemand) return random.pick([...ways.slice(0, 5), { ...nothing, eps }]);
  }
  if (!isDemand) return random.pick(ways.slice(0, 5));
  // What a gift card leaves isn't paid by a code, nor owed.
  return random.pick($giftCardSum.getState() === null ? ways : ways.slice(0, 6));
}

type Customers = { cards: Cards; agreements: Agreements };

/** The cashier leaves an unfinished payment for the next customer's first product; answers it if the receipt took it. */
async function beginNext({ add, openPayment }: Program): Promise<string | undefined> {
  closePayment();
  // Every window about a buyer closes it again.
  closePayment();
  const item = lateGood();
  const isTaken = await add(item, new Quantity(decimal(1))).then(
    () => true,
    () => false,
  );
  await openPayment();
  return isTaken ? parseId(item.id).uuid : undefined;
}

/** Whoever has waited comes back; false where nobody does. */
async function goOn(random: Random, { waiting, goOnWith }: Program, { accounts }: Outside): Promise<boolean> {
  const kept = random.chance(0.4) ? waiting()[0] : undefined;
  if (!kept) return false;
  accounts.serveAgain(kept.rowIds);
  await goOnWith(kept);
  return true;
}

/**
 * One customer; he leaves when nothing works, or waits. Answers the next one's product when it has left the receipt with
 * his.
 */
async function serve(
  random: Random,
  program: Program,
  outside: Outside,
  { cards, agreements }: Customers,
  pay: (parts: PaymentParts) => Promise<void>,
  sales: readonly string[],
): Promise<string | undefined> {
  const { shop } = program;
  const { accounts, money, untilAnswered } = outside;
  let next: string | undefined;
  // What the customer before was to pay by card.
  money.takeExact();
  const rowIds = () => shop.receipt().positions.map(({ id }) => id);
  const isNew = rowIds().length === 0;
  if (isNew) accounts.serve();
  // The receipt may have come back meanwhile, when nothing had become of its payment.
  else accounts.serveAgain(rowIds());
  const hasWaited = isNew && (await goOn(random, program, outside));
  let back: PaymentParts | undefined;
  if (isNew && !hasWaited) {
    await program.inTurn(async () => {
      // What has waited may be sold by itself right now.
      if (shop.receipt().positions.length > 0) return;
      if (random.chance(0.2)) back = await bringBack(random, program, sales, accounts);
      if (back) return;
      await fillReceipt(random, program);
      if (random.chance(0.3)) await nameBuyer(random, program, agreements);
    });
  }
  accounts.name(rowIds());
  await program.openPayment();
  if (back && $stage.getState().kind === 'choosing') await pay(back);
  if (shop.receipt().isDemand && random.chance(0.2)) applyGiftCard(random, cards);
  for (let attempt = 0; attempt < 4 && $stage.getState().kind !== 'thanks'; attempt += 1) {
    await untilAnswered();
    if ($stage.getState().kind === 'unfinished' && random.chance(0.3)) next ??= await beginNext(program);
    if ($stage.getState().kind === 'unfinished') await finishFx(random.pick(['goOn', 'goOn', 'giveBack']));
    else await pay(choosePayment(random, $requiredSum.getState(), shop.receipt().isDemand, money.takeExact()));
    await untilAnswered();
    if ($stage.getState().kind === 'choosing' && random.chance(0.1) && (await program.letWait())) return undefined;
  }
  const isLost =
    $stage.getState().kind === 'thanks' &&
    !shop.receipt().positions.some(({ assortment }) => parseId(assortment.id).uuid === next);
  if ($stage.getState().kind === 'choosing') await shop.reset(true);
  closePayment();
  return isLost ? next : undefined;
}

/** A customer pays off a debt or leaves an advance; the cashier tries again, and brings to its end what has begun. */
async function bringMoney(
  random: Random,
  { debtRepaymentManager, advancePaymentClient }: Program,
  { accounts }: Outside,
) {
  accounts.serve();
  const [cash, card] = [random.int(0, 50_000), random.int(1, 50_000)];
  const meta = { id: `${random.int(0, 1_000_000_000)}`, idType: 'sync', type: 'advancepayment', href: '' } as const;
  const advance = { meta, name: '', moment: '', cashSum: card / 100, vat: 20, vatSum: 0, retailShift: { meta } };
  const isDebt = random.chance(0.6);
  const debtor = createId('native', String(accounts.customer()).padStart(36, 'd'), 'Counterparty');
  let isDone = false;
  for (let attempt = 0; attempt < 4 && !isDone && $stage.getState().kind !== 'thanks'; attempt += 1) {
    if ($stage.getState().kind === 'unfinished') await finishFx(random.pick(['goOn', 'goOn', 'giveBack']));
    else {
      const taken = isDebt
        ? debtRepaymentManager.repayDebt(cash + card, '', debtor, cash, card)
        : advancePaymentClient.advancePayment(advance);
      isDone = await taken.then(
        () => true,
        // Then the customer leaves.
        ({ message }: Error) => message === saleTxt('money.debt-waits'),
      );
    }
  }
  closePayment();
}

/** Sold receipts, and those that wait, like debts: a card or a QR code may still pay them by itself. */
async function countSales(database: CoreDatabase): Promise<number> {
  const rows = await database.all(
    `SELECT id FROM operation WHERE kind IN (${DEAL_KINDS})
      UNION SELECT obj ->> 'goods' FROM operation WHERE state = 'open' AND obj -> 'goods' IS NOT NULL AND obj -> 'draft' IS NULL
        AND obj ->> 'goods' NOT IN (SELECT obj ->> '$.body.document.counterpartyId' FROM operation WHERE kind = 'debt')
      UNION SELECT kept.obj ->> '$.receiptId' FROM (
          SELECT obj FROM deferred_receipt
          UNION ALL SELECT obj FROM operation WHERE state = 'open' AND obj -> 'draft' IS NOT NULL) AS kept
        WHERE NOT EXISTS (SELECT 1 FROM operation WHERE kind IN (${DEAL_KINDS}) AND ${isSoldBy('operation', 'kept.obj')})`,
    [],
  );
  return rows.length;
}

/** Sales of which more came back than was sold. */
function overReturned(sales: readonly Sale[]): string[] {
  return sales.flatMap((sale) => {
    const back = sales.filter(({ body }) => body.document.saleSyncId === sale.id);
    const rows = back.flatMap(({ body }) => body.document.positions);
    return exceeds(rows, sale.body.document.positions) ? [`too much of ${sale.body.document.name} came back`] : [];
  });
}

/** What the books of the terminal, the register, the service and the till say, where they disagree. */
export async function findDifferences(
  database: CoreDatabase,
  { accounts, books, module, story }: Outside,
  { cards, agreements }: Customers,
  devices: RealDevices | undefined,
): Promise<string[]> {
  const rows = (await database.all(
    `SELECT state, cash, shift_id, obj FROM operation WHERE kind IN (${DEAL_KINDS})`,
    [],
  )) as {
    state: string;
    cash: number;
    shift_id: string;
    obj: string;
  }[];
  const sales = rows.map((row) => ({
    ...(JSON.parse(row.obj) as Sale),
    state: row.state,
    drawer: row.cash,
    shift: row.shift_id,
  }));
  const differences: string[] = [];
  const compare = (what: string, ...[book, till]: [book: unknown, till: unknown]) => {
    if (String(book) !== String(till)) differences.push(`${what}: ${book}, the till says ${till}`);
  };
  /** Lists as they are, but for what stands in both. */
  const compareLists = (what: string, book: readonly string[], till: readonly string[]) => {
    const only = (list: readonly string[], other: readonly string[]) =>
      list.filter((one) => !other.includes(one)).sort();
    compare(what, only(book, till), only(till, book));
    compare(`number of those ${what}`, book.length, till.length);
  };
  const sum = <T>(list: Iterable<T>, of: (one: T) => number) => [...list].reduce((total, one) => total + of(one), 0);
  const sumStored = async (what: string, where: string) => {
    const [row] = await database.all(`SELECT coalesce(sum(${what}), 0) AS sum FROM operation WHERE ${where}`, []);
    return (row as { sum: number }).sum;
  };

  if (sales.length === 0) differences.push('nobody could buy anything');
  differences.push(...overReturned(sales));
  const sold = sales.flatMap(({ receiptId }) => receiptId ?? []);
  compare('number of receipts sold', new Set(sold).size, sold.length);
  compare('open sales', 0, sales.filter(({ state }) => state !== 'done').length);
  const entries = await accounts.entries();
  for (const [customer, balance] of await accounts.balances()) {
    if (balance === 0) continue;
    for (const { owner, sum: part, what } of entries) {
      if (owner === customer) story.push(`Customer ${customer}: ${part} ${what}`);
    }
    if (balance > 0) differences.push(`customer ${customer} has paid ${balance} too much by card, and nobody was told`);
    if (balance < 0)
      differences.push(`customer ${customer} has paid ${-balance} too little by card, and nobody was told`);
  }

  if (devices) {
    const [paid, sold] = devices.paidByCode(sales);
    // A sale may still have taken what was to go back.
    const isTaken = "id IN (SELECT value ->> 'id' FROM operation AS deal, json_each(deal.obj, '$.payments'))";
    const owed = await sumStored("obj ->> 'sum'", `kind = 'notice' AND obj ->> 'kind' = 'owed' AND NOT ${isTaken}`);
    compare('paid by QR code', paid, sold + owed);
  }

  if (module) {
    // What is only recorded has gone back through the module's own program.
    const byApp = ({ payments, direction, receipts }: Sale) =>
      receipts.length === 0
        ? 0
        : sum(payments, ({ way, sum }) => (way === 'eps' ? sum : 0)) * (direction === 'sale' ? 1 : -1);
    compareLists('registered', module.registered(), module.claimed(sales));
    compare('paid by application', module.paidByApp(), sum(sales, byApp));
  }
  const printed = books.receipts.map((receipt) => `${receipt.fiscalDocumentNumber}=${toKopecks(receipt.sum)}`);
  const claimed = sales.flatMap(({ receipts }) =>
    receipts.map(({ state, total }) =>
      state.kind === 'printed' ? `${state.fiscal.lastdoc?.fiscalDocumentNumber}=${total}` : 'not printed',
    ),
  );
  if (!module) compareLists('printed', printed, claimed);
  const shiftNumbers = new Map(
    [...books.documents.values()].map(({ body }) => [body.syncId, (body as { number?: number }).number]),
  );
  for (const { body, receipts, shift } of sales) {
    const last = receipts.at(-1)?.state;
    const number = last?.kind === 'printed' && last.fiscal.lastdoc?.fiscalDocumentNumber;
    const found = number && books.receipts.find(({ fiscalDocumentNumber }) => fiscalDocumentNumber === number);
    if (found) compare(`shift of ${body.document.name}`, found.shift, shiftNumbers.get(shift));
  }
  const drawer = sum(sales, (sale) => (sale.receipts.length > 0 ? sale.drawer : 0));
  // Some who have paid by a code get it back so.
  const cashMoves = (await database.all(
    "SELECT id, cash, obj ->> 'noticeId' AS noticeId FROM operation WHERE kind IN ('cash-in', 'cash-out')",
    [],
  )) as { id: string; cash: number; noticeId: string | null }[];
  const beside = sum(cashMoves, ({ cash }) => cash);
  // Before it gives out cash that came without a receipt, the register books that.
  const booked = sum(books.cashIn, (cash) => cash) - sum(cashMoves, ({ cash }) => Math.max(0, cash));
  const unbooked = sum(sales, (sale) => (sale.receipts.length > 0 ? 0 : Math.max(0, sale.drawer)));
  if (!module) compare('in the drawer of the register', books.register.state.cash, drawer + beside + booked);
  if (!module && (booked < 0 || booked > unbooked)) compare('booked before it was given out', booked, unbooked);
  compare('moved by others', 0, await sumStored('cash', "kind = 'balance'"));
  const answered = cashMoves.flatMap(({ noticeId }) => noticeId ?? []);
  compare('number of those who got cash back', new Set(answered).size, answered.length);

  const sentTo = (...paths: string[]) => [...books.documents].filter(([, { path }]) => paths.includes(path));
  compareLists(
    'cash at the service',
    sentTo(ServicePath.cashIn, ServicePath.cashOut).map(([id, { body }]) => `${id}=${body.sum}`),
    cashMoves.map(({ id, cash }) => `${id}=${Math.abs(cash)}`),
  );
  const isOnTime = (id: string) => books.documents.has(id) && !books.putOff.has(id);
  const arrived = [...books.documents.keys()].filter(isOnTime);
  compare('order at the service', arrived.join(), [...new Set(books.written)].filter(isOnTime).join());
  const sent = sentTo(ServicePath.sale, ServicePath.salesReturn).map(([, { body }]) => body);
  // These count in currency units.
  const brought = sentTo(ServicePath.debtRepayment, ServicePath.advancePayment).map(([id, { body }]) => {
    const { sum, cashSum } = body as { sum?: number; cashSum?: number };
    return `${id}=${toPenny(sum ?? cashSum ?? 0)}`;
  });
  compareLists(
    'at the service',
    [...sent.map(({ syncId, sum }) => `${syncId}=${sum}`), ...brought],
    sales.map(({ id, body }) => `${id}=${body.document.sum}`),
  );
  for (const body of sent) {
    compare(
      `rows of ${body.name}`,
      sum(body.positions, (row) => row.sum),
      body.sum,
    );
    const all = !body.saleSyncId && body.bonus && books.points.get(body.counterpartyId!);
    // What a card has paid is sold as it was then, though the receipt has grown since.
    const reckoned = all && (all.findLast((one) => one.sum === body.sum) ?? all.at(-1));
    if (reckoned) {
      const { asked = 0, spent, sum } = reckoned;
      const isOther = (one: typeof body) =>
        one !== body && !one.saleSyncId && one.counterpartyId === body.counterpartyId && one.bonus?.spent;
      // A point is a ruble and pays half at most: on a smaller receipt he gets points instead. Nor does he spend any on what
      // his card has left of the receipt.
      const isSpared = (spent === 0 && sum > 0 && sum < 200) || sent.some(isOther);
      const agreed = isSpared ? 0 : agreements.get(body.counterpartyId!);
      compare(`points of ${body.name}`, [asked, spent, sum], [agreed, body.bonus!.spent, body.sum]);
    }
    const byCard = sum(body.giftCards, (card) => card.sum);
    compare(`payment of ${body.name}`, body.cash + body.noCash + body.qr + body.debt + byCard, body.sum);
    for (const card of body.giftCards) {
      compare(`paid by ${card.name}`, Math.min(cards.get(card.name) ?? 0, body.sum), card.sum);
      // It pays for one receipt.
      cards.delete(card.name);
    }
  }
  return differences;
}

/**
 * Plays a day of sales and returns through faults and restarts; answers where the books disagree in the evening, and what
 * had become of cards' money. With
 * `devices` cards and QR codes are paid through the register's own drivers.
 */
export async function playDay(
  seed: number,
  database: CoreDatabase,
  { spoil = () => false, devices, ...place }: DayOptions = {},
): Promise<{ differences: readonly string[]; story: readonly string[] }> {
  const random = createRandom(seed);
  const card: CardTraits = {
    bank: random.pick(Object.keys(BANKS) as BankName[]),
    memory: random.pick(MEMORIES),
    isFast: random.int(-48, 48) * 3_600_000,
  };
  const outside = createOutside(random, database, spoil, { ...place, card });
  const country = place.isInUzbekistan ? 'uz' : 'ru';
  applySettings({ ...Settings.get.settingsObject, country, tokenEPOS: TOKEN });
  await devices?.begin();
  if (devices) outside.setCards(devices.book);
  const begin = () => {
    const next = outside.begin();
    const ofDevices = devices && { terminal: devices.terminalOf(next, outside, random), terminalName: 'unitodi' };
    return { ...next, ...ofDevices, reconcile: () => next.compareTotals(devices?.compare) };
  };
  let life = begin();
  let program: Program | undefined;
  const pay = async (parts: PaymentParts) =>
    parts.qr && devices ? devices.payByCode(outside, random) : payWithEchequeFx(parts);

  let isRecovered = false;
  /** Runs the work as the program does: when it is killed, nothing of its memory is left. */
  async function live(work: (program: Program) => Promise<void>) {
    try {
      if (!program || life.isOver()) {
        program = undefined;
        life = begin();
        isRecovered = false;
        program = await startProgram(life);
      }
      // No payment begins before.
      if (!isRecovered) await program.recover();
      isRecovered = true;
      await outside.untilAnswered();
      await work(program);
    } catch (failure) {
      // What else goes wrong is told to the cashier, who tries again.
      if (failure instanceof TypeError) throw failure;
    }
  }

  const customers: Customers = { cards: new Map(), agreements: new Map() };
  const complaints: string[] = [];
  for (let customer = 0; customer < 40; customer += 1) {
    outside.setWeather({
      kill: random.pick([0, 0.01, 0.05]),
      lose: random.pick([0, 0.03, 0.2]),
      refuse: 0.05,
      silence: random.pick([0, 0.1, 0.5]),
      err: random.pick([0, 0.1, 0.5]),
    });
    const sales = (await database.all("SELECT id FROM operation WHERE kind = 'sale' AND state = 'done'", [])) as {
      id: string;
    }[];
    const known = sales.map(({ id }) => id);
    if (random.chance(0.1)) outside.passNight();
    if (!devices && random.chance(0.1)) outside.sellForOthers();
    // Each sum of a day is moved once: the cashier knows its paper by it.
    const [payout, cash] = [kopecks(customer + 1), kopecks((customer + 1) * 1000)];
    // That also ends what the last customer has left.
    if (random.chance(0.1)) await live(({ closeShift }) => closeShift(random.pick([undefined, payout])));
    if (random.chance(0.1)) await live(({ moveCash }) => moveCash(random.pick(['cash-in', 'cash-out']), cash, ''));
    const before = await countSales(database);
    await live(async (running) => {
      const isFree = running.shop.receipt().positions.length === 0;
      // The module of Uzbekistan takes no money without goods.
      if (isFree && !place.isInUzbekistan && random.chance(0.15)) return bringMoney(random, running, outside);
      const lost = await serve(random, running, outside, customers, pay, known);
      const sold = "SELECT id FROM operation WHERE kind IN ('sale', 'return') AND instr(obj, ?) > 0";
      if (lost && (await database.all(sold, [lost])).length === 0)
        complaints.push(`${lost}, scanned for customer ${customer + 1}, is on no receipt`);
    });
    if ((await countSales(database)) > before + 1) complaints.push(`customer ${customer} has paid twice`);
  }
  outside.setWeather(FINE);
  for (let round = 0; round < 3; round += 1) {
    // Ten minutes later: what the service has refused is sent again.
    await database.run('UPDATE documents SET last_attempt = last_attempt - 600000', []);
    program = undefined;
    await live(async ({ documents, shop, followCodes }) => {
      await shop.reset(true);
      await followCodes();
      await documents.send();
    });
  }
  // What the first one has told of is put right in the next shift.
  for (let evening = 0; evening < 3; evening += 1) {
    await live(async ({ shop, shiftManager, closeShift, journal }) => {
      closePayment();
      await shop.reset(true);
      await shiftManager.ready(true);
      await closeShift();
      for (let turns = 0; turns < 200 && (await journal.notices()).some(({ kind }) => kind === 'doubted'); turns += 1) {
        await turn();
      }
      await untilSold();
    });
  }
  const differences = await findDifferences(database, outside, customers, devices);
  return { differences: [...complaints, ...outside.money.complaints, ...differences], story: outside.story };
}
