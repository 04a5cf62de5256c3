import { showAlert } from '#page/bridge/kit.ts';
import { $stage } from '#page/bridge/payments.ts';
import { readReceipt, withFields, writeReceipt } from '#page/bridge/receipt.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { documentTxt } from '../texts/document-txt.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { showAgain } from '../till/show-again.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import type { ReceiptStore } from './receipt-store.ts';

const isSelling = () => ['running', 'unfinished'].includes($stage.getState().kind);

type Editable = Exclude<Receipt, FinalReceipt>;

function describe(current: Editable) {
  const name = current.counterparty?.name ?? current.positions[0]!.assortment.name;
  return {
    title: current.isDemand ? name : `${salePageTxt('receipt.return-title')}: ${name}`,
    sum: toKopecks(current.amount()),
    marks: current.positions.flatMap(({ counter }) => counter.marks.map(({ value }) => value)),
    rowIds: current.positions.map(({ id }) => id),
    receipt: writeReceipt(current),
  };
}

/** Milliseconds of work that a power cut may take. */
const KEPT_AFTER = 1000;

/** Lets the cashier serve the next customer first, and finds the open receipt again after a power cut. */
export function createPutAside(receipt: ReceiptStore, deferred: DeferredReceiptManager) {
  const { cutOff } = deferred;
  if (cutOff) {
    const shown = showAgain(receipt, cutOff.receipt).then((isShown) => {
      if (isShown) showAlert({ type: 'info', duration: 10_000, content: documentTxt('receipt.cut-off') });
    });
    runInBackground(shown, 'Открытый чек остался среди отложенных');
  }

  let kept: Receipt | undefined;
  let isWaiting = false;
  function keepSoon() {
    if (isWaiting || receipt.getState() === kept) return;
    isWaiting = true;
    setTimeout(() => {
      isWaiting = false;
      const current = receipt.getState();
      if (current.positions.length === 0) return;
      // What is being sold, the sale has written down itself.
      if (isSelling() || current.kind === 'FinalReceipt') return keepSoon();
      kept = current;
      runInBackground(deferred.keep(describe(current)), 'Открытый чек не сохранён');
    }, KEPT_AFTER);
  }

  let last: Receipt['positions'] | undefined;
  receipt.subscribe(() => {
    keepSoon();
    const { positions } = receipt.getState();
    if (positions === last) return;
    last = positions;
    const rowIds = positions.map(({ id }) => id);
    runInBackground(deferred.follow(rowIds), 'Отложенный чек не удалён');
  });

  /** An empty receipt is no receipt. */
  async function putAside(): Promise<void> {
    // Until its payment has come to an end, the receipt stays where it is.
    if (isSelling()) throw new Error(documentTxt('receipt.is-being-paid'));
    await receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      const current = receipt.getState() as Editable;
      if (current.positions.length === 0) return;
      await deferred.save(describe(current));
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
