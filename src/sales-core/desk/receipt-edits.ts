import { baseQuantity, countedPack } from '#receipt/base-quantity.ts';
import type { Counter } from '#receipt/counters.ts';
import { Mark, Marks, mapMarks, QuantityWithMark } from '#receipt/counters.ts';
import type { DiscountExceedsSubAmount } from '#receipt/exceptions.ts';
import { sameDiscount } from '#receipt/merge.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { orderOf, type Receipt, unweighedRow } from '#receipt/receipts.ts';
import { isNotService, shownCorrection } from '#receipt/stock-check.ts';
import { receiptEditorTxt } from '#screens/sale/receipt-editor/index.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Discount } from '#shared/domain/discount.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { maxBig, minBig } from '#shared/format/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { explain, Refusal, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import {
  adviceOnOthers,
  atSoldPrices,
  findExcess,
  hasSoldCodes,
  isOfSameSale,
  withSaleOfCodes,
  withSaleOfReceipt,
} from '../till/returns/find-sale.ts';
import { soldGoods } from '../till/returns/sold-goods.ts';
import { createCodeRules, type DeskJournal } from './code-rules.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import { discountOf, type Editable, isReduced, refuseAboveLimit, refuseAboveMrc, tellOtherPrice } from './row-price.ts';

export const notEnough = (limit: Decimal) =>
  new Refusal(receiptEditorTxt('quantity.exceeds-available', { max: formatQuantity(limit.toNumber()) }));

/** What the windows do to the receipt, each in its turn. */
export function createReceiptEdits(
  ac: SaleContext,
  receipt: ReceiptStore,
  journal: DeskJournal,
  /** What receipts that were put aside hold by a code. */
  rowsAside: DeferredReceiptManager['rowsBy'],
) {
  const codes = createCodeRules(ac, receipt, journal, rowsAside);
  const { refuseMark, refuseTooMuch, refuseOpenedBeside } = codes;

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

  function add(item: Item, counter: Counter, own: { price?: Decimal; discount?: Discount } = {}): Promise<void> {
    const unweighed = unweighedRow(receipt.getState(), item);
    if (unweighed) return update(unweighed.id, () => ({ ...own, counter, isUnweighed: false }));
    const isOwn = own.price !== undefined || own.discount !== undefined;
    return editing(async (operations) => {
      await refuseOtherSale(item, counter.quantity);
      const before = receipt.getState();
      await operations.addPosition(item, counter, undefined, undefined, own.price, own.discount, isOwn);
      if (!isOwn) tellOtherPrice(before, receipt.getState(), item);
    });
  }

  const addMark = (item: Item, scanned: string): Promise<void> =>
    editing(async (operations) => {
      const mark = await codes.asKnown(scanned);
      await refuseMark(operations, item, mark);
      const opened = await codes.openedPart(item, mark);
      // A customer takes one, and brings back all that he has.
      const part = opened?.left ? new Decimal(receipt.getState().isDemand ? 1 : opened.left) : undefined;
      if (!part) await refuseTooMuch(item, new Marks([Mark.from(mark)]));
      await refuseOtherSale(item, part ?? new Decimal(1), [mark]);
      const before = receipt.getState();
      if (part) await operations.addPosition(item, new QuantityWithMark(part, [Mark.from(mark)]));
      else await operations.addPositionWithMark(item, mark);
      tellOtherPrice(before, receipt.getState(), item);
      if (!opened || !receipt.getState().isDemand) return;
      tellOfReceipt({ type: 'info', content: salePageTxt('code.opened-pack', { name: item.name, ...opened }) });
    });

  /** By which code each of these pieces is known here. */
  const namesOf = async (marks: readonly string[], replaced?: readonly string[]) =>
    new Map(await Promise.all(marks.map(async (mark) => [mark, await codes.asKnown(mark, replaced)] as const)));

  /** Adds a product with the codes that were asked for; `quantity` is a weight, or the part of a pack that is sold. */
  const addMarks = (item: Item, scanned: readonly string[], own: { quantity?: Decimal; mrc?: Decimal } = {}) =>
    editing(async (operations) => {
      const marks = await Promise.all(scanned.map((mark) => codes.asKnown(mark)));
      const isPart = own.quantity !== undefined && item.imprint.partialDisposal === true;
      for (const mark of marks) await refuseMark(operations, item, mark, isPart);
      const entries = marks.map(Mark.from);
      // A code goes on telling the weight that was packed, also when a part of it has come back.
      const packed = marks.find((mark) => marksService.getWeight(mark));
      const left = packed && (await codes.limitByCode(item, packed));
      const quantity = own.quantity && minBig(own.quantity, left ?? own.quantity);
      const counter = quantity ? new QuantityWithMark(quantity, entries) : new Marks(entries);
      if (counter.kind === 'Marks') codes.refuseOtherPack(item, marks, findScannedPack(item.imprint, marks));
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
  function limitOf(
    item: Item,
    row: Editable | undefined = unweighedRow(receipt.getState(), item),
  ): Decimal | undefined {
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
      const asked = withFields<Editable>(row, change(row));
      const known = row.counter.marks.map(({ value }) => value);
      const marks = asked.counter.marks.map(({ value }) => value);
      const replaced = known.filter((mark) => !marks.includes(mark));
      const names = await namesOf(
        marks.filter((mark) => !known.includes(mark)),
        replaced,
      );
      const counter = mapMarks(asked.counter, (mark) => {
        const name = names.get(mark.value) ?? mark.value;
        return name === mark.value ? mark : Mark.from(name);
      });
      const isUnweighed = asked.isUnweighed && counter.quantity.eq(row.quantity);
      const changed = withFields<Editable>(asked, { counter, isUnweighed });
      const added = [...names.values()];
      await codes.refuseOtherProduct(row.item, added);
      if (changed.counter.kind === 'Marks') codes.refuseOtherPack(row.item, added, changed.pack);
      refuseAboveLimit(ac, receipt.getState(), row, changed);
      if (receipt.getState().isDemand) refuseAboveMrc(ac, receipt.getState(), changed);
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
    let gone: Receipt | undefined;
    const answer = await editing(async (operations) => {
      const index = receipt.getState().positions.findIndex(({ id }) => id === positionId);
      const answer = index < 0 ? undefined : await operations.deletePosition(index);
      const left = receipt.getState();
      // The prepayment of an order must not pay for the next customer.
      if (orderOf(left) && left.positions.length === 0) {
        gone = left;
        await operations.reset();
      }
      if (left.positions.length === 0) await operations.forgetFoundSale();
      return answer;
    });
    tellAnswer(answer);
    if (gone?.kind !== 'OfflineReceipt' || gone.prepaidSum.total.eq(0)) return;
    const prepaid = { name: gone.orderName, sum: priceInText(toKopecks(gone.prepaidSum.total)) };
    tellOfReceipt({ type: 'info', duration: undefined, content: salePageTxt('order.gone', prepaid) });
  }

  /**
   * Turns the receipt into a return, or back into a sale. The packs whose codes were scanned are those that lie there: they
   * keep them, unless one may not come in now.
   */
  async function turn(isDemand: boolean): Promise<void> {
    const answer = await editing(async (operations) => {
      const before = receipt.getState().positions as readonly Editable[];
      const answer = await operations.changeMode(isDemand);
      for (const { id, item, counter: scanned, price, pack, isSoldPrice } of before) {
        if (scanned.marks.length === 0) continue;
        const index = receipt.getState().positions.findIndex((row) => row.id === id);
        try {
          const names = await namesOf(scanned.marks.map(({ value }) => value));
          const counter = mapMarks(scanned, ({ value }) => Mark.from(names.get(value)!));
          // A keg stays in the shop: its code tells nothing of what was poured.
          for (const { value } of item.isOnTapBeer ? [] : counter.marks) {
            await refuseMark(operations, item, value, counter.kind === 'QuantityWithMark' && pack !== undefined);
          }
          const row = receipt.getState().positions[index] as Editable;
          const [left] = (counter.marks.length === 1 && (await codes.leftByCode(item, counter.marks[0]!.value))) || [];
          // What was about to come back may have got today's price, that of one unit.
          const inPack = countedPack({ counter, pack, assortment: row.assortment })?.quantity ?? 1;
          const priceNow = isSoldPrice && !row.isSoldPrice ? row.price.times(inPack) : price;
          // A row of a sale may hold more than was sold by its code before.
          const own =
            !isDemand && left !== undefined && baseQuantity(row).gt(left)
              ? { counter: new QuantityWithMark(new Decimal(left), counter.marks), pack }
              : { counter, price: priceNow, pack };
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

  /** The customer shows the receipt of what is on a return; a text tells why its goods don't come back by that. */
  const takeSaleOf = (code: string): Promise<string | undefined> =>
    receipt.inTurn(async (operations) => {
      const current = receipt.getState();
      const [operation] = await journal.find({ shiftId: '', text: code, limit: 1 });
      if (operation?.kind !== 'sale' || current.isDemand) return salePageTxt('code.is-receipt');
      const found = await withSaleOfReceipt({ journal, soldGoods, ac }, current, operation.id);
      if (found) {
        const { receipt: back, others = [] } = found;
        await operations.loadDeferredReceipt(back);
        // Told as long as the receipt is there: these goods have still to come back.
        if (others.length > 0) tellOfReceipt({ type: 'info', content: adviceOnOthers(others), duration: undefined });
        return undefined;
      }
      const other = await findExcess(journal, current, operation.id);
      return other ? saleTxt('return.not-on-receipt', { name: other.assortment.name }) : salePageTxt('code.is-receipt');
    });

  const { soldAs, refusalOf, holdsOpened, limitByCode } = codes;
  return {
    turn,
    takeSaleOf,
    ...{ soldAs, refusalOf, refuseMark, refuseTooMuch, holdsOpened, limitByCode },
    ...{ add, addMark, addMarks, pour, update, remove },
    ...{ stockOf, limitOf },
  };
}
