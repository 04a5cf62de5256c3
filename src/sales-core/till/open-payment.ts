import { unfinishedOf } from '#payments/model/contract.ts';
import { $stage, payWithEchequeFx, showUnfinished } from '#payments/model/payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { agreedBonus } from '#receipt/points.ts';
import { dueOf, type Receipt } from '#receipt/receipts.ts';
import type { OpenReceipt } from '#receipt/stored-receipt.ts';
import type { StoreSettings } from '#shared/domain/goods/stock.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { orderNow } from '../desk/service-orders.ts';
import type { Journal } from '../journal/journal.ts';
import type { Sale } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { CheckoutEdges } from './checkout.ts';
import { adviceOnOrder, followOrder } from './follow-order.ts';
import type { PaidCodes } from './in-doubt/paid-codes.ts';
import { addedSince, beginNext } from './kept-receipt.ts';
import { orderRows } from './ordered-goods.ts';
import { findResold } from './returns/find-sale.ts';
import type { createReturnOpening } from './returns/open-return.ts';
import { OldShiftError, type ShiftManager } from './shift/shift-manager.ts';
import type { ShowOrder } from './show-order.ts';
import { findTooHeavy } from './too-heavy.ts';

interface Edges {
  readonly receipt: Pick<ReceiptStore, 'getState' | 'inTurn' | 'isChanging'>;
  readonly journal: Journal;
  readonly askCashier: AskCashier;
  readonly shiftManager: Pick<ShiftManager, 'isOpen' | 'ready'>;
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
  /** Asks once more about the receipt's codes that nobody could check; the payment waits for them as for the others. */
  checkMarksAgain(): void;
  /** What was paid or given back of the current receipt after all, asked anew; a text while the cashier can't tell. */
  findPaidAnew(): Promise<Sale | string | undefined>;
  /** Why the fiscal register can't print the current receipt. */
  printObstacle(operations: ReceiptOperations): Promise<string | undefined>;
  readonly codes: Pick<PaidCodes, 'isUnpaid'>;
  readonly returns: Pick<ReturnType<typeof createReturnOpening>, 'openReturn' | 'isPaidFor'>;
  readonly ac: StoreSettings;
  readonly findUncoded: CheckoutEdges['findUncoded'];
  /** Leads the cashier to this row of the receipt. */
  showRow(rowId: string): void;
  /** Opens this row of the receipt, its quantity first. */
  editRow(rowId: string): void;
  /** Leads the cashier to the pack with this code. */
  showCode(code: string): void;
  /** Takes the pack with this code out of the receipt. */
  takeOut(code: string): Promise<void>;
  readonly showOrder: ShowOrder;
}

/** What was paid before comes to its end first: shows that, and answers whether there is such a payment. */
export function showLeft(): boolean {
  const left = unfinishedOf($stage.getState());
  if (left) showUnfinished(left);
  return left !== undefined;
}

/** Opens the payment of the current receipt, once all is known that speaks against paying. */
export function createPaymentOpening({ receipt, journal, askCashier, shiftManager, showOrder, ...edges }: Edges) {
  const getOpen = () => receipt.getState() as OpenReceipt;

  /** Why the shift or the fiscal register isn't ready: the cashier may still sell on credit or without a receipt. */
  async function findUnready(): Promise<string | undefined> {
    try {
      await shiftManager.ready(true);
    } catch (failure) {
      if (!shiftManager.isOpen() || failure instanceof OldShiftError) throw failure;
      logger.error('ККТ не готова к оплате', failure);
      return edges.explain(failure);
    }
  }

  /** Whether somebody has paid for these goods before: then they leave the receipt, or the cashier is led to them. */
  async function isSoldAlready(): Promise<boolean> {
    const takeOut = (draft: string) =>
      receipt.inTurn((operations) => beginNext(operations, addedSince(getOpen(), draft)));
    if (!(await edges.codes.isUnpaid(getOpen(), takeOut))) return true;
    const resold = await findResold(journal, askCashier, receipt.getState());
    if (resold) await (resold.isLeftOut ? edges.takeOut(resold.code) : edges.showCode(resold.code));
    return resold !== undefined;
  }

  /** Goods without a code that they need aren't sold: leads the cashier to them. */
  async function refuseUncoded(): Promise<void> {
    const uncoded = await edges.findUncoded(receipt.getState());
    if (!uncoded) return;
    edges.showRow(uncoded.rowId);
    throw new Error(uncoded.advice);
  }

  /** The row and the weight that the cashier has said to be right: the next attempt to pay doesn't ask again. */
  let meantWeight: string | undefined;

  /** Whether the cashier means a weight that nobody carries away. */
  async function isWeightMeant(): Promise<boolean> {
    const heavy = findTooHeavy(getOpen(), edges.ac);
    const weight = heavy && `${heavy.id} ${heavy.quantity}`;
    if (!heavy || weight === meantWeight) return true;
    const { quantity, assortment } = heavy;
    const { name, uom } = assortment;
    const isMeant = await askCashier({
      title: saleTxt('sale.too-heavy', { weight: formatQuantity(quantity.toFixed()), name, uom }),
      text: saleTxt('sale.too-heavy-text', { weight: formatQuantity(quantity.div(1000).toFixed()) }),
      yes: saleTxt('sale.too-heavy-yes'),
      no: saleTxt('sale.too-heavy-no'),
      usual: 'no',
    });
    if (isMeant) meantWeight = weight;
    if (isMeant === false) edges.editRow(heavy.id);
    return isMeant === true;
  }

  /**
   * The cashier may have named the sum that stood there: without the service a buyer's discount is reckoned only now. With
   * the service the points that the buyer was promised may be gone.
   */
  function adviceOnSum(shown: Receipt): string | undefined {
    const current = receipt.getState();
    const [before, due] = [dueOf(shown), dueOf(current)];
    const now = priceInText(due);
    if (current.kind === 'OnlineRecalcReceipt') {
      const promised = agreedBonus(shown) ?? 0;
      const { bonusValueToSpend: count = 0 } = current;
      return count < promised ? saleTxt('sale.points-changed', { count, promised, now }) : undefined;
    }
    if (due === before || current.kind !== 'OfflineReceipt') return undefined;
    return saleTxt('sale.sum-changed', { before: priceInText(before), now });
  }

  /** Fixes the sum; answers what the cashier has to know before he names it, and nothing once he has called the payment off. */
  const fixSum = (isWanted: () => boolean, unready: string | undefined): Promise<string | undefined> =>
    receipt.inTurn(async (operations) => {
      if (!isWanted()) return undefined;
      const onOrder = receipt.getState().isDemand
        ? await followOrder(receipt.getState(), operations, { orderNow, orderRows, askCashier })
        : undefined;
      if (!isWanted()) return undefined;
      const shown = receipt.getState();
      await operations.prepareForPayment(isWanted);
      if (!isWanted()) return undefined;
      const obstacle = unready ?? (await edges.printObstacle(operations)) ?? adviceOnSum(shown);
      return [onOrder, obstacle, adviceOnOrder(receipt.getState())].filter(Boolean).join(' ');
    });

  /** Until the payment is open the cashier may call it off: `isAsked`. */
  return async function open(isAsked = () => true): Promise<void> {
    if (showLeft()) return;
    // The first product may still be on its way to the receipt, which has no id before.
    const { id } = receipt.getState();
    /** The goods may have been paid meanwhile, by a code or after a call before this one, and the next customer's stand there. */
    const isWanted = () => {
      const now = receipt.getState();
      return isAsked() && now.positions.length > 0 && (id === undefined || now.id === id);
    };
    edges.checkMarksAgain();
    const unready = await findUnready();
    const spentCards = await journal.spentCards(receipt.getState().id);
    if (!isWanted()) return;
    const { isDemand } = receipt.getState();
    const paid = await edges.findPaidAnew();
    if (typeof paid === 'string' || !isWanted()) return;
    if (paid) {
      showOrder(spentCards);
      return payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
    }
    if (isDemand) await refuseUncoded();
    if (isDemand && (!(await isWeightMeant()) || (await isSoldAlready()))) return;
    const terms = isDemand ? {} : await edges.returns.openReturn(isWanted);
    if (!terms || !(isDemand || (await edges.returns.isPaidFor()))) return;
    const advice = await fixSum(isWanted, unready);
    if (!isWanted()) return;
    if (isDemand && receipt.isChanging()) {
      // Goods were scanned while the service was reckoning: the payment would close again at once.
      await receipt.inTurn(() => {});
      return open(isAsked);
    }
    // Nothing is waited for from here on: another product would change the sum.
    showOrder(spentCards, advice ? { ...terms, advice } : terms);
  };
}
