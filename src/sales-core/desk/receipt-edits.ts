import { tellMrc } from '#marking/marks-editor/judge-mark.ts';
import { marksTxt } from '#marking/texts.ts';
import { baseQuantity, countedPack } from '#receipt/base-quantity.ts';
import type { Counter } from '#receipt/counters.ts';
import { Mark, Marks, mapMarks, QuantityWithMark } from '#receipt/counters.ts';
import type { DiscountExceedsSubAmount } from '#receipt/exceptions.ts';
import { MarkAlreadyInReceiptException } from '#receipt/exceptions.ts';
import { sameDiscount } from '#receipt/merge.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { orderOf, type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import { isNotService, shownCorrection } from '#receipt/stock-check.ts';
import { receiptEditorTxt } from '#screens/sale/receipt-editor/index.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { maxBig, minBig, sumBy } from '#shared/format/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { testEnv } from '#shared/run/test-env.ts';
import type { Journal } from '../journal/journal.ts';
import { explain, Refusal, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import {
  atSoldPrices,
  findSold,
  hasSoldCodes,
  isOfSameSale,
  returnableByCode,
  withSaleOfCodes,
  withSaleOfReceipt,
} from '../till/returns/find-sale.ts';
import { keptByCode, piecesInPack } from '../till/returns/kept-by-code.ts';
import { soldGoods } from '../till/returns/sold-goods.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { findByCode, isCodeOf } from './goods-source.ts';
import { codesBeside } from './mark-rules.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';

export type Editable = OfflinePosition | OnlinePosition;

export const notEnough = (limit: Decimal) =>
  new Refusal(receiptEditorTxt('quantity.exceeds-available', { max: formatQuantity(limit.toNumber()) }));

export const isSameProduct = (one: Item, other: Item) => parseId(one.id).uuid === parseId(other.id).uuid;

/** A row's price and discount, as its window begins with them; `isFixed`: neither may be changed. */
export function pricingOf(receipt: Receipt, row: Editable) {
  const isSold = returnedSaleOf(receipt) !== undefined;
  const discount = row.kind === 'OfflinePosition' ? row.discount : undefined;
  return {
    price: isSold ? row.amount.div(row.quantity) : row.price,
    discount: isSold ? ZeroDiscount : discount,
    isFixed: isSold || row.item.imprint.isDiscountProhibited,
  };
}

export type DeskJournal = Pick<
  Journal,
  'find' | 'takenBack' | 'recentSales' | 'recentCardSales' | 'salesOfCodes' | 'saleWithReturns' | 'buyer'
>;

const discountOf = (row: Editable) => (row.kind === 'OfflinePosition' ? row.discount : ZeroDiscount);
const isReduced = (receipt: Receipt) => receipt.kind === 'OfflineReceipt' && !receipt.discount.value.eq(0);

/** Of one piece: what it costs, and what its code says. A carton's price is reckoned from that of its packs, in whole kopecks. */
function priceByCode(row: Editable) {
  const { markType } = row.item.imprint;
  const [first] = row.counter.marks;
  const mrc = first && markType && marksService.getMrc(first.value, markType);
  if (!mrc?.gt(0)) return undefined;
  const price = row.price.div(countedPack(row)?.quantity ?? 1).round(2);
  return { price, printed: mrc.div(row.pack?.quantity ?? 1).round(2), mrc };
}

/** What the windows do to the receipt, each in its turn. */
export function createReceiptEdits(
  ac: SaleContext,
  receipt: ReceiptStore,
  journal: DeskJournal,
  /** What receipts that were put aside hold by a code. */
  rowsAside: DeferredReceiptManager['rowsBy'],
) {
  const tellAnswer = (answer: DiscountExceedsSubAmount | undefined) => {
    if (answer) tellOfReceipt({ content: explain(answer) });
  };

  const tellAsPaid = () => tellOfReceipt({ type: 'info', content: saleTxt('return.as-paid') });

  /** The goods of a known sale come back at what was paid for them, whatever is changed. */
  const editing = <Answer>(work: (operations: ReceiptOperations) => Promise<Answer>): Promise<Answer> =>
    receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      const found = receipt.getState();
      // Further codes may tell that it was another one.
      if (hasSoldCodes(found)) await operations.forgetFoundSale();
      const forgotten = receipt.getState();
      try {
        return await work(operations);
      } finally {
        const current = receipt.getState();
        const edges = { journal, soldGoods, ac };
        const priced = async () =>
          (await withSaleOfCodes(edges, found, current)) ?? (await atSoldPrices(edges, current));
        // What was refused changes no price either.
        const right = current === forgotten ? found : await priced();
        if (right && right !== current) {
          await operations.loadDeferredReceipt(right);
          if (isReduced(current) && !isReduced(right)) tellAsPaid();
        }
      }
    });

  async function refuseOtherSale(item: Item, quantity: Decimal, marks: readonly string[] = []): Promise<void> {
    const added = { id: parseId(item.id).uuid, quantity: quantity.toNumber(), marks: [...marks] };
    if (!(await isOfSameSale(journal, receipt.getState(), added))) throw new Refusal(saleTxt('return.other-sale'));
  }

  /** The product that a returned code was sold as; nothing where only the shop's list can tell. */
  const soldAs = async (code: string): Promise<Item | undefined> =>
    receipt.getState().isDemand ? undefined : (await findSold({ journal, soldGoods }, code))?.item;

  /** Why a code can't be this product's: it is another one's. A code that the shop's list doesn't know may be anybody's. */
  async function refusalOf(item: Item, mark: string): Promise<string | undefined> {
    const sold = await soldAs(mark);
    if (sold) return isSameProduct(sold, item) ? undefined : saleTxt('return.sold-as', { name: sold.name });
    // As what was scanned does, which has just been looked up.
    if (isCodeOf(item, mark)) return undefined;
    const found = (await findByCode(mark)).filter((one) => one.mark !== undefined);
    const [other] = found.some((one) => isSameProduct(one.item, item)) ? [] : found;
    return other && salePageTxt('code.other-product', { name: other.item.name });
  }

  async function refuseOtherProduct(item: Item, marks: readonly string[]): Promise<void> {
    for (const mark of marks) {
      const refusal = await refusalOf(item, mark);
      if (refusal) throw new Refusal(refusal);
    }
  }

  /**
   * How much a code of a weight or an opened pack still stands for: what each of its customers may bring back, the last one
   * first, or what is left to sell of the pack. Nothing of other goods, or where nobody knows.
   */
  async function leftByCode(item: Item, code: string): Promise<readonly number[] | undefined> {
    const current = receipt.getState();
    if (!current.isDemand) return returnableByCode(journal, current, item, code);
    const inPack = piecesInPack(item);
    if (!inPack) return undefined;
    const kept = (await keptByCode(journal, item, code)) ?? [];
    const taken = sumBy(rowsAside(code), baseQuantity).toNumber();
    return [Math.max(0, inPack - taken - kept.reduce((sum, { quantity }) => sum + quantity, 0))];
  }

  /** The most that one row may hold by this code; nothing when nobody knows. */
  async function limitByCode(item: Item, code: string): Promise<number | undefined> {
    const left = await leftByCode(item, code);
    return left && Math.max(0, ...left);
  }

  /** No code brings back more than was sold by it, and an opened pack gives no more than is left in it. */
  async function refuseTooMuch(item: Item, counter: Counter): Promise<void> {
    const { isDemand } = receipt.getState();
    const inPack = piecesInPack(item);
    // Of several codes beside one quantity nobody can say which is how much.
    if (counter.kind === 'QuantityWithMark' && counter.marks.length > 1) return;
    // Automated runs sell the same code again and again.
    if (isDemand && testEnv.IS_UI_TEST) return;
    const ofCode = counter.kind === 'Marks' ? (inPack ?? 0) : counter.quantity.toNumber();
    for (const { value } of counter.marks) {
      const left = await limitByCode(item, value);
      if (left === undefined || ofCode <= left) continue;
      if (isDemand) {
        // Whether a whole one is sold again is asked before it is paid for.
        if (left === 0 && counter.kind === 'Marks') continue;
        if (!ac.localSettings.partialDisposalEnabled) {
          const opened = marksTxt('otp-counter.left', { left, max: inPack });
          throw new Refusal(`${opened} ${marksTxt('marks-editor.only-whole')}`);
        }
        throw new Refusal(salePageTxt('code.left-in-pack', { left }));
      }
      const amount = `${formatQuantity(left)} ${item.imprint.uom ?? ''}`.trim();
      throw new Refusal(saleTxt('return.left', { left: amount }));
    }
  }

  /**
   * What was agreed for one row counts for that alone: the next piece has the shop's price, and a row of its own. Tobacco may
   * have the price of its code.
   */
  function tellOtherPrice({ positions: before }: Receipt, item: Item) {
    const { isDemand, positions } = receipt.getState();
    const added = (positions as readonly Editable[]).at(-1);
    if (!isDemand || !added || positions.length === before.length) return;
    const hasPriceOfCode = (row: Editable) => {
      const found = priceByCode(row);
      return found?.price.eq(found.printed) ?? false;
    };
    const agreed = (before as readonly Editable[]).findLast(
      (row) =>
        row.assortment.id === item.id &&
        countedPack(row)?.id === countedPack(added)?.id &&
        !(sameDiscount(discountOf(row), discountOf(added)) && (row.price.eq(added.price) || hasPriceOfCode(row))),
    );
    if (!agreed) return;
    const [price, other] = [added, agreed].map((row) => {
      const percent = row.kind === 'OfflinePosition' ? row.discountPercent(row.discount) : 0;
      return priceInText(toKopecks(row.price.times(new Decimal(100).minus(percent)).div(100)));
    });
    const content = salePageTxt('price.other-row', { name: item.name, price, other });
    tellOfReceipt({ type: 'info', duration: 10_000, content });
  }

  function add(item: Item, counter: Counter, own: { price?: Decimal; discount?: Discount } = {}): Promise<void> {
    const isOwn = own.price !== undefined || own.discount !== undefined;
    return editing(async (operations) => {
      await refuseOtherSale(item, counter.quantity);
      const before = receipt.getState();
      await operations.addPosition(item, counter, undefined, undefined, own.price, own.discount, isOwn);
      if (!isOwn) tellOtherPrice(before, item);
    });
  }

  /** Refuses a code that may not come into the receipt with this product, also one of a weight or an opened pack. */
  async function refuseMark(operations: ReceiptOperations, item: Item, mark: string, isPart = false): Promise<void> {
    const current = receipt.getState();
    const known = current.allMarks().find(({ value }) => value === mark)?.chzCheckResult;
    if (current.isDemand && known && refusesSale(known)) throw new Refusal(salePageTxt('code.take-out'));
    operations.validatePositionWithMark(item, mark);
    if (codesBeside(current).includes(mark)) throw new MarkAlreadyInReceiptException();
    if (!current.isDemand && (await isBack(item, mark, isPart))) throw new Refusal(saleTxt('return.came-back'));
    await refuseOtherProduct(item, [mark]);
  }

  /** Whether all that was sold by a code has come back. An opened pack and a weight may come back part by part. */
  async function isBack(item: Item, mark: string, isPart: boolean): Promise<boolean> {
    const left = await leftByCode(item, mark);
    return left ? left.length === 0 : !isPart && (await journal.takenBack([mark])) !== undefined;
  }

  /** What is left of an opened pack, where a scan of it can mean no more; nothing of a whole one. */
  async function openedPart(item: Item, mark: string): Promise<{ left: number; inPack: number } | undefined> {
    const inPack = piecesInPack(item);
    const { isDemand } = receipt.getState();
    // Automated runs sell the same code again and again.
    const isWhole = isDemand && (!ac.localSettings.partialDisposalEnabled || testEnv.IS_UI_TEST);
    const [left] = (inPack && !isWhole && (await leftByCode(item, mark))) || [];
    return inPack && left !== undefined && left < inPack ? { left, inPack } : undefined;
  }

  /** Whether one of these packs is opened, and has pieces left: it is a row of its own, as several in one count as whole. */
  async function holdsOpened(item: Item, marks: readonly string[]): Promise<boolean> {
    for (const mark of marks) if ((await openedPart(item, mark))?.left) return true;
    return false;
  }

  /** `isPart`: the first of them is sold in part already. */
  async function refuseOpenedBeside(item: Item, { kind, marks }: Counter, isPart = false): Promise<void> {
    if (!receipt.getState().isDemand || kind !== 'Marks' || marks.length < 2 || !piecesInPack(item)) return;
    const codes = marks.map(({ value }) => value);
    if (isPart || (await holdsOpened(item, codes))) throw new Refusal(salePageTxt('code.opened-beside'));
  }

  /** A row counts pieces, or packs of one kind. */
  function refuseOtherPack({ imprint, isOnTapBeer }: Item, codes: readonly string[], pack: Pack | undefined) {
    const isOther = (code: string) => findScannedPack(imprint, [code])?.id !== pack?.id;
    if (!isOnTapBeer && codes.some(isOther)) throw new Refusal(salePageTxt('code.other-pack'));
  }

  /** Tobacco costs no more than its code says, however the price was typed. */
  function refuseAboveMrc(row: Editable) {
    const control = ac.remoteSettings.moneySettings?.tobaccoMrcControlType;
    if (control === 'UserPrice' || pricingOf(receipt.getState(), row).isFixed) return;
    const found = priceByCode(row);
    if (found?.price.gt(found.printed)) throw new Refusal(tellMrc(found.mrc));
  }

  const addMark = (item: Item, mark: string): Promise<void> =>
    editing(async (operations) => {
      await refuseMark(operations, item, mark);
      const opened = await openedPart(item, mark);
      // A customer takes one, and brings back all that he has.
      const part = opened?.left ? new Decimal(receipt.getState().isDemand ? 1 : opened.left) : undefined;
      if (!part) await refuseTooMuch(item, new Marks([Mark.from(mark)]));
      await refuseOtherSale(item, part ?? new Decimal(1), [mark]);
      const before = receipt.getState();
      if (part) await operations.addPosition(item, new QuantityWithMark(part, [Mark.from(mark)]));
      else await operations.addPositionWithMark(item, mark);
      tellOtherPrice(before, item);
      if (!opened || !receipt.getState().isDemand) return;
      tellOfReceipt({ type: 'info', content: salePageTxt('code.opened-pack', { name: item.name, ...opened }) });
    });

  /** Adds a product with the codes that were asked for; `quantity` is a weight, or the part of a pack that is sold. */
  const addMarks = (item: Item, marks: readonly string[], own: { quantity?: Decimal; mrc?: Decimal } = {}) =>
    editing(async (operations) => {
      const isPart = own.quantity !== undefined && item.imprint.partialDisposal === true;
      for (const mark of marks) await refuseMark(operations, item, mark, isPart);
      const entries = marks.map(Mark.from);
      // A code goes on telling the weight that was packed, also when a part of it has come back.
      const packed = marks.find((mark) => marksService.getWeight(mark));
      const left = packed && (await limitByCode(item, packed));
      const quantity = own.quantity && minBig(own.quantity, left ?? own.quantity);
      const counter = quantity ? new QuantityWithMark(quantity, entries) : new Marks(entries);
      if (counter.kind === 'Marks') refuseOtherPack(item, marks, findScannedPack(item.imprint, marks));
      await refuseTooMuch(item, counter);
      await refuseOpenedBeside(item, counter);
      await refuseOtherSale(item, counter.quantity, marks);
      await operations.addPosition(item, counter, own.mrc);
    });

  /** Adds beer on tap with the code of its keg. */
  const pour = (item: Item, mark: string, counter: Counter, packId?: string): Promise<void> =>
    editing(async (operations) => {
      await operations.addPositionWithMark(item, mark, counter, packId);
    });

  /** How much there is for one row, in base units; nothing when nobody knows. */
  function stockOf(item: Item, row?: Editable): Decimal | undefined {
    const current = receipt.getState();
    return item.available(ac, shownCorrection(current))?.plus(row && current.isDemand ? baseQuantity(row) : 0);
  }

  /** How much of a product one row may hold, in base units; nothing when nobody counts it. */
  function limitOf(item: Item, row?: Editable): Decimal | undefined {
    const { isDemand } = receipt.getState();
    const isCounted = ac.remoteSettings.stockSettings?.controlShippingStock && isDemand && isNotService(item);
    const stock = isCounted ? stockOf(item, row) : undefined;
    return stock && maxBig(0, stock);
  }

  /** Changes the position as it is by now; what was scanned into it meanwhile stays. */
  async function update(positionId: string, change: (row: Editable) => Partial<OfflinePosition>): Promise<void> {
    let wanted: Editable | undefined;
    const answer = await editing(async (operations) => {
      const rows = receipt.getState().positions as readonly Editable[];
      const index = rows.findIndex(({ id }) => id === positionId);
      const row = rows[index];
      if (!row) throw new Error(salePageTxt('editor.position-gone'));
      const changed = withFields<Editable>(row, change(row));
      const known = row.counter.marks.map(({ value }) => value);
      const marks = changed.counter.marks.map(({ value }) => value);
      const added = marks.filter((mark) => !known.includes(mark));
      await refuseOtherProduct(row.item, added);
      if (changed.counter.kind === 'Marks') refuseOtherPack(row.item, added, changed.pack);
      if (receipt.getState().isDemand) refuseAboveMrc(changed);
      await refuseTooMuch(row.item, changed.counter);
      await refuseOpenedBeside(row.item, changed.counter, row.counter.kind === 'QuantityWithMark');
      const quantity = baseQuantity(changed);
      const limit = limitOf(row.item, row);
      if (limit && quantity.gt(limit) && quantity.gt(baseQuantity(row))) throw notEnough(limit);
      const isPriceTyped = !changed.price.eq(row.price) || !sameDiscount(discountOf(changed), discountOf(row));
      if (isPriceTyped && !receipt.getState().isDemand) wanted = changed;
      return operations.updatePosition(index, changed);
    });
    tellAnswer(answer);
    const now = receipt.getState().positions.find(({ id }) => id === positionId);
    if (wanted && now && !now.amount.eq(wanted.amount)) tellAsPaid();
  }

  async function remove(positionId: string): Promise<void> {
    const answer = await editing(async (operations) => {
      const index = receipt.getState().positions.findIndex(({ id }) => id === positionId);
      const answer = index < 0 ? undefined : await operations.deletePosition(index);
      const left = receipt.getState();
      // The prepayment of an order must not pay for the next customer.
      if (orderOf(left) && left.positions.length === 0) await operations.reset();
      if (left.positions.length === 0) await operations.forgetFoundSale();
      return answer;
    });
    tellAnswer(answer);
  }

  /**
   * Turns the receipt into a return, or back into a sale. The packs whose codes were scanned are those that lie there: they
   * keep them, unless one may not come in now.
   */
  async function turn(isDemand: boolean): Promise<void> {
    const answer = await editing(async (operations) => {
      const before = receipt.getState().positions as readonly Editable[];
      const answer = await operations.changeMode(isDemand);
      for (const { id, item, counter, price, pack, isSoldPrice } of before) {
        if (counter.marks.length === 0) continue;
        const index = receipt.getState().positions.findIndex((row) => row.id === id);
        try {
          // A keg stays in the shop: its code tells nothing of what was poured.
          for (const { value } of item.isOnTapBeer ? [] : counter.marks) {
            await refuseMark(operations, item, value, counter.kind === 'QuantityWithMark' && pack !== undefined);
          }
          const row = receipt.getState().positions[index] as Editable;
          const fresh = mapMarks(counter, ({ value }) => Mark.from(value));
          const [left] = (counter.marks.length === 1 && (await leftByCode(item, counter.marks[0]!.value))) || [];
          // What was about to come back may have got today's price, that of one unit.
          const inPack = countedPack({ counter: fresh, pack, assortment: row.assortment })?.quantity ?? 1;
          const priceNow = isSoldPrice && !row.isSoldPrice ? row.price.times(inPack) : price;
          // A row of a sale may hold more than was sold by its code before.
          const own =
            !isDemand && left !== undefined && baseQuantity(row).gt(left)
              ? { counter: new QuantityWithMark(new Decimal(left), fresh.marks), pack }
              : { counter: fresh, price: priceNow, pack };
          await refuseTooMuch(item, own.counter);
          await operations.updatePosition(index, withFields<Editable>(row, own));
        } catch (failure) {
          await operations.deletePosition(index);
          tellCashier(failure, item.name);
        }
      }
      return answer;
    });
    tellAnswer(answer);
  }

  /** The customer shows the receipt of what is on a return; false when its goods aren't all from there. */
  const takeSaleOf = (code: string): Promise<boolean> =>
    receipt.inTurn(async (operations) => {
      const [operation] = await journal.find({ shiftId: '', text: code, limit: 1 });
      const edges = { journal, soldGoods, ac };
      const found = operation?.kind === 'sale' && (await withSaleOfReceipt(edges, receipt.getState(), operation.id));
      if (found) await operations.loadDeferredReceipt(found);
      return Boolean(found);
    });

  return {
    turn,
    takeSaleOf,
    soldAs,
    refusalOf,
    add,
    addMark,
    addMarks,
    pour,
    refuseMark,
    holdsOpened,
    update,
    remove,
    stockOf,
    limitOf,
    limitByCode,
    refuseTooMuch,
  };
}
