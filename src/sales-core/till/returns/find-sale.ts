import { format } from 'date-fns';
import { numberOf } from '#payments/terminals/sale-terminal.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import { type OfflineReceipt, type Receipt, returnedSaleOf, withoutFoundSale } from '#receipt/receipts.ts';
import { writeReceipt } from '#receipt/stored-receipt.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatPrice, priceInText } from '#shared/format/price.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { testEnv } from '#shared/run/test-env.ts';
import type { AskCashier, Question } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import { paidWays } from '../../journal/paid-ways.ts';
import { appOf, DEALS, numberOnPaper, type Sale, sumOf } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { goodsText } from '../kept-receipt.ts';
import { keptByCode } from './kept-by-code.ts';
import { findParts, isByScales, type Known, planReturn, type ReturnPlan } from './plan-return.ts';
import { type BackRow, toReturnReceipt } from './return-receipt.ts';
import { findKnown, returnTerminal } from './return-terms.ts';
import { type KeptRow, priceOf, returnableRows, thousandths } from './take-back.ts';

/** How many sales and returns we look back. */
const REACH = 1000;
/** So many sales are offered at most: a cashier who has said no so often holds another receipt, or none. */
const MOST_OFFERED = 3;

interface Edges {
  readonly journal: Pick<Journal, 'recentSales' | 'recentCardSales' | 'salesOfCodes' | 'buyer'> &
    Parameters<typeof findKnown>[0];
  readonly askCashier: AskCashier;
  /** The goods of a sale, row by row. */
  soldGoods(sale: Sale): Promise<readonly Item[]>;
  readonly ac: Pick<ApplicationContext, 'localSettings'>;
}

/** What goes back of a sale: the receipt that says it, and the money. */
export interface PlannedReturn {
  readonly receipt: OfflineReceipt;
  readonly plan: ReturnPlan;
  /** The names of the goods that were brought with them and aren't from this sale. */
  readonly others?: readonly string[];
}

/** The return of these parts of a sale, the same whoever begins it: the history or the sale page. */
export async function makeReturn(
  { journal, ac }: { readonly journal: Pick<Journal, 'buyer'>; readonly ac: Edges['ac'] },
  current: Receipt,
  known: Known,
  rows: readonly BackRow[],
): Promise<PlannedReturn> {
  const { counterpartyId } = known.sale.body.document;
  const buyer = counterpartyId === undefined ? undefined : await journal.buyer(counterpartyId);
  const counterparty = buyer && new LocalCounterparty(buyer);
  return {
    receipt: toReturnReceipt(current, rows, known, { counterparty, taxSystem: ac.localSettings.fr?.taxSystems?.[0] }),
    plan: planReturn(known, rows, returnTerminal(ac)),
  };
}

type Rows = { readonly positions: readonly Receipt['positions'][number][] };

const isPoured = ({ assortment: { markType, packagingType } }: Rows['positions'][number]) =>
  isOnTapBeer(markType, packagingType);

/** Whether the price on the return is what was paid, and not today's. */
const isPricePaid = (row: Receipt['positions'][number]) =>
  row.kind !== 'FinalPosition' && (row.isSoldPrice || row.isPaidPrice);

const goodsOn = (current: Receipt) =>
  current.positions.map((row) => ({
    id: parseId(row.assortment.id).uuid,
    // Where one sale has the goods at two prices, the lower one goes back first.
    amount: isPricePaid(row) ? toKopecks(row.amount) : 0,
    quantity: baseQuantity(row).toNumber(),
    // The code of a keg stays on the row when the sale that told it is forgotten: it tells nothing then.
    marks: isPoured(row) && !returnedSaleOf(current) ? [] : row.counter.marks.map(({ value }) => value),
  }));

/** The codes that name one piece each, with its product: of a keg or an opened pack there may be more. */
export const piecesOn = ({ positions }: Rows) =>
  positions.flatMap((row) => {
    const { assortment, counter, pack } = row;
    const isShared = isPoured(row) || (counter.kind === 'QuantityWithMark' && pack);
    if (isShared) return [];
    return counter.marks.map(({ value, chzCheckResult: check }) => ({
      name: assortment.name,
      value,
      isRefused: check !== undefined && refusesSale(check),
    }));
  });

/** The codes that tell where goods were sold: beer comes back without its keg. */
const soldCodesOn = ({ positions }: Rows) =>
  positions.flatMap((row) =>
    isPoured(row) ? [] : row.counter.marks.map(({ value }) => ({ goods: row.assortment, value })),
  );

type Lines = readonly (string | false | undefined)[];

const dateOf = (at: number) => format(at, 'dd.MM.yyyy HH:mm');

/** What the cashier reads of goods that were brought with those of another sale. */
export const adviceOnOthers = (others: readonly string[]) => `${others.join(', ')}: ${saleTxt('return.other-sale')}`;

/** What names a sale to the customer, as the customer's receipt does. */
const receiptOf = (sale: Sale) =>
  `№ ${numberOnPaper(sale) ?? sale.body.document.name}  ${dateOf(sale.at)}  ${formatPrice(sale.body.document.sum)}`;

/**
 * What names a sale, `about` whom or what it was, with how the customer has paid and how the money goes back, and the slip of
 * the card, which not every terminal sends.
 */
function detailsOf(sale: Sale, about: Lines, wayBack: Lines): string {
  const ways = paidWays(sale).filter(({ sum }) => sum > 0);
  const paid = sale.payments.find(({ state }) => state.kind === 'moved' && numberOf(state.slip));
  const slip = paid?.state.kind === 'moved' && paid.state.slip?.receiptData;
  const paidBy = ways.map(({ label, sum }) => `${label}  ${formatPrice(sum)}`);
  const lines = [receiptOf(sale), ...about, ...paidBy, ...wayBack, slip && `\n${slip}`];
  return lines.filter(Boolean).join('\n');
}

const WORDS = {
  card: { title: 'return.to-this-card', text: 'return.compare', no: 'return.no' },
  receipt: { title: 'return.by-this-receipt', text: 'return.compare-receipt', no: 'return.no-other-receipt' },
  pack: { title: 'return.by-this-receipt', text: 'return.compare-pack', no: 'return.no-other-receipt' },
  goods: { title: 'return.by-this-receipt', text: 'return.compare-goods', no: 'return.no-other-receipt' },
} as const;
const OBSTACLES = {
  part: 'return.part-in-cash',
  'other-terminal': 'return.at-terminal',
  bank: 'return.at-bank',
  module: 'return.no-document',
} as const;

const PREPAID = { 'gift-card': 'return.gift-card-in-cash', order: 'return.prepaid-in-cash' } as const;

/** What the cashier has to know before the money goes back: why it goes another way than it came, or what is to be done first. */
export const noticeText = ({ obstacle, prepaidBy, cash, noncash }: ReturnPlan): string | undefined =>
  [
    obstacle && saleTxt(OBSTACLES[obstacle], { sum: priceInText(noncash) }),
    prepaidBy && saleTxt(PREPAID[prepaidBy], { sum: priceInText(cash) }),
  ]
    .filter(Boolean)
    .join(' ') || undefined;

function toQuestion(sale: Sale, { receipt, plan, others = [] }: PlannedReturn, by: keyof typeof WORDS): Question {
  const { cash, noncash, obstacle } = plan;
  const isWhole = obstacle !== 'part';
  // What a buyer still owes brings no cash.
  const isOwed = sumOf(sale.payments, 'figure', 'debt') > 0;
  const wayBack = [
    isWhole && noncash > 0 && saleTxt('return.will-card', { sum: priceInText(noncash) }),
    isWhole && cash > 0 && !isOwed && saleTxt('return.will-cash', { sum: priceInText(cash) }),
    noticeText(plan),
  ];
  const { title, text, no } = WORDS[by];
  const hasCode = by === 'goods' && Settings.get.rules.hasReceiptCode;
  return {
    title: saleTxt(title),
    text: saleTxt(hasCode ? 'return.by-code' : text),
    details: detailsOf(
      sale,
      [others.length > 0 && goodsText(writeReceipt(receipt)), receipt.counterparty?.name],
      wayBack,
    ),
    yes: saleTxt('return.yes'),
    no: saleTxt(no),
    isMoneyOut: true,
  };
}

/** What of a return may have been sold in these rows, and the names of its `others`. */
function cutToSale(brought: Receipt, kept: readonly KeptRow[]) {
  const left = new Map<string, number>();
  for (const { id, quantity } of kept) left.set(id, (left.get(id) ?? 0) + thousandths(quantity));
  const others: string[] = [];
  const rows: Rows['positions'] = brought.positions;
  const positions = rows.flatMap((row) => {
    const { assortment, counter } = row;
    const { uuid } = parseId(assortment.id);
    const whole = thousandths(baseQuantity(row).toNumber());
    const part = Math.min(whole, left.get(uuid) ?? 0);
    left.set(uuid, (left.get(uuid) ?? 0) - part);
    if (part === whole) return row;
    if (!isByScales(whole - part, part)) others.push(assortment.name);
    const quantity = counter.quantity.times(part).div(whole);
    const cut = counter.marks.length > 0 ? new QuantityWithMark(quantity, counter.marks) : new Quantity(quantity);
    return part > 0 ? withFields(row, { counter: cut }) : [];
  });
  return { current: withFields(brought, { positions } as Partial<Receipt>), others };
}

/**
 * The return of the goods on this receipt as a part of this sale; nothing when they aren't all from there, or none of them
 * where `isPart` will do.
 */
async function matchSale(
  { journal, soldGoods, ac }: Omit<Edges, 'askCashier'>,
  brought: Receipt,
  { id }: Pick<Sale, 'id'>,
  isPart = false,
): Promise<PlannedReturn | undefined> {
  const known = await findKnown(journal, id);
  if (!known) return undefined;
  const kept = returnableRows(known.sale, known.returns);
  const { current, others } = cutToSale(brought, kept);
  if (isPart ? current.positions.length === 0 : others.length > 0) return undefined;
  const parts = findParts(kept, goodsOn(current));
  if (!parts) return undefined;
  const items = await soldGoods(known.sale);
  const rows = parts.map((part) => {
    const item = items[kept.indexOf(part.row)]!;
    return { ...part, item, marks: item.isOnTapBeer ? (part.row.marks ?? []) : part.marks };
  });
  const { receipt, plan } = await makeReturn({ journal, ac }, current, known, rows);
  // An open window is known by its row: one that was sold in two leaves the next its name.
  const named: { id: string; assortment: { id: string } }[] = [...current.positions];
  const positions = receipt.positions.map((row) => {
    const index = named.findIndex(({ assortment }) => assortment.id === row.assortment.id);
    return index < 0 ? row : withFields(row, { id: named.splice(index, 1)[0]!.id });
  });
  return { receipt: withFields(receipt, { id: current.id, positions }), plan, others };
}

/** What the codes on a return tell. */
export type Recognised =
  /** All of it comes from one sale. */
  | ({ readonly kind: 'found' } & PlannedReturn)
  /**
   * This register has never sold any of these goods; `name`: the first of them. `pack`: it may have been sold in that, by
   * the pack's own code.
   */
  | { readonly kind: 'unsold'; readonly name: string; readonly pack?: string }
  /** These goods come back without a code, and the cashier knows no sale of them. */
  | { readonly kind: 'unproven'; readonly name: string }
  | { readonly kind: 'several-sales' }
  /** The cashier has agreed to none of the sales that were offered, or has left the question. */
  | { readonly kind: 'declined' | 'left' };

/**
 * By one code several customers may have bought, as from an opened pack: where it matters whose sale it is, `askCashier`
 * tells.
 */
export async function findSaleOfCodes(
  { askCashier, ...edges }: Omit<Edges, 'askCashier'> & Partial<Pick<Edges, 'askCashier'>>,
  current: Receipt,
): Promise<Recognised | undefined> {
  const codes = soldCodesOn(current);
  if (codes.length === 0) return undefined;
  const sales = await edges.journal.salesOfCodes(codes.map(({ value }) => value));
  if (sales.length === 0) {
    const { goods, value } = codes[0]!;
    const pack = findScannedPack(goods, [value]) ? undefined : goods.packs.find(({ barcode }) => barcode);
    return { kind: 'unsold', name: goods.name, pack: pack?.name };
  }
  const found: (PlannedReturn & { sale: Sale })[] = [];
  for (const sale of sales) {
    const match = await matchSale(edges, current, sale);
    if (match) found.push({ ...match, sale });
    if (match && !askCashier) break;
  }
  const [only, ...others] = found;
  if (!only) return { kind: 'several-sales' };
  if (!askCashier || others.length === 0) return { kind: 'found', ...only };
  for (const { sale, ...match } of found) {
    const isHis = await askCashier(toQuestion(sale, match, 'pack'));
    if (isHis) return { kind: 'found', ...match };
    if (isHis === undefined) return { kind: 'left' };
  }
  return { kind: 'declined' };
}

/**
 * How much may come back by this code of a weight or an opened pack beside the other goods on a return, sale by sale, the
 * newest first; nothing where no sale of it is known.
 */
export async function returnableByCode(
  journal: Pick<Journal, 'salesOfCodes' | 'saleWithReturns'>,
  current: Receipt,
  item: Item,
  code: string,
): Promise<readonly number[] | undefined> {
  const kept = await keptByCode(journal, item, code);
  const others = goodsOn(current).filter(({ marks }) => !marks.includes(code));
  const saleId = returnedSaleOf(withoutFoundSale(current));
  const own = kept?.filter((one) => (saleId ?? one.saleId) === one.saleId && findParts(one.rows, others));
  return (own?.length ? own : kept)?.map(({ quantity }) => quantity);
}

/** What this register has sold by a code, the last time. */
export async function findSold(
  { journal, soldGoods }: Pick<Edges, 'soldGoods'> & { journal: Pick<Journal, 'salesOfCodes'> },
  code: string,
) {
  const [sale] = await journal.salesOfCodes([code]);
  const { positions } = sale?.body.document ?? { positions: [] };
  const index = positions.findIndex(({ marks }) => marks?.includes(code));
  if (!sale || index < 0) return undefined;
  return { sale, row: positions[index]!, item: (await soldGoods(sale))[index]! };
}

type Goods = Pick<ReturnType<typeof goodsOn>[number], 'id' | 'quantity' | 'marks'>;

/**
 * Whether more goods may come back with those on a return: it belongs to one sale, whose prices, points and ways of paying
 * it takes. Where no code tells a sale, nobody knows.
 */
export async function isOfSameSale(
  journal: Pick<Journal, 'salesOfCodes' | 'saleWithReturns'>,
  current: Receipt,
  added: Goods,
): Promise<boolean> {
  if (current.isDemand || current.positions.length === 0) return true;
  const goods = [...goodsOn(current), added];
  const saleId = returnedSaleOf(current);
  const codes = goods.flatMap(({ marks }) => marks);
  const ids = saleId === undefined ? (await journal.salesOfCodes(codes)).map(({ id }) => id) : [saleId];
  for (const id of ids) {
    const known = await journal.saleWithReturns(id);
    if (known && findParts(returnableRows(known.sale, known.returns), goods)) return true;
  }
  return ids.length === 0;
}

/**
 * What this register has sold and not taken back isn't sold once more by mistake: the marking system hears of a sale later,
 * and would let the code pass until then. Answers the code that isn't meant to be sold; `isLeftOut`: the cashier has said
 * so.
 */
export async function findResold(
  journal: Pick<Journal, 'stillSold' | 'salesOfCodes'>,
  askCashier: AskCashier,
  current: Receipt,
): Promise<{ readonly code: string; readonly isLeftOut: boolean } | undefined> {
  // Automated runs sell the same code again and again.
  const pieces = testEnv.IS_UI_TEST ? [] : piecesOn(current).filter(({ isRefused }) => !isRefused);
  const codes = new Map(pieces.map(({ value, name }) => [value, name]));
  while (codes.size > 0) {
    const code = await journal.stillSold([...codes.keys()]);
    const [sale] = code === undefined ? [] : await journal.salesOfCodes([code]);
    if (code === undefined || !sale) return undefined;
    const isMeant = await askCashier({
      title: saleTxt('sale.sold-before', { name: codes.get(code) }),
      text: saleTxt('sale.sold-before-text'),
      details: receiptOf(sale),
      yes: saleTxt('sale.sold-before-yes'),
      no: saleTxt('sale.sold-before-no'),
    });
    if (!isMeant) return { code, isLeftOut: isMeant === false };
    codes.delete(code);
  }
  return undefined;
}

/**
 * The return of a known sale at what was paid for it, whatever has been changed in its rows since; also of a sale that only
 * the codes tell. Nothing when the rows say so already, or hold goods that the sale never sold.
 */
export async function atSoldPrices(
  edges: Omit<Edges, 'askCashier'>,
  current: Receipt,
): Promise<OfflineReceipt | undefined> {
  if (current.isDemand || current.kind !== 'OfflineReceipt') return undefined;
  const id = returnedSaleOf(current);
  const ofCodes = id === undefined ? await findSaleOfCodes(edges, current) : undefined;
  const found = id === undefined ? ofCodes?.kind === 'found' && ofCodes : await matchSale(edges, current, { id });
  if (!found) return undefined;
  const { positions, discount } = found.receipt;
  const prices = (rows: typeof positions) =>
    rows.map(({ item, quantity, price, amount }) => `${item.id} ${quantity} ${price} ${amount}`).join();
  const isRight = current.discount.value.eq(0) && prices(positions) === prices(current.positions);
  if (isRight) return undefined;
  return withFields(current, { positions, discount });
}

/** How the money of a return whose sale is known already goes back. */
export const planKnownReturn = async (edges: Omit<Edges, 'askCashier'>, current: Receipt, saleId: string) =>
  (await matchSale(edges, current, { id: saleId }))?.plan;

/** The first row of a return that its sale has no more of; nothing where that sale isn't known any more. */
export async function findExcess(journal: Pick<Journal, 'saleWithReturns'>, current: Receipt, saleId: string) {
  const known = await journal.saleWithReturns(saleId);
  if (!known) return undefined;
  const kept = returnableRows(known.sale, known.returns);
  const goods = goodsOn(current);
  return current.positions.find((_, index) => !findParts(kept, goods.slice(0, index + 1)));
}

const isTold = (current: Receipt) => current.kind === 'OfflineReceipt' && current.isSaleTold === true;

/**
 * Whether codes tell the sale of a return; without any code it is the one that the cashier has agreed to, or was told
 * before.
 */
export const hasSoldCodes = (current: Receipt) => !isTold(current) && soldCodesOn(current).length > 0;

/**
 * Whether nobody has to be asked whose goods these were: the sale that was found for them is the only one, or the others
 * came back since the cashier has agreed to it.
 */
export async function isSaleSettled(journal: Pick<Journal, 'saleWithReturns'>, current: Receipt): Promise<boolean> {
  const saleId = hasSoldCodes(current) ? undefined : returnedSaleOf(current);
  return saleId !== undefined && (isTold(current) || (await findExcess(journal, current, saleId)) !== undefined);
}

/** What is on a return as goods of the sale whose receipt the customer shows; nothing when none of them is from there. */
export async function withSaleOfReceipt(
  edges: Omit<Edges, 'askCashier'>,
  current: Receipt,
  saleId: string,
): Promise<Pick<PlannedReturn, 'receipt' | 'others'> | undefined> {
  if (current.isDemand || returnedSaleOf(withoutFoundSale(current))) return undefined;
  const found = await matchSale(edges, current, { id: saleId }, true);
  if (!found) return undefined;
  const told = { description: current.description, isSaleFound: true, isSaleTold: true, soldCodes: undefined } as const;
  return { receipt: withFields(found.receipt, told), others: found.others };
}

/**
 * The rest of a return whose last code has just been taken out: it stays with the sale that this code told, at the prices
 * of that sale, also when the goods of the code have come back meanwhile. Nothing where no code has told a sale.
 */
export async function withSaleOfCodes(
  edges: Omit<Edges, 'askCashier'>,
  before: Receipt,
  current: Receipt,
): Promise<OfflineReceipt | undefined> {
  if (before.isDemand || current.isDemand || current.kind !== 'OfflineReceipt') return undefined;
  if (returnedSaleOf(current) || current.positions.length === 0) return undefined;
  if (!hasSoldCodes(before) || hasSoldCodes(current)) return undefined;
  const goods = goodsOn(before);
  const sales = await edges.journal.salesOfCodes(soldCodesOn(before).map(({ value }) => value));
  const known = (await Promise.all(sales.map(({ id }) => edges.journal.saleWithReturns(id)))).filter((one) => !!one);
  const kept = known.filter(({ sale, returns }) => findParts(returnableRows(sale, returns), goods));
  const [told, ...others] =
    kept.length > 0 ? kept : known.filter(({ sale }) => findParts(returnableRows(sale, []), goods));
  if (!told) return undefined;
  const { receipt } = (await matchSale(edges, current, told.sale)) ?? { receipt: current };
  return withFields(receipt, {
    ...{ returnedSaleId: told.sale.id, isSaleFound: true, soldCodes: undefined, description: current.description },
    // Several customers may have bought from an opened pack.
    isSaleTold: others.length === 0 || undefined,
  });
}

/**
 * Whether it matters that goods without a code come back by this sale, and not in cash at today's price: this buyer has
 * bought them, another sum was paid, or not in cash. Beer on tap could come back again and again. Points that were earned
 * matter for the newest sale alone (`isNewest`), or each buyer of everyday goods is asked about. `isUsual`: a newer sale
 * says that they cost today's price. `isBeside`: another sale has had these goods and all the others that are brought.
 */
function isWorthAsking(
  current: Receipt,
  { payments, body }: Sale,
  paid: number,
  { isUsual, isBeside, isNewest }: Readonly<Record<'isUsual' | 'isBeside' | 'isNewest', boolean>>,
): boolean {
  const rows: Rows['positions'] = current.positions;
  if (rows.some(isPoured) || isOfBuyer(current, body.document)) return true;
  // Only a buyer who is named takes goods on credit.
  if (sumOf(payments, 'figure', 'debt') > 0) return current.counterparty === undefined;
  const more = paid - toKopecks(current.amount());
  // The price has gone down since: whoever paid that much was an earlier customer.
  if (more > rows.length && isUsual) return false;
  // What was paid for a part of a row may differ by a kopeck from price times quantity.
  const hasEarned = isNewest && (body.document.bonus?.earned ?? 0) > 0;
  return Math.abs(more) > rows.length || (!isBeside && (hasEarned || sumOf(payments, 'figure', 'noncash') > 0));
}

const isOfBuyer = ({ counterparty }: Receipt, { counterpartyId }: Sale['body']['document']) =>
  counterparty !== undefined && parseId(counterparty.id).uuid === counterpartyId;

/**
 * The sale that the goods on this receipt come from: the card that gets its money back, or the fiscal module of Uzbekistan,
 * has to be told. The goods alone don't say whose sale it was: the cashier says yes to one of those that are offered, or
 * leaves. First come the sales to this buyer or, where the money is to go to an application (`isToApp`), those that an
 * application has paid, then those that had most of the goods; for a card only those that had all.
 */
export async function findSale(
  edges: Edges,
  current: Receipt,
  by: 'card' | 'receipt' | 'goods',
  isToApp = false,
): Promise<PlannedReturn | undefined> {
  const { journal, askCashier } = edges;
  const ids = goodsOn(current).map(({ id }) => id);
  const sales = await (by === 'card' ? journal.recentCardSales(REACH) : journal.recentSales(REACH, ids));
  const isLater = (sale: Sale) =>
    by === 'goods' ? !isOfBuyer(current, sale.body.document) : isToApp && appOf(sale) === undefined;
  const parts = sales
    .filter(({ direction }) => DEALS[direction].money === 'take')
    .map((sale) => ({ sale, ...cutToSale(current, sale.body.document.positions) }))
    .filter((part) => part.current.positions.length > 0);
  const isWholeSold = parts.some(({ others }) => others.length === 0);
  const candidates = parts
    .filter(({ others }) => by !== 'card' || others.length === 0)
    .sort(
      (one, other) =>
        Number(isLater(one.sale)) - Number(isLater(other.sale)) || one.others.length - other.others.length,
    );
  let offered = 0;
  /** What a newer sale has sold at today's price. */
  const usual = new Set<string>();
  const isWorth = ({ sale, current: part, others }: (typeof parts)[number]) => {
    const goods = goodsOn(part);
    const back = findParts(sale.body.document.positions, goods) ?? [];
    const paid = back.reduce((sum, { row, quantity }) => sum + priceOf(row, quantity), 0);
    const isUsual = goods.every(({ id }) => usual.has(id));
    const isBeside = isWholeSold && others.length > 0;
    const isNewest = !isUsual && offered === 0;
    if (isWorthAsking(part, sale, paid, { isUsual, isBeside, isNewest })) return true;
    for (const { id } of goods) usual.add(id);
    return false;
  };
  for (const candidate of candidates) {
    const { sale } = candidate;
    const isCandidate = {
      card: () => sale.payments.some(({ way }) => way === 'card'),
      receipt: () => sale.receipts.length > 0,
      goods: () => isWorth(candidate),
    }[by];
    const found = isCandidate() && (await matchSale(edges, current, sale, by !== 'card'));
    if (!found) continue;
    // Of a buyer who is named it is known without that whether he owes; not that a card has repaid it.
    const isOnCredit = sumOf(sale.payments, 'figure', 'debt') > 0;
    if (by === 'goods' && current.counterparty && isOnCredit && found.plan.noncash === 0) continue;
    const isHis = await askCashier(toQuestion(sale, found, by));
    if (isHis !== false) return isHis ? found : undefined;
    offered += 1;
    if (by === 'goods' && offered === MOST_OFFERED) return undefined;
  }
  return undefined;
}

/** Goods without a code may come back without their sale; only of beer on tap the cashier has to be sure then. */
export async function findSaleOfGoods(edges: Edges, current: Receipt): Promise<Recognised | undefined> {
  // The fiscal module takes nothing back without its sale anyway.
  if (Settings.get.rules.hasFiscalModule) return undefined;
  const found = await findSale(edges, current, 'goods');
  if (found) return { kind: 'found', ...found };
  const positions: Rows['positions'] = current.positions;
  const beer = positions.find(isPoured);
  return beer && { kind: 'unproven', name: beer.assortment.name };
}
