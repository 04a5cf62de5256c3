import type { FiscalReceiptRecord, ReceiptResult } from '#fiscal/records.ts';
import type { PaymentOrder, PaymentResult, ReportProgress } from '#payments/model/payment.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { kopecks, toKopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import type { Question } from '../ask-cashier.ts';
import { library } from '../library.ts';
import type { SendToRegister } from '../managers/fr-driver-manager.ts';
import type { ShiftManager } from '../managers/shift-manager.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { toDialog } from './cashier-edge.ts';
import type { CoreDatabase } from './journal.ts';
import { markObstacle } from './mark-obstacle.ts';
import { planSale } from './plan-sale.ts';
import { createRegisterEdge } from './register-edge.ts';
import { createTill, type TillEdges } from './till.ts';

const { Cash, readReceipt, writeReceipt } = library.sales;

export interface CurrentReceipt {
  getState(): Receipt;
  /** Calls the listener after each change; answers how to stop. */
  subscribe(listener: () => void): () => void;
}

export interface CheckoutEdges {
  readonly database: CoreDatabase;
  readonly register: {
    send: SendToRegister;
    print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
    /** What the cashier reads of a failure. */
    explain(failure: unknown): string;
  };
  /** Absent while no payment terminal is connected. */
  getTerminal(): TillEdges['terminal'] | undefined;
  askCashier(question: Question): Promise<boolean | undefined>;
  readonly shiftManager: Pick<ShiftManager, 'isOpen' | 'open' | 'store' | 'refresh'>;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly receipt: CurrentReceipt;
  readonly operations: Pick<
    ReceiptOperations,
    'prepareForPayment' | 'createFinalReceipts' | 'reset' | 'loadDeferredReceipt'
  >;
}

/** Stands in while no terminal is connected: it charges nothing, and knows nothing of what another one did. */
const NO_TERMINAL: TillEdges['terminal'] = () => ({
  move: async () => ({ kind: 'refused', advice: saleTxt('sale.no-terminal') }),
  ask: async () => ({ kind: 'unknown', advice: saleTxt('sale.no-terminal') }),
});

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
      } else if (obstacle) {
        const { name, description = saleTxt('sale.mark-refused-default') } = obstacle;
        end(saleTxt('sale.mark-refused', { name, description }));
      } else end();
    };
    const stop = receipt.subscribe(look);
    look();
  });
}

export type Checkout = ReturnType<typeof createCheckout>;

/** Where the current receipt is paid. */
export function createCheckout(edges: CheckoutEdges) {
  const { database, register, getTerminal, askCashier, shiftManager, ac, receipt, operations } = edges;

  const till = createTill({
    database,
    register: createRegisterEdge({
      ...register,
      getCashier: () => ({ name: formatCashierName(receipt.getState().cashier) }),
    }),
    terminal: (report) => (getTerminal() ?? NO_TERMINAL)(report),
    askCashier: (question) => askCashier(toDialog(question)),
    onSold: () => runInBackground(shiftManager.refresh(), 'Показатели смены не обновлены'),
    onDropped({ draft }) {
      // The program has ended since: the receipt comes back, unless the cashier has begun another.
      if (draft === undefined || receipt.getState().positions.length > 0) return;
      const dropped = readReceipt(draft);
      const shown = dropped.kind === 'OnlineRecalcReceipt' ? dropped.originReceipt : dropped;
      runInBackground(operations.loadDeferredReceipt(shown), 'Чек несостоявшейся продажи не показан');
    },
  });

  /** The next customer's receipt begins only after this one is sold. */
  async function close(result: PaymentResult): Promise<PaymentResult> {
    if (result.kind === 'done') await operations.reset(true);
    if (result.kind !== 'unfinished') return result;
    const { goOn, giveBack } = result;
    return {
      ...result,
      goOn: async (report) => close(await goOn(report)),
      giveBack: giveBack && (async (report) => close(await giveBack(report))),
    };
  }

  async function sell(payment: SalePayment, report: ReportProgress): Promise<PaymentResult> {
    const advice = await waitForMarks(receipt, report);
    if (advice !== undefined) return { kind: 'refused', advice };
    report({ text: saleTxt('sale.printing') });
    const { paidSum, requiredSum, print, electronicCheck } = payment;
    // A debt is printed when it is repaid: until then its receipts only tell the rows.
    const rowsPaid = paidSum.debtSum.gt(0) ? new Cash(requiredSum) : paidSum;
    const receipts = operations.createFinalReceipts(rowsPaid, requiredSum, print, electronicCheck);
    const draft = writeReceipt(receipt.getState() as Exclude<Receipt, FinalReceipt>);
    const { shift, figures } = shiftManager.store.state;
    if (!shift) throw new Error(saleTxt('sale.no-shift'));
    const sale = planSale(
      { receipts, payment, draft },
      {
        shiftId: shift.id,
        name: `${shift.number}-${figures.sale.count + figures.return.count + 1}`,
        seller: { payerVat: ac.isVatPayer(), sendNameAndInn: ac.localSettings.fr?.sendNameAndInn ?? false },
        hasRegister: ac.retailHasFR(),
      },
    );
    return close(await till.sell(sale, report));
  }

  return {
    /** Brings to its end what an earlier run of the program has left open: before the first new sale. */
    finishOpen: () => till.finishOpen(() => {}),

    /** What the current receipt has to be paid; opens the shift, and fixes the sum before the cashier names it. */
    async getOrder(): Promise<PaymentOrder> {
      if (!shiftManager.isOpen()) await shiftManager.open(kopecks(0));
      await operations.prepareForPayment();
      const current = receipt.getState();
      const prepaid = current.kind === 'OfflineReceipt' ? current.prepaidSum.total : 0;
      return {
        isDemand: current.isDemand,
        sum: toKopecks(current.amount().minus(prepaid)),
        hasTerminal: getTerminal() !== undefined,
        sell,
      };
    },
  };
}
