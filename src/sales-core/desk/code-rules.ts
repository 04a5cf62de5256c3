import { marksTxt } from '#marking/texts.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import type { Counter } from '#receipt/counters.ts';
import { MarkAlreadyInReceiptException } from '#receipt/exceptions.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { isSamePiece } from '#shared/domain/marks/service.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { testEnv } from '#shared/run/test-env.ts';
import type { Journal } from '../journal/journal.ts';
import { Refusal } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findSold, returnableByCode } from '../till/returns/find-sale.ts';
import { keptByCode, piecesInPack } from '../till/returns/kept-by-code.ts';
import { soldGoods } from '../till/returns/sold-goods.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { findByCode, isCodeOf } from './goods-source.ts';
import { codesBeside } from './mark-rules.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';

export type DeskJournal = Pick<
  Journal,
  | 'find'
  | 'takenBack'
  | 'stillSold'
  | 'codesOfPiece'
  | 'recentSales'
  | 'recentCardSales'
  | 'salesOfCodes'
  | 'saleWithReturns'
  | 'repaymentsAfter'
  | 'buyer'
>;

export const isSameProduct = (one: Item, other: Item) => parseId(one.id).uuid === parseId(other.id).uuid;

/** What a code of goods may do on the receipt: whose it is, and how much it still stands for. */
export function createCodeRules(
  ac: SaleContext,
  receipt: Pick<ReceiptStore, 'getState'>,
  journal: DeskJournal,
  /** What receipts that were put aside hold by a code. */
  rowsAside: DeferredReceiptManager['rowsBy'],
) {
  /**
   * The code by which a piece is known here already: what a cashier types from a pack ends behind the serial number, and a
   * scanner reads more. `replaced`: codes that leave the receipt for this one.
   */
  async function asKnown(mark: string, replaced: readonly string[] = []): Promise<string> {
    const current = receipt.getState();
    const open = [...codesBeside(current), ...ac.deferredReceiptManager.getMarks()];
    const own = open.find((other) => isSamePiece(other, mark) && !replaced.includes(other));
    if (own) return own;
    const known = await journal.codesOfPiece(mark);
    if (known.every((other) => other === mark)) return mark;
    return (await journal.stillSold(known)) ?? (current.isDemand ? mark : known[0]!);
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

  return {
    asKnown,
    soldAs,
    refusalOf,
    refuseOtherProduct,
    leftByCode,
    limitByCode,
    refuseTooMuch,
    refuseMark,
    openedPart,
    holdsOpened,
    refuseOpenedBeside,
    refuseOtherPack,
  };
}
