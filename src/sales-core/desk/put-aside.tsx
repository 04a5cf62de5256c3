import { $giftCard } from '#payments/giftcards/state.ts';
import { type Brought, bringAgain, getBrought, tellBrought } from '#payments/model/brought.ts';
import { $asked } from '#payments/model/echeque.ts';
import { $cardTaken, $cashTaken, $stage, moneyPutAside } from '#payments/model/payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { withFields } from '#receipt/produce.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { isSameReceipt, keyOf } from '#receipt/same-receipt.ts';
import { readReceipt, toEditable } from '#receipt/stored-receipt.ts';
import { deferredReceiptTxt } from '#screens/documents/deferred-receipts/logic/texts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Button, showAlert } from '#ui-kit/index.ts';
import type { Write } from '../journal/database.ts';
import { tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { documentTxt } from '../texts/document-txt.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { createAgreedDiscounts } from './agreed-discounts.ts';
import type { DeferredReceipt, DeferredReceiptManager } from './deferred-receipt-manager.ts';
import type { Along } from './open-receipt.ts';
import type { ReceiptStore } from './receipt-store.ts';
import { withStockNow } from './stock-now.ts';

/** Milliseconds of work that a power cut may take: a row is drawn before it is written down. */
const KEPT_AFTER = 200;

/** Until its payment has come to an end, the receipt stays where it is. */
function refuseWhileSelling() {
  const stage = $stage.getState();
  if (stage.kind === 'unfinished' && stage.about) throw new Error(salePageTxt('receipt.held', { about: stage.about }));
  if (stage.kind === 'running' || stage.kind === 'unfinished') throw new Error(documentTxt('receipt.is-being-paid'));
}

/** What the cashier reads of a receipt that waits. */
export type WhyAside =
  `receipt.${'left-open-text' | 'waited-for-return' | 'waits-for-terminal' | 'return-waits' | 'given-back' | 'unconfirmed'}`;

/** Keeps the receipt under the cashier's hands on the disk while it grows. */
function keepOpen(receipt: ReceiptStore, deferred: DeferredReceiptManager, getAlong: () => Along) {
  let kept: Receipt | undefined;
  let pause: 'none' | 'running' | 'over' = 'none';

  function keepSoon() {
    const current = receipt.getState();
    if (current === kept || pause === 'running') return;
    if (pause === 'none') {
      pause = 'running';
      setTimeout(() => {
        pause = 'over';
        keepSoon();
      }, KEPT_AFTER);
      return;
    }
    // The end of a change or a payment calls again. Meanwhile the sale answers for what is being paid.
    if (receipt.isChanging() || receipt.isHeld() || $stage.getState().kind === 'running') return;
    pause = 'none';
    kept = current;
    if (current.kind === 'FinalReceipt' || current.positions.length === 0) return;
    runInBackground(deferred.keep(toEditable(current), getAlong()), 'Открытый чек не записан');
  }
  receipt.subscribe(keepSoon);
  for (const { updates } of [$giftCard, $cashTaken, $cardTaken, $asked]) {
    updates.watch(() => {
      kept = undefined;
      keepSoon();
    });
  }
  $stage.updates.watch(({ kind }) => {
    if (kind !== 'running') return keepSoon();
    // A sale takes the receipt from the disk, and may come to nothing: then it is written again at once.
    kept = undefined;
    pause = 'over';
  });
}

/**
 * Lets the cashier serve the next customer first. `askedBuyer` answers whose card was shown for the open receipt, while
 * he is looked up.
 */
export function createPutAside(
  receipt: ReceiptStore,
  deferred: DeferredReceiptManager,
  askedBuyer: () => Promise<DemandCounterparty> | undefined,
  discounts: Pick<ReturnType<typeof createAgreedDiscounts>, 'nameInTurn' | 'write' | 'read'>,
  scan: (code: string) => Promise<unknown>,
) {
  const getAlong = (): Along => ({ ...getBrought(), agreed: discounts.write() });
  let last: Receipt['positions'] | undefined;
  receipt.subscribe(() => {
    const current = receipt.getState();
    if (current.positions === last) return;
    last = current.positions;
    runInBackground(deferred.follow(keyOf(current)), 'Отложенный чек не удалён');
  });
  keepOpen(receipt, deferred, getAlong);

  /** An empty receipt is no receipt. `takeNext`: what follows it, before a scan that waits comes into the next one. */
  async function putAside(takeNext?: (operations: ReceiptOperations) => Promise<unknown>): Promise<void> {
    refuseWhileSelling();
    await receipt.inTurn(async (operations) => {
      // A receipt that has waited may have begun to be sold since.
      refuseWhileSelling();
      const buyer = await askedBuyer();
      // A buyer who can't be named holds nobody up.
      if (buyer) await discounts.nameInTurn(operations, buyer).catch(tellCashier);
      await operations.backToEditing();
      const current = receipt.getState() as Exclude<Receipt, FinalReceipt>;
      const kept = current.positions.length > 0 ? await deferred.save(current, getAlong()) : undefined;
      if (kept) moneyPutAside();
      await operations.reset(true);
      if (kept) showAlert({ type: 'success', duration: 5000, content: documentTxt('receipt.put-aside') });
      await takeNext?.(operations);
      if (!current.isDemand || receipt.getState().isDemand) return;
      if (kept) offerAfterReturn(kept);
      else if (current.counterparty) nameAfterReturn(current.counterparty);
    });
  }

  /** Goes on when the return that came between is over, or given up. */
  function afterReturn(goOn: () => void, isReady = () => true) {
    const look = () => {
      if (!receipt.getState().isDemand || $stage.getState().kind === 'running' || !isReady()) return;
      for (const stop of stops) stop();
      goOn();
    };
    const stops = [receipt.subscribe(look), $stage.updates.watch(look)];
  }

  /** Its customer has only let somebody else bring goods back. */
  function offerAfterReturn(kept: DeferredReceipt) {
    const rows = () => receipt.getState().positions;
    /** The cashier has gone on with it himself. */
    const isOpen = () => isSameReceipt(kept, keyOf(receipt.getState()));
    const tell = async () => {
      if (isOpen() || !deferred.list().some(({ id }) => id === kept.id)) return;
      // Another return has begun, or one that waited has come instead.
      if (!receipt.getState().isDemand || rows().length > 0) return offerAfterReturn(kept);
      offer(kept, 'receipt.waited-for-return');
    };
    afterReturn(
      () => void receipt.inTurn(tell).catch(tellCashier),
      () => rows().length === 0 || isOpen(),
    );
  }

  /** He has shown his card, and the return that was begun then is given up. One that took place may have been another's. */
  function nameAfterReturn(buyer: DemandCounterparty) {
    const name = async (operations: ReceiptOperations) => {
      const { isDemand, counterparty, positions } = receipt.getState();
      // Another one has begun.
      if (!isDemand) return nameAfterReturn(buyer);
      // A receipt that waited has come instead, which may be another customer's.
      if (!counterparty && positions.length === 0) await discounts.nameInTurn(operations, buyer);
    };
    const goOn = () => {
      if ($stage.getState().kind !== 'thanks') return void receipt.inTurn(name).catch(tellCashier);
      tellOfReceipt({ type: 'info', content: salePageTxt('buyer.dropped', { name: buyer.name }) });
    };
    afterReturn(goOn, () => !receipt.isHeld());
  }

  /** Goes on with a receipt; one that is open meanwhile is put aside itself. */
  async function goOnWith({
    id,
    receipt: text,
    agreed,
    waiting = [],
    ...brought
  }: Along & Pick<DeferredReceipt, 'receipt'> & Partial<Pick<DeferredReceipt, 'id'>>): Promise<void> {
    const kept = await withStockNow(readReceipt(text));
    await putAside(async (operations) => {
      // It may have been sold by itself until its turn.
      if (id !== undefined && !deferred.list().some((one) => one.id === id)) return;
      // Whoever is at the till now takes its money, and signs the next ones too.
      const { cashier, isDefaultCashier } = receipt.getState();
      await operations.loadDeferredReceipt(withFields<Receipt>(kept, { cashier, isDefaultCashier }));
      discounts.read(agreed);
      bringAgain(brought);
    });
    for (const code of waiting) await scan(code);
  }

  /** Tells of a receipt that waits, and why, and brings it back by one press. */
  function offer(kept: DeferredReceipt, why: WhyAside = 'receipt.left-open-text') {
    const goOn = () => {
      void alert.close();
      // He may have found it himself.
      const found = deferred.list().find(({ id }) => id === kept.id);
      if (found) goOnWith(found).catch(tellCashier);
    };
    const title = readReceipt(kept.receipt).isDemand ? 'receipt.left-open' : 'receipt.left-open-return';
    const alert = tellOfReceipt({
      type: 'info',
      customTitle: documentTxt(title, { sum: priceInText(kept.sum) }),
      about: kept.id,
      // What was given for it must not pay for the next receipt unseen.
      content: [documentTxt(why), ...(why === 'receipt.left-open-text' ? tellBrought(kept) : [])].join(' '),
      actionButton: (
        <Button view="secondary" size="small" onClick={goOn}>
          {deferredReceiptTxt('deferred-receipt-ui.make-receipt-button')}
        </Button>
      ),
    });
    const isAwaited = why === 'receipt.waits-for-terminal' || why === 'receipt.return-waits';
    const stop = deferred.changed.watch(() => {
      const now = deferred.list().find(({ id }) => id === kept.id);
      if (now && (!isAwaited || now.atTerminal)) return;
      stop();
      void alert.close();
      // Nobody waits for the terminal any more.
      if (now) offer(now, 'receipt.unconfirmed');
    });
  }

  return {
    putAside,
    goOnWith,
    offerLeftOpen: () => deferred.leftOpen && offer(deferred.leftOpen),
    /**
     * Its sale has come to nothing, and the next customer is served. `why`: null where the cashier knows that it waits.
     * `write`: writes more along with that.
     */
    async keepUnsold(draft: string, { why, ...brought }: Brought & { readonly why?: WhyAside | null }, write?: Write) {
      const unsold = toEditable(readReceipt(draft));
      const kept = await deferred.keepUnsold(unsold, brought, write);
      if (why === null) return;
      // What is told of a receipt goes with it, and this one may still be on the screen.
      runInBackground(
        receipt.inTurn(() => offer(kept, why)),
        'Кассир не узнал, что чек ждёт',
      );
    },
  };
}
