import { $stage } from '#payments/model/payment.ts';
import { withFields } from '#receipt/produce.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { showAlert } from '#ui-kit/index.ts';
import { documentTxt } from '../texts/document-txt.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import type { ReceiptStore } from './receipt-store.ts';

/** Until its payment has come to an end, the receipt stays where it is. */
function refuseWhileSelling() {
  const { kind } = $stage.getState();
  if (kind === 'running' || kind === 'unfinished') throw new Error(documentTxt('receipt.is-being-paid'));
}

/** Lets the cashier serve the next customer first. */
export function createPutAside(receipt: ReceiptStore, deferred: DeferredReceiptManager) {
  let last: Receipt['positions'] | undefined;
  receipt.subscribe(() => {
    const { positions } = receipt.getState();
    if (positions === last) return;
    last = positions;
    const rowIds = positions.map(({ id }) => id);
    runInBackground(deferred.follow(rowIds), 'Отложенный чек не удалён');
  });

  /** An empty receipt is no receipt. */
  async function putAside(): Promise<void> {
    refuseWhileSelling();
    await receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      const current = receipt.getState() as Exclude<Receipt, FinalReceipt>;
      const [first] = current.positions;
      if (!first) return;
      const name = current.counterparty?.name ?? first.assortment.name;
      await deferred.save({
        title: current.isDemand ? name : `${salePageTxt('receipt.return-title')}: ${name}`,
        sum: toKopecks(current.amount()),
        marks: current.positions.flatMap(({ counter }) => counter.marks.map(({ value }) => value)),
        rowIds: current.positions.map(({ id }) => id),
        receipt: writeReceipt(current),
      });
      await operations.reset(true);
      showAlert({ type: 'success', duration: 5000, content: documentTxt('receipt.put-aside') });
    });
  }

  return {
    putAside,
    /** Goes on with a receipt; one that is open meanwhile is put aside itself. */
    async goOnWith(text: string): Promise<void> {
      await putAside();
      // Whoever is at the till now takes its money, and signs the next ones too.
      const { cashier, isDefaultCashier } = receipt.getState();
      const kept = withFields<Receipt>(readReceipt(text), { cashier, isDefaultCashier });
      await receipt.inTurn((operations) => operations.loadDeferredReceipt(kept));
    },
  };
}
