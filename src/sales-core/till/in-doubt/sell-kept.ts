import { type Brought, getBrought } from '#payments/model/brought.ts';
import type { PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import { toTarget } from '#payments/model/echeque.ts';
import { closePayment, moneyPutAside, showUnfinished } from '#payments/model/payment.ts';
import { type PaymentParts, type SalePayment, toPaidSum } from '#payments/model/sale-payment.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import { createFinalReceipts } from '#receipt/operations/final.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { dueOf } from '#receipt/receipts.ts';
import { type OpenReceipt, readReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { AskCashier } from '../../ask-cashier.ts';
import type { ReceiptStore } from '../../desk/receipt-store.ts';
import { orderNow } from '../../desk/service-orders.ts';
import type { Journal } from '../../journal/journal.ts';
import type { Sale } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { checkGiftCards } from '../check-gift-cards.ts';
import { orderObstacle } from '../follow-order.ts';
import { isShown, letGo } from '../kept-receipt.ts';
import { nextPlace } from '../place.ts';
import { prepareSale } from '../prepare-sale.ts';
import { findResold } from '../returns/find-sale.ts';
import { OldShiftError, type ShiftManager } from '../shift/shift-manager.ts';

interface Edges {
  readonly receipt: Pick<ReceiptStore, 'getState' | 'pay'>;
  readonly journal: Journal;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly shiftManager: Pick<ShiftManager, 'isOpen' | 'ready' | 'upToDate' | 'store'>;
  readonly askCashier: AskCashier;
  findGiftCard(number: string): Promise<GiftcardDetails>;
  /** Lets a receipt wait that is on the screen, with what was given for it. */
  putAside(draft: string, brought: Brought): Promise<void>;
  /** What is sold leaves the receipt that waits with it. */
  takeOutOfAside(draft: string): Promise<void>;
  /** What was given for a receipt that waits goes back, but for this cash; answers where its electronic receipt is to go. */
  oweForAside(draft: string, cash: Kopecks): Promise<Brought['contact']>;
  /** Reads anew which receipts wait: nobody goes on with one whose sale has begun. */
  reloadAside(): Promise<void>;
  /** `isAwaited`: else a notice tells of its end. */
  sell(sale: Sale, report: ReportProgress, isAwaited: boolean): Promise<PaymentResult>;
}

/** A receipt whose money is here already, by card or code. */
interface Paid {
  readonly draft: string;
  /** All that has paid it; the cash lies in the drawer. */
  readonly parts: PaymentParts;
  /** Whether the money still waits for its receipt: another payment may have come before. */
  isDue(): Promise<boolean>;
  /** The sale with what the terminal has told of its card. */
  count?(planned: Sale): Promise<Sale>;
  /** Tells that the receipt is sold: nobody sees its goods. */
  tell(): void;
}

export type SellKept = ReturnType<typeof createSellKept>;

/**
 * Sells a receipt as its customer has paid it, from what was kept of it: the screen belongs to the next customer. Answers
 * why that money can't pay it, and nothing where it has.
 */
export function createSellKept({ receipt, journal, ac, shiftManager, askCashier, ...edges }: Edges) {
  /** Whatever the cashier has in hand of the receipt waits with it; what came onto it since stays, for the next one. */
  async function takeOffScreen(draft: string, operations: ReceiptOperations) {
    if (!isShown(receipt, draft)) return;
    closePayment();
    await edges.putAside(draft, getBrought());
    moneyPutAside();
    await letGo(receipt, draft, operations);
  }

  /** The receipt's goods, order or gift card may have gone another way since. */
  async function findObstacle(kept: OpenReceipt, { paidSum, requiredSum }: SalePayment): Promise<string | undefined> {
    if (!paidSum.total.eq(requiredSum)) return saleTxt('sale.changed');
    const onCard = await checkGiftCards(paidSum, journal, kept.id, edges.findGiftCard, true);
    if (onCard || !kept.isDemand) return onCard;
    const onOrder = await orderObstacle(kept, { orderNow, askCashier });
    return onOrder ?? ((await findResold(journal, askCashier, kept)) && saleTxt('sale.changed'));
  }

  /** In the shift that runs by now. Where only the fiscal register isn't ready, the sale waits for it by itself. */
  async function findPlace() {
    await shiftManager.ready(true).catch((failure: unknown) => {
      if (!shiftManager.isOpen() || failure instanceof OldShiftError) throw failure;
    });
    await shiftManager.upToDate();
    return nextPlace(shiftManager.store.state, ac);
  }

  return async ({
    draft,
    parts,
    isDue,
    count = async (planned) => planned,
    tell,
  }: Paid): Promise<string | undefined> => {
    const current = readReceipt(draft);
    const due = dueOf(current);
    const asked: SalePayment = {
      ...{ ...parts, way: parts.way ?? 'cash', print: true },
      ...{ paidSum: toPaidSum(parts, due, current.isDemand), requiredSum: fromKopecks(due) },
    };
    const obstacle = await findObstacle(current, asked);
    if (obstacle !== undefined) return obstacle;
    return receipt.pay(async (operations) => {
      await takeOffScreen(draft, operations);
      if (!(await isDue())) return '';
      const place = await findPlace();
      const contact = await edges.oweForAside(draft, kopecks(parts.cash));
      await edges.takeOutOfAside(draft);
      const payment = { ...asked, electronicCheck: contact && toTarget(contact) };
      const host = { getState: () => current, ac: { demandManager: { recalcOfflineReceipt } } };
      const { paidSum, requiredSum, print, electronicCheck } = payment;
      const receipts = createFinalReceipts(host, paidSum, requiredSum, print, electronicCheck);
      const sale = await prepareSale({ current, receipts, payment, place }, { journal, ac });
      if (typeof sale === 'string') throw new Error(sale);
      // What is still to be paid out stands in a window until the cashier has read it.
      const isCashOwed = !current.isDemand && parts.cash > 0;
      const result = await edges.sell(await count(sale), () => {}, !isCashOwed);
      if (result.kind === 'unfinished') showUnfinished(result);
      if (result.kind === 'done') tell();
      await edges.reloadAside();
      return undefined;
    });
  };
}
