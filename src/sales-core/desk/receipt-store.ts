import { secondDisplayClient } from '#devices/second-display/page/second-display.ts';
import { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import type { ReceiptManagers } from '#receipt/host.ts';
import { emptyReceipt } from '#receipt/operations/document.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { createReceiptOperations } from '#receipt/operations/index.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { mirrorPosition } from '#screens/sale/receipt-editor/state/mirror.ts';
import { receiptActions } from '#screens/sale/receipt-editor/state/receipt-state.ts';
import type { ApplicationContext, CashierInfo } from '#shared/domain/context.ts';
import { checkCHZ } from '#shared/page/check-rules.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { createTurns } from './receipt-turns.ts';

/** The signed-in workstation as the sale reads it. */
export type SaleContext = ApplicationContext<ReceiptManagers>;

export type ReceiptStore = ReturnType<typeof createReceiptStore>;

/** Holds the receipt that is being sold, and lets one change after another at it. `cashier` signs the first one. */
export function createReceiptStore(ac: SaleContext, cashier?: CashierInfo) {
  const main = ac.cashierManager.mainOrFirstCashier();
  const first = cashier ?? main;
  let receipt: Receipt = emptyReceipt(first, first.id === main.id, true);
  const listeners = new Set<() => void>();
  const notify = () => {
    for (const listener of [...listeners]) listener();
  };

  /** The new receipt is current when this returns: the answers about its codes look their rows up. */
  async function setState(next: Receipt): Promise<void> {
    receipt = next;
    receiptActions.setReceipt({ positions: next.positions.map(mirrorPosition) });
    notify();
  }

  const all = createReceiptOperations({
    getState: () => receipt,
    setState,
    ac,
    settings: Settings.get,
    display: secondDisplayClient,
    showAlert: (content) => void tellOfReceipt({ content }),
    checkCHZ,
    isBeerKzEnabledForKz: isBeerKzEnabledForKz,
    usesEditorMerge: () => isFeatureFlagEnabled('receiptEditorPluginConstructor'),
  });

  let customer = 0;
  const operations: ReceiptOperations = {
    ...all,
    reset(isDemand) {
      customer += 1;
      return all.reset(isDemand);
    },
    fullReset() {
      customer += 1;
      return all.fullReset();
    },
  };

  const { inTurn, pay, ...turns } = createTurns(notify, () => receipt);
  type Change<Answer> = (operations: ReceiptOperations) => Answer | Promise<Answer>;

  return {
    getState: () => receipt,
    /** Another number for each customer: what was asked for one never reaches the next. */
    customer: () => customer,
    ...turns,
    /** Calls the listener after each change; answers how to stop. */
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** Additions, edits, loading and recalculations: refused while a payment of the receipt is unfinished. */
    inTurn: <Answer>(change: Change<Answer>): Promise<Answer> => inTurn(() => change(operations)),
    /** The steps of that payment. */
    pay: <Answer>(step: Change<Answer>): Promise<Answer> => pay(() => step(operations)),
  };
}
