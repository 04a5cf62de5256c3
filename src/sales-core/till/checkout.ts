import type { FiscalReceiptRecord, ReceiptResult } from '#fiscal/records.ts';
import {
  $order,
  $stage,
  closePayment,
  finishFx,
  forgetContact,
  openPayment,
  showUnfinished,
} from '#page/bridge/payments.ts';
import { Cash, readReceipt, writeReceipt } from '#page/bridge/receipt.ts';
import { PAY_TYPES } from '#payments/model/eps.ts';
import type { PaymentOrder, PaymentResult, ReportProgress } from '#payments/model/payment.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { Question } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import type { Journal } from '../journal/journal.ts';
import { createOpenCodes } from '../journal/open-codes.ts';
import { DEALS, type DealKind, type Sale } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { tellOfStranger, toDialog } from './cashier-edge.ts';
import { findSlip } from './find-slip.ts';
import type { SendToRegister } from './fr-driver-manager.ts';
import { type Intake, planIntake } from './intake.ts';
import { type MarkObstacle, markObstacle } from './mark-obstacle.ts';
import { createNotices } from './notices.ts';
import { createPaidCodes } from './paid-codes.ts';
import { planSale } from './plan-sale.ts';
import { createRegisterEdge } from './register-edge.ts';
import { findReturnTerms, type ReturnTerms } from './return-terms.ts';
import { OldShiftError, type ShiftManager } from './shift-manager.ts';
import { exceeds } from './take-back.ts';
import { createTill, type TillEdges } from './till.ts';

type CurrentReceipt = Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn' | 'pay' | 'hold'>;

export interface CheckoutEdges {
  readonly journal: Journal;
  readonly register: {
    send: SendToRegister;
    print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
    /** What the cashier reads of a failure. */
    explain(failure: unknown): string;
  };
  /** Absent while no payment terminal is connected. */
  getTerminal(): TillEdges['terminal'] | undefined;
  askCashier(question: Question): Promise<boolean | undefined>;
  /** Tells that a code may still be paid. */
  warnOfOpenCode(sum: number): void;
  readonly shiftManager: Pick<ShiftManager, 'isOpen' | 'ready' | 'store'>;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly receipt: CurrentReceipt;
  /** Known buyers may owe the sum. */
  isDebtAllowed(): boolean;
}

/** Stands in while no terminal is connected: it charges nothing, and knows nothing of what another one did. */
const NO_TERMINAL: TillEdges['terminal'] = () => ({
  move: async () => ({ kind: 'refused', advice: saleTxt('sale.no-terminal') }),
  ask: async () => ({ kind: 'unknown', advice: saleTxt('sale.no-terminal') }),
});

type Refusal = Exclude<MarkObstacle, { kind: 'checking' }>;

const OBSTACLE_TEXTS = {
  refused: 'sale.mark-refused',
  'too-cheap': 'sale.too-cheap',
  'keg-missing': 'sale.keg-missing',
} as const;

function adviceFor({ kind, name, description = saleTxt('sale.mark-refused-default') }: Refusal): string {
  return saleTxt(OBSTACLE_TEXTS[kind], { name, description });
}

/** The receipt's marked goods are checked while the customer counts his money; answers why they can't be sold. */
function waitForMarks(receipt: CurrentReceipt, report: ReportProgress): Promise<string | undefined> {
  return new Promise((resolve) => {
    const end = (advice?: string) => {
      stop();
      resolve(advice);
    };
    const look = () => {
      const obstacle = markObstacle(receipt.getState());
      if (obstacle?.kind === 'checking') {
        const text = saleTxt('sale.checking-marks', { count: obstacle.count });
        report({ text, cancel: () => end('') });
      } else end(obstacle && adviceFor(obstacle));
    };
    const stop = receipt.subscribe(look);
    look();
  });
}

/** What is due now, beside what was paid for an order in advance. */
function dueOf(receipt: Receipt): Kopecks {
  const prepaid = receipt.kind === 'OfflineReceipt' ? receipt.prepaidSum.total : 0;
  return toKopecks(receipt.amount().minus(prepaid));
}

/** Of a buyer with points; the service may have been away when the sum was fixed. */
function bonusOf(receipt: Receipt): PaymentOrder['bonus'] {
  const { counterparty, isDemand } = receipt;
  if (!isDemand || counterparty?.kind !== 'online' || !counterparty.hasBonus) return undefined;
  if (receipt.kind !== 'OnlineRecalcReceipt') return {};
  return { bonusToEarn: receipt.bonusValueToEarn, bonusToSpend: receipt.bonusValueToSpend };
}

export type Checkout = ReturnType<typeof createCheckout>;

/** Where the current receipt is paid. */
export function createCheckout(edges: CheckoutEdges) {
  const { journal, register, getTerminal, askCashier, warnOfOpenCode, shiftManager, ac, receipt, isDebtAllowed } =
    edges;

  const codes = createOpenCodes(journal);
  const showNotices = createNotices(journal, askCashier);

  const isEmpty = () => receipt.getState().positions.length === 0;

  /** Shows a kept receipt again, unless the cashier has begun another; answers whether it is there now. */
  function showAgain(draft: string): Promise<boolean> {
    const kept = readReceipt(draft);
    const shown = kept.kind === 'OnlineRecalcReceipt' ? kept.originReceipt : kept;
    return receipt.inTurn(async (operations) => {
      if (!isEmpty()) return false;
      await operations.loadDeferredReceipt(shown);
      return true;
    });
  }

  /** Settles when no customer is served. */
  function untilFree(): Promise<void> {
    return new Promise((resolve) => {
      const look = () => {
        const { kind } = $stage.getState();
        if (!isEmpty() || (kind !== 'closed' && kind !== 'thanks')) return;
        stopReceipt();
        stopStage();
        resolve();
      };
      const stopReceipt = receipt.subscribe(look);
      const stopStage = $stage.updates.watch(look);
      look();
    });
  }

  const paidCodes = createPaidCodes({
    codes,
    askCashier,
    warnOfOpenCode,
    showNotices,
    async reopen(draft) {
      do await untilFree();
      while (!(await showAgain(draft)));
      await open();
    },
  });

  /** How the receipt may be paid by QR code. */
  function qrTerms(current: Receipt): PaymentOrder['qr'] {
    const { total, qr } = current.kind === 'OfflineReceipt' ? current.prepaidSum : new Cash(new Decimal(0));
    const draft = writeReceipt(current as Exclude<Receipt, FinalReceipt>);
    const rowIds = current.positions.map(({ id }) => id);
    return {
      async checkGoods() {
        const advice = await waitForMarks(receipt, () => {});
        if (advice) throw new Error(advice);
        await shiftManager.ready(true);
      },
      hasQrPrepayment: qr.gt(0),
      hasNonQrPrepayment: total.gt(qr),
      hasSeveralTaxSystems: current.hasSeveralTaxSystems(),
      receiptKey: [dueOf(current), ...rowIds].join(' '),
      keepCode: (code) => codes.keep({ ...code, draft, rowIds }, shiftManager.store.state.shift?.id ?? ''),
    };
  }

  const till = createTill({
    journal,
    ...createRegisterEdge({ ...register, openShift: shiftManager.ready }),
    terminal: (report) => (getTerminal() ?? NO_TERMINAL)(report),
    async askCashier(question) {
      const slipAt = question.kind === 'money-moved' ? await findSlip(journal, question.slip) : undefined;
      return askCashier(toDialog(question, slipAt));
    },
    onSold(sale) {
      runInBackground(showNotices(), 'Сообщения кассиру не показаны');
      for (const { state } of sale.payments) {
        const str = state.kind === 'moved' && state.slip?.receiptData;
        if (str && ac.retailHasFR()) runInBackground(register.send('slip', { str }), 'Слип терминала не напечатан');
      }
    },
    onDropped({ draft }) {
      // The program has ended since: the receipt comes back, unless the cashier has begun another.
      if (draft === undefined || !isEmpty()) return;
      runInBackground(showAgain(draft), 'Чек несостоявшейся продажи не показан');
    },
  });

  receipt.subscribe(() => {
    const current = receipt.getState();
    const { kind } = $stage.getState();
    const isNext = kind === 'thanks' && current.positions.length > 0;
    // A product was scanned after all: the cashier names the new sum. An online receipt has none before it is reckoned.
    const isChanged = current.kind === 'OnlineReceipt' || dueOf(current) !== $order.getState()?.sum;
    if (isNext || (kind === 'choosing' && isChanged)) closePayment();
    if (current.positions.length === 0) forgetContact();
  });

  /**
   * What is scanned meanwhile waits, and comes into the next receipt. While money that has moved waits for its end, or
   * `isPaid` beforehand, the receipt stays as it was sold.
   */
  const sellInTurn =
    (isPaid: boolean, run: (operations: ReceiptOperations, report: ReportProgress) => Promise<PaymentResult>) =>
    (report: ReportProgress): Promise<PaymentResult> =>
      receipt.pay(async (operations) => {
        receipt.hold(isPaid);
        const result = await run(operations, report);
        if (result.kind === 'done') await operations.reset(true);
        receipt.hold(result.kind === 'unfinished' || (isPaid && result.kind === 'refused'));
        if (result.kind !== 'unfinished') return result;
        const { goOn, giveBack } = result;
        return {
          ...result,
          goOn: sellInTurn(isPaid, (_, again) => goOn(again)),
          giveBack: giveBack && sellInTurn(isPaid, (_, again) => giveBack(again)),
        };
      });

  /** The shift's number with the receipt's own in it. */
  function nextNumber(): string {
    const { shift, figures } = shiftManager.store.state;
    const count = Object.keys(DEALS).reduce((sum, kind) => sum + figures[kind as DealKind].count, 1);
    return `${shift?.number}-${count}`;
  }

  const seller = () => ({
    payerVat: ac.isVatPayer(),
    isInRussia: Settings.get.isCountryRu,
    sendNameAndInn: ac.localSettings.fr?.sendNameAndInn ?? false,
  });

  async function sell(payment: SalePayment, operations: ReceiptOperations, report: ReportProgress) {
    const advice = await waitForMarks(receipt, report);
    if (advice !== undefined) return { kind: 'refused', advice } as const;
    const current = receipt.getState() as Exclude<Receipt, FinalReceipt>;
    const { paidSum, requiredSum, print, electronicCheck } = payment;
    const { isCardRecorded, eps } = payment;
    const toCard = isCardRecorded || eps ? kopecks(0) : toKopecks(paidSum.nonCash);
    if (toCard === 0) report({ text: saleTxt('sale.printing'), isPaid: !eps });
    // A debt is printed when it is repaid: until then its receipts only tell the rows.
    const rowsPaid = paidSum.debtSum.gt(0) ? new Cash(requiredSum) : paidSum;
    const receipts = operations.createFinalReceipts(rowsPaid, requiredSum, print, electronicCheck);
    const { shift } = shiftManager.store.state;
    if (!shift) return { kind: 'refused', advice: saleTxt('sale.no-shift') } as const;
    const payType = eps && PAY_TYPES[eps.type];
    if (eps && current.isDemand && (payType === undefined || !eps.qrToken)) {
      return { kind: 'refused', advice: saleTxt('sale.no-token') } as const;
    }
    const { fr } = ac.localSettings;
    const inModule = Settings.get.isCountryUz && ac.retailHasFR() && !payment.isNonFiscal;
    const terms: ReturnTerms | string = current.isDemand
      ? { module: { payType } }
      : await findReturnTerms(journal, askCashier, {
          ...{ receipt: current, toCard, shiftId: shift.id },
          inModule: inModule ? (eps && 'app') || (paidSum.nonCash.gt(0) ? 'card' : 'cash') : undefined,
        });
    if (typeof terms === 'string') return { kind: 'refused', advice: terms } as const;
    const sale = planSale(
      { receipts, payment, draft: writeReceipt(current), origin: terms.origin, returnedSaleId: terms.saleId },
      {
        shiftId: shift.id,
        name: nextNumber(),
        seller: seller(),
        hasRegister: ac.retailHasFR(),
        module: inModule
          ? { ...terms.module, seller: ac.remoteSettings.legalInfo, paperWidth: fr?.checkSize ?? '58' }
          : undefined,
      },
    );
    if (terms.kept && exceeds(sale.body.document.positions, terms.kept)) {
      return { kind: 'refused', advice: saleTxt('return.too-much') } as const;
    }
    return till.sell(sale, report);
  }

  /** Opens the payment of the current receipt; its sum is fixed before the cashier names it. */
  async function open(): Promise<void> {
    const stage = $stage.getState();
    // What was paid before comes to its end first.
    if (stage.kind === 'closed' && stage.waiting) return void showUnfinished(stage.waiting);
    if (stage.kind === 'unfinished') return;
    await shiftManager.ready(true).catch((failure: unknown) => {
      // Without the register he may still sell on credit or without a receipt.
      if (!shiftManager.isOpen() || failure instanceof OldShiftError) throw failure;
      logger.error('ККТ не готова к оплате', failure);
    });
    await receipt.inTurn((operations) => operations.prepareForPayment());
    const current = receipt.getState();
    const sum = dueOf(current);
    if (sum < 0) throw new Error(saleTxt('sale.prepaid-too-much', { sum: formatPrice(-sum) }));
    const obstacle = markObstacle(current);
    openPayment({
      // Before the cashier names the sum.
      advice: obstacle && obstacle.kind !== 'checking' ? adviceFor(obstacle) : undefined,
      isDemand: current.isDemand,
      sum,
      prepaidSum: current.kind === 'OfflineReceipt' ? toKopecks(current.prepaidSum.total) : undefined,
      hasTerminal: getTerminal() !== undefined,
      // What another till was paid goes back by its own terminal.
      hasAdditionalPayment: ac.localSettings.enabledAdditionalPayment || !current.isDemand,
      isFiscal: ac.retailHasFR(),
      isNonFiscalAllowed: ac.retailHasFR() && !ac.remoteSettings.deviceSettings.frRequired,
      counterParty: current.counterparty,
      isDebtAllowed: isDebtAllowed(),
      bonus: bonusOf(current),
      spentCards: await journal.spentCards(),
      qr: current.isDemand && ac.remoteSettings.uiControl?.qrPayEnabled ? qrTerms(current) : undefined,
      async giveBack(payment) {
        await paidCodes.giveBack(payment);
        receipt.hold(false);
      },
      sell: (payment, report) =>
        sellInTurn(payment.qr !== undefined, (operations, again) => sell(payment, operations, again))(report).catch(
          (cause: unknown) => {
            throw new Error(register.explain(cause), { cause });
          },
        ),
    });
  }

  /** What was paid before comes to its end first. */
  function refuseWhileUnfinished() {
    const stage = $stage.getState();
    const unfinished = stage.kind === 'closed' ? stage.waiting : stage;
    if (unfinished?.kind !== 'unfinished') return;
    showUnfinished(unfinished);
    throw new Error(saleTxt('sale.finish-first'));
  }

  /** Takes money that buys nothing, once; the receipt in the cashier's hands stays. Fails with why it isn't taken. */
  async function receive(intake: Intake): Promise<void> {
    const result = await receipt.inTurn(async () => {
      refuseWhileUnfinished();
      if (await journal.findDone(intake.id)) return undefined;
      await shiftManager.ready(true).catch((cause: unknown) => {
        throw new Error(register.explain(cause), { cause });
      });
      const sale = planIntake(intake, {
        shiftId: shiftManager.store.state.shift?.id ?? '',
        name: nextNumber(),
        cashier: receipt.getState().cashier,
        seller: seller(),
        hasRegister: ac.retailHasFR(),
        hasTerminal: getTerminal() !== undefined,
      });
      return till.sell(sale, () => {});
    });
    if (result === undefined || result.kind === 'done') return;
    if (result.kind === 'unfinished') showUnfinished(result);
    throw new Error(result.advice);
  }

  return {
    /** Brings to its end what an earlier run of the program has left open: before the first new sale. */
    async recover(): Promise<void> {
      for (const sale of await journal.strangeSales())
        runInBackground(askCashier(tellOfStranger(sale)), 'Вопрос не задан');
      const left = await till.finishOpen(() => {});
      if (left.kind === 'unfinished') showUnfinished(left);
      // Before the next payment opens, which may be for the same goods.
      await showNotices();
    },

    /**
     * Before the shift is closed: a payment that is unfinished gets one more try. It may stay so, but for a receipt that
     * may be out: below the report nobody would look for it.
     */
    async finishBeforeClose(): Promise<void> {
      const stage = $stage.getState();
      if (stage.kind === 'closed' && stage.waiting) showUnfinished(stage.waiting);
      if ($stage.getState().kind === 'unfinished') await finishFx('goOn');
      const isPrinting = ({ receipts }: Sale) => receipts.some(({ state }) => state.kind === 'printing');
      if ((await journal.openSales()).some(isPrinting)) throw new Error(coreTxt('paying'));
    },

    /** Asks the service what became of QR codes that were left open; to be called whenever it answers. */
    followCodes: paidCodes.follow,

    open,
    receive,
  };
}
