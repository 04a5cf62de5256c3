import type { PaymentOrder } from '#payments/model/contract.ts';
import { $order } from '#payments/model/payment.ts';
import { type SalePayment, toPaidSum } from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { withFields } from '#receipt/produce.ts';
import { dueOf, type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import type { OpenReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { fromKopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { checkCHZ } from '#shared/page/check-rules.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { AskCashier } from '../../ask-cashier.ts';
import type { ReceiptStore } from '../../desk/receipt-store.ts';
import type { Journal } from '../../journal/journal.ts';
import { type Sale, sumOf } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import { findTakenBack, isInModule, sumAtTerminal } from '../prepare-sale.ts';
import {
  adviceOnOthers,
  atSoldPrices,
  findExcess,
  findSale,
  findSaleOfCodes,
  findSaleOfGoods,
  isSaleSettled,
  noticeText,
  type PlannedReturn,
  piecesOn,
  planKnownReturn,
  type Recognised,
} from './find-sale.ts';
import { isRecorded, type ReturnPlan, toPaymentParts, waysOfPlan } from './plan-return.ts';
import { findTooDear } from './too-dear.ts';

/** What is known of a return before the cashier chooses how its money goes back. */
export type OpenReturn = Pick<PaymentOrder, 'advice' | 'mustChoose' | 'back' | 'cardLimit'> & {
  /** The connected terminal can't give this money back. */
  readonly isTerminalUseless?: boolean;
  readonly excess?: Excess;
};

/** Goods that can't come back: the return isn't paid before they are taken out. */
export interface Excess {
  readonly advice: string;
  /** Leads the cashier to them. */
  show(): void;
}

interface Edges {
  readonly journal: Journal;
  readonly askCashier: AskCashier;
  readonly receipt: Pick<ReceiptStore, 'getState' | 'inTurn'>;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR'>;
  /** The goods of a sale, row by row. */
  soldGoods(sale: Sale): Promise<readonly Item[]>;
  /** Tells something about the receipt that nobody has to answer; `isToDo`: it is told as long as the receipt is there. */
  tell(text: string, isToDo?: boolean): void;
  /** The first of these codes that the marking system still has on sale. */
  findOnSale(codes: string[]): Promise<string | undefined>;
  /** Leads the cashier to this row of the receipt. */
  showRow(rowId: string): void;
  /** Leads the cashier to the price of this row. */
  showPrice(rowId: string): void;
  /** Leads the cashier to the pack with this code. */
  showCode(code: string): void;
}

const hasDiscount = (receipt: Receipt): boolean =>
  receipt.kind === 'OfflineReceipt' && [receipt, ...receipt.positions].some(({ discount }) => !discount.value.eq(0));

function withPlan(payment: SalePayment, plan: ReturnPlan): SalePayment {
  const parts = toPaymentParts(plan);
  const [paidSum, requiredSum] = [toPaidSum(parts, plan.sum, false), fromKopecks(plan.sum)];
  return { ...payment, ...parts, way: plan.way, paidSum, requiredSum };
}

/** What a known sale says of its return. */
const termsOf = (plan: ReturnPlan): OpenReturn => ({
  cardLimit: plan.cardLimit,
  isTerminalUseless: plan.way === 'recorded-card' || plan.way === 'recorded-qr',
  advice: noticeText(plan),
  back:
    plan.noncash > 0 || isRecorded(plan)
      ? { parts: toPaymentParts(plan), ways: waysOfPlan(plan), isRecorded: isRecorded(plan) }
      : undefined,
});

/** Finds out whose sale the return on the receipt takes back, and how its money goes. */
export function createReturnOpening({ journal, askCashier, receipt, ac, soldGoods, ...edges }: Edges) {
  const finding = { journal, askCashier, soldGoods, ac };

  /** Further packs may come in: they may tell that it was another sale. */
  function takeFound({ receipt: found }: PlannedReturn, operations: ReceiptOperations): Promise<void> {
    const { description } = receipt.getState();
    return operations.loadDeferredReceipt(withFields(found, { description, isSaleFound: true, soldCodes: undefined }));
  }

  /** What this program is known to have sold comes back at what was paid for it. Answers what else the codes have told. */
  async function takeKnownSale(operations: ReceiptOperations): Promise<Recognised | undefined> {
    if (!(await isSaleSettled(journal, receipt.getState()))) await operations.forgetFoundSale();
    const current = receipt.getState();
    if (returnedSaleOf(current)) {
      const right = await atSoldPrices(finding, current);
      if (right) await operations.loadDeferredReceipt(right);
      return undefined;
    }
    const recognised = (await findSaleOfCodes(finding, current)) ?? (await findSaleOfGoods(finding, current));
    if (recognised?.kind === 'found') await takeFound(recognised, operations);
    return recognised;
  }

  /** The goods are of several sales, and a return takes back one. */
  async function openMixed(): Promise<OpenReturn> {
    const current = receipt.getState();
    const back = await findTakenBack(current, journal);
    if (back) {
      const advice = saleTxt('return.taken-back', { name: back.name });
      return { excess: { advice, show: () => edges.showCode(back.value) } };
    }
    const advice = saleTxt('return.several-sales');
    if (current.positions.length > 1 || piecesOn(current).length > 1) throw new Error(advice);
    // The return has a single piece, so nothing can be left out of it: the sale may have named the goods otherwise.
    return { advice, mustChoose: true };
  }

  /** A pack that may never have left the shelf: the marking system hears of each sale that a fiscal register prints. */
  async function findNeverSold() {
    const positions = receipt
      .getState()
      .positions.filter(({ assortment: { markType, packagingType } }) => markType && checkCHZ(markType, packagingType));
    const pieces = ac.retailHasFR() ? piecesOn({ positions }) : [];
    const code = await edges.findOnSale(pieces.map(({ value }) => value));
    return pieces.find(({ value }) => value === code);
  }

  /** No sale of these goods is known: the cashier decides, where anybody may. */
  async function openUnsold(
    recognised: Extract<Recognised, { kind: 'unsold' | 'unproven' }>,
    isWanted: () => boolean,
  ): Promise<OpenReturn | undefined> {
    const { kind } = recognised;
    const pack = kind === 'unsold' ? recognised.pack : undefined;
    const showGoods = (name: string) => {
      const row = receipt.getState().positions.find(({ assortment }) => assortment.name === name);
      if (row) edges.showRow(row.id);
    };
    // The fiscal module takes nothing back without its sale, and there isn't one to be found here.
    if (kind === 'unsold' && Settings.get.rules.hasFiscalModule && ac.remoteSettings.deviceSettings.frRequired) {
      const { name } = recognised;
      const advice = saleTxt(pack ? 'return.unsold-of-pack' : 'return.unsold-in-module', { name, pack });
      return { excess: { advice, show: () => showGoods(name) } };
    }
    const neverSold = kind === 'unsold' ? await findNeverSold() : undefined;
    if (!isWanted()) return undefined;
    const { name } = neverSold ?? recognised;
    const isTaken = await askCashier({
      title: saleTxt(neverSold ? 'return.never-sold' : `return.${kind}`, { name }),
      text: saleTxt(`return.${kind}-text`),
      details: pack && saleTxt('return.whole-pack', { pack }),
      yes: saleTxt(`return.${kind}-yes`),
      no: saleTxt('return.unsold-no'),
      usual: neverSold && 'no',
      isMoneyOut: true,
    });
    // The row that the cashier refuses is the next to be deleted.
    if (!isTaken) showGoods(name);
    return isTaken ? {} : undefined;
  }

  /** Whether the cashier means a price that the goods have never had. */
  async function isPriceMeant(): Promise<boolean> {
    const dear = await findTooDear(journal, ac, receipt.getState() as OpenReceipt);
    if (!dear) return true;
    const { row, most } = dear;
    const isMeant = await askCashier({
      title: saleTxt('return.too-dear', { sum: priceInText(toKopecks(row.amount)), name: row.assortment.name }),
      text: saleTxt('return.too-dear-text', { price: priceInText(most) }),
      yes: saleTxt('return.too-dear-yes'),
      no: saleTxt('return.too-dear-no'),
      usual: 'no',
    });
    if (isMeant === false) edges.showPrice(row.id);
    return isMeant === true;
  }

  return {
    /**
     * How the money of the return on the receipt is to go back; nothing when the cashier doesn't take the goods, or it isn't
     * `isWanted` any more when its turn comes.
     */
    async openReturn(isWanted: () => boolean): Promise<OpenReturn | undefined> {
      const wanted = receipt.getState();
      const recognised = await receipt.inTurn(async (operations) =>
        isWanted() ? takeKnownSale(operations) : { kind: 'left' as const },
      );
      const others = (recognised?.kind === 'found' && recognised.others) || [];
      if (others.length > 0) {
        edges.tell(adviceOnOthers(others), true);
      } else if (hasDiscount(wanted) && dueOf(wanted) !== dueOf(receipt.getState())) {
        edges.tell(saleTxt('return.as-paid'));
      }
      if (recognised?.kind === 'left') return undefined;
      if (recognised?.kind === 'declined') throw new Error(saleTxt('return.no-more-receipts'));
      if (!returnedSaleOf(receipt.getState()) && !(await isPriceMeant())) return undefined;
      if (recognised?.kind === 'several-sales') return openMixed();
      if (recognised?.kind === 'unsold' || recognised?.kind === 'unproven') return openUnsold(recognised, isWanted);
      const current = receipt.getState();
      const saleId = returnedSaleOf(current);
      if (!saleId) return {};
      const plan = await planKnownReturn(finding, current, saleId);
      if (plan) return termsOf(plan);
      const row = await findExcess(journal, current, saleId);
      const advice = row ? saleTxt('return.excess', { name: row.assortment.name }) : saleTxt('return.no-sale');
      return { excess: { advice, show: () => row && edges.showRow(row.id) } };
    },

    /**
     * Goods that were never paid for bring no money: without their sale, or where that was on credit, only the cashier can
     * tell.
     */
    async isPaidFor(): Promise<boolean> {
      const current = receipt.getState();
      const { counterparty } = current;
      const saleId = returnedSaleOf(current);
      const { payments = [] } = (saleId && (await journal.findDone(saleId))) || {};
      if (!counterparty || (saleId && sumOf(payments, 'figure', 'debt') === 0)) return true;
      const debt = await journal.debtOf(counterparty.id);
      if (debt === 0) return true;
      const isPaid = await askCashier({
        title: saleTxt('return.owes', { sum: priceInText(debt) }),
        text: saleTxt('return.owes-text'),
        yes: saleTxt('return.owes-yes'),
        no: saleTxt('return.unsold-no'),
        isMoneyOut: true,
      });
      return isPaid === true;
    },

    /**
     * The sale that a return takes back, where the money can't go back without it: receipt and payment become what they are
     * from the history, and `show` draws them. Where the rows alone decide, the payment stays; a text tells why it can't be.
     */
    async recognise(
      payment: SalePayment,
      operations: ReceiptOperations,
      show: (terms: OpenReturn) => void,
    ): Promise<SalePayment | string> {
      const current = receipt.getState();
      const by = isInModule(ac, payment) ? 'receipt' : sumAtTerminal(payment) > 0 && 'card';
      if (current.isDemand || !by) return payment;
      const saleId = returnedSaleOf(current);
      if (saleId) {
        const isToCard = sumAtTerminal(payment) > 0 && payment.paidSum.cash.eq(0);
        if (by === 'card' && !isToCard) return payment;
        const plan = await planKnownReturn(finding, current, saleId);
        if (plan?.obstacle === 'module' && !$order.getState()?.back?.isRecorded) {
          // The last attempt has shown that the tax office doesn't know the sale.
          show(termsOf(plan));
          return noticeText(plan)!;
        }
        if (!isToCard) return payment;
        // The card gets no more than it has paid.
        return plan?.way === 'card' ? withPlan(payment, plan) : payment;
      }
      const found = await findSale(finding, current, by, payment.eps !== undefined);
      if (!found) return saleTxt(by === 'card' ? 'return.no-payment' : 'return.no-receipt');
      const { plan, others = [] } = found;
      await takeFound(found, operations);
      show(termsOf(plan));
      // Less goes back than the cashier has named.
      if (others.length > 0) return adviceOnOthers(others);
      return plan.obstacle === 'part' ? noticeText(plan)! : withPlan(payment, plan);
    },
  };
}
