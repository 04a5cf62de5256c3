import type { PaidReceipt, PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import { $cardTaken, $cashTaken, $order } from '#payments/model/payment.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { agreedBonus } from '#receipt/points.ts';
import { dueOf } from '#receipt/receipts.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { kopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import type { Journal } from '../journal/journal.ts';
import { cardRecorded, cashPaid, type Sale, sumOf } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { addedSince, beginNext, goodsText, takenOutSince } from './kept-receipt.ts';
import { isOrderOutdated } from './payment-order.ts';
import { nextPlace } from './place.ts';
import { prepareSale, sumAtTerminal } from './prepare-sale.ts';
import type { ShiftManager } from './shift/shift-manager.ts';
import { findUnsellable, waitForMarks } from './wait-for-marks.ts';

type Play = (sale: Sale, report: ReportProgress) => Promise<PaymentResult>;

interface Edges {
  readonly receipt: Pick<ReceiptStore, 'getState' | 'subscribe' | 'pay' | 'hold'>;
  readonly journal: Journal;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly shiftManager: Pick<ShiftManager, 'upToDate' | 'refuseOverdraft' | 'store'>;
  readonly askCashier: AskCashier;
  /** Gives what is on its way to the service a moment to arrive. */
  deliver(): Promise<unknown>;
  /** Why a gift card, or what was paid for an order in advance, can't pay its part any more; see `checkGiftCards`. */
  prepaidObstacle(paidSum: SalePayment['paidSum'], isRestPaid: boolean): Promise<string | undefined>;
  /** What was paid or given back of the current receipt after all; a text while the cashier can't tell. */
  findPaid(): Promise<Sale | string | undefined>;
  /** Why no other money is taken for the receipt: a QR code has paid it, or may have. */
  codeObstacle(operations: ReceiptOperations, report: ReportProgress): Promise<string | undefined>;
  /** The payment as the sale that a return takes back wants it; a text tells why it can't be. */
  recognise(payment: SalePayment, operations: ReceiptOperations): Promise<SalePayment | string>;
  /** Sells, but moves no money that has moved already. */
  readonly sell: Play;
  /** Only writes down what is paid already. */
  readonly sellPaid: Play;
  /** What is sold leaves the receipt that waits with it. */
  takeOutOfAside(draft: string): Promise<void>;
  /** Nothing has come of a payment by an application: before the next one the cashier looks once more. */
  onAppRefused(): void;
}

/** An earlier payment that is finished now, and what has come onto the receipt since: that stays there. */
type Kept = Pick<PaidReceipt, 'paidBefore' | 'takenOut'> & { added?: ReturnType<typeof addedSince> };

const refuse = (advice: string): PaymentResult => ({ kind: 'refused', advice });

/** Takes the money that the cashier has named: makes the last checks, and one sale. */
export function createPaymentTaking({ receipt, journal, ac, shiftManager, askCashier, ...edges }: Edges) {
  /** Nothing else changes the receipt while it is being paid. */
  const getOpen = () => receipt.getState() as OpenReceipt;

  /**
   * Why nothing is sold on credit. That comes back only once it is paid: one press of a button is no agreement yet. And a
   * buyer whom the service refuses would owe nothing there.
   */
  async function debtObstacle({ paidSum }: SalePayment): Promise<string | undefined> {
    const { counterparty } = receipt.getState();
    if (!counterparty || paidSum.debtSum.eq(0)) return undefined;
    const isUntold = () => journal.isUntold(counterparty.id);
    // The service may be back since it was asked last.
    if (await isUntold()) await edges.deliver();
    if (await isUntold()) return saleTxt('debt.untold', { name: counterparty.name });
    const sum = toKopecks(paidSum.debtSum);
    const debt = kopecks(sum + (await journal.debtOf(counterparty.id)));
    const isMeant = await askCashier({
      title: saleTxt('debt.question'),
      text: saleTxt('debt.text', { name: counterparty.name, sum: priceInText(sum), debt: priceInText(debt) }),
      yes: saleTxt('debt.yes'),
      no: saleTxt('debt.no'),
    });
    return isMeant ? undefined : '';
  }

  /**
   * What is scanned meanwhile waits, and comes into the next receipt. While money that has moved waits for its end, or
   * `isPaid` beforehand, the receipt stays as it was sold.
   */
  const sellInTurn =
    (
      isPaid: boolean,
      run: (operations: ReceiptOperations, report: ReportProgress, kept: Kept) => Promise<PaymentResult>,
      kept: Kept = {},
    ) =>
    (report: ReportProgress): Promise<PaymentResult> =>
      receipt.pay(async (operations) => {
        receipt.hold(isPaid);
        const result = await run(operations, report, kept);
        // Of a receipt that a card has paid before only the rest is left to pay.
        if (result.kind === 'waiting' && result.draft) kept.added = addedSince(getOpen(), result.draft);
        if (result.kind === 'done' || result.kind === 'waiting') await beginNext(operations, kept.added);
        receipt.hold(result.kind === 'unfinished' || (isPaid && result.kind === 'refused'));
        if (result.kind === 'done') {
          const { added, ...about } = kept;
          return { ...result, ...about, rest: added && dueOf(receipt.getState()) };
        }
        if (result.kind !== 'unfinished') return result;
        const { goOn, giveBack } = result;
        return {
          ...result,
          goOn: sellInTurn(isPaid, (_, again) => goOn(again), kept),
          giveBack: giveBack && sellInTurn(isPaid, (_, again) => giveBack(again), kept),
        };
      });

  /** Where the receipt was paid before, that payment comes to its end in place of another one. */
  async function finishPaid(report: ReportProgress, kept: Kept): Promise<PaymentResult | undefined> {
    const paid = await edges.findPaid();
    if (typeof paid === 'string') return refuse(paid);
    if (!paid) return undefined;
    const draft = paid.draft!;
    const gone = takenOutSince(getOpen(), draft);
    Object.assign(kept, {
      paidBefore: { cash: cashPaid(paid), isByCard: cardRecorded(paid) > 0 },
      takenOut: gone && goodsText(writeReceipt(gone)).replaceAll('\n', ', '),
      added: addedSince(getOpen(), draft),
    } satisfies Kept);
    await edges.takeOutOfAside(draft);
    return edges.sellPaid(paid, report);
  }

  async function take(
    asked: SalePayment,
    operations: ReceiptOperations,
    report: ReportProgress,
    kept: Kept,
  ): Promise<PaymentResult> {
    const isOutdated = () => isOrderOutdated($order.getState(), receipt.getState());
    const finished = await finishPaid(report, kept);
    if (finished) return finished;
    // Another till may have spent the buyer's points while the payment stood open; a code has paid the sum as it was.
    if (!asked.qr && agreedBonus(receipt.getState())) await operations.prepareForPayment();
    // What has changed the receipt was on its way when the cashier began to take the money.
    if (isOutdated()) return { kind: 'refused', advice: saleTxt('sale.changed'), isOutdated: true };
    // What a QR code has paid was judged before.
    const onGoods = await (asked.qr ? waitForMarks(receipt, report) : findUnsellable(receipt, report, askCashier));
    if (onGoods !== undefined) return { kind: 'refused', advice: onGoods, isOnGoods: onGoods !== '' };
    const onPrepaid = await edges.prepaidObstacle(asked.paidSum, asked.qr !== undefined);
    if (onPrepaid !== undefined) return refuse(onPrepaid);
    const onCode = asked.qr ? undefined : await edges.codeObstacle(operations, report);
    if (onCode !== undefined) return { kind: 'refused', advice: onCode, isOutdated: isOutdated() };
    const payment = await edges.recognise(asked, operations);
    if (typeof payment === 'string') return refuse(payment);
    // Of a return the sale may be known only now.
    const returned = receipt.getState().isDemand ? undefined : await finishPaid(report, kept);
    return returned ?? sellNew(payment, operations, report);
  }

  async function sellNew(
    payment: SalePayment,
    operations: ReceiptOperations,
    report: ReportProgress,
  ): Promise<PaymentResult> {
    const current = getOpen();
    const { paidSum, requiredSum, print, electronicCheck } = payment;
    // A debt is printed when it is repaid: until then its receipts only tell the rows.
    const rowsPaid = paidSum.debtSum.gt(0) ? new Cash(requiredSum) : paidSum;
    const receipts = operations.createFinalReceipts(rowsPaid, requiredSum, print, electronicCheck);
    // The attempt before may have taken a number.
    await shiftManager.upToDate();
    const place = nextPlace(shiftManager.store.state, ac);
    const sale = await prepareSale({ current, receipts, payment, place }, { journal, ac });
    if (typeof sale === 'string') return refuse(sale);
    if (!current.isDemand) {
      await shiftManager.refuseOverdraft(sumOf(sale.payments, 'figure', 'cash'), sale.receipts.length > 0);
    }
    const cashTaken = $cashTaken.getState() || undefined;
    const result = edges.sell({ ...sale, cashTaken, cardTaken: $cardTaken.getState() || undefined }, report);
    // Last: the sale doesn't wait until this is drawn.
    const atApp = current.isDemand ? 'app.paying' : 'app.returning';
    const atRegister = place?.hasRegister ? 'sale.printing' : 'sale.recording';
    // What another terminal has said the cashier is asked first.
    if (sumAtTerminal(payment) === 0 && cardRecorded(sale) === 0)
      report({ text: saleTxt(payment.eps ? atApp : atRegister) });
    if (payment.eps && (await result).kind === 'refused') edges.onAppRefused();
    return result;
  }

  return async (payment: SalePayment, report: ReportProgress): Promise<PaymentResult> => {
    const onDebt = await debtObstacle(payment);
    if (onDebt !== undefined) return refuse(onDebt);
    return sellInTurn(payment.qr !== undefined, (...turn) => take(payment, ...turn))(report);
  };
}
