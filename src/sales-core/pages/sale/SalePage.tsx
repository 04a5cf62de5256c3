/*
 * Puts the goods, the receipt and the next step side by side and holds the rules for moving
 * between them. The receipt comes from the desk's store and the stage from the payment model; the
 * third zone shows the payment for every stage but closed, else the next step. Buttons and keys
 * share the same functions, so the conditions for paying or giving a discount are checked inside
 * those functions. Windows for buyers, goods and the discount are drawn on top as their state
 * asks.
 */
import { useUnit } from 'effector-react';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { unfinishedOf } from '#payments/model/contract.ts';
import { $shownStage, finishFx } from '#payments/model/payment.ts';
import { returnedSaleOf } from '#receipt/receipts.ts';
import { receiptBody } from '#screens/sale/receipt-body/selection.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { typeIntoNextWindow } from '#shared/page/keys-ahead.ts';
import { beginSale } from '../../desk/begin-return.ts';
import { Later } from '../../Later.tsx';
import { forgetReceiptMessages, Refusal, tellCashier, tellOfReceipt } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';
import { EarlyKeys } from './EarlyKeys.tsx';
import { GoodsZone } from './GoodsZone.tsx';
import { NextStep } from './NextStep.tsx';
import { ReceiptZone } from './ReceiptZone.tsx';
import { SaleNotices } from './SaleNotices.tsx';
import styles from './SalePage.module.css';
import { useBuyerWindows } from './use-buyer-windows.tsx';
import { useOpening } from './use-opening.ts';
import { useSaleKeys } from './use-sale-keys.ts';
import { useZoneWidths } from './use-zone-widths.ts';

/** Three zones that never move: the goods, the receipt, and what to do next. */
export function SalePage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { context } = workstation;
  const desk = workstation.getDesk();
  // React compares snapshots by identity, so getState has to return the same object until the
  // receipt changes.
  const receipt = useSyncExternalStore(desk.receipt.subscribe, desk.receipt.getState);
  const openWindow = useSelector(desk.editor.windows, (state) => state.open);
  const payment = useUnit($shownStage);
  const { kind: stage } = payment;
  // This may belong to an earlier receipt; isHeld tells whether it is the present one's.
  const unfinished = unfinishedOf(payment);
  const isHeld = useSyncExternalStore(desk.receipt.subscribe, desk.receipt.isHeld);
  const zones = useZoneWidths();
  const { isOpening, early, openPayment, callOff } = useOpening({ workstation, desk, openPage });
  // Set back during render, not in an effect, when the receipt's kind changes: React then renders
  // again before anything outdated is painted.
  const [isDiscountOpen, setDiscountOpen] = useState(false);
  const isEmpty = receipt.positions.length === 0;
  // Wider than the prop of the same name given to ReceiptZone: here the thanks stage counts as
  // well.
  const isPaying = stage !== 'closed';

  // The function is returned, not called, so it runs as the cleanup when the page goes away.
  useEffect(() => forgetReceiptMessages, []);

  // Enter in an empty search passes false, the other callers rely on the default. Handlers must
  // wrap the call, or a click event would arrive as isAsked. During the thanks stage the guard
  // lets the call through, so the next payment need not wait for that window to close.
  const pay = (isAsked = true) => {
    // The next customer's first product may still be on its way into the receipt.
    if ((isPaying && stage !== 'thanks') || isOpening) return;
    // What was in the way of its end may be mended by now.
    if (unfinished) return void finishFx('goOn');
    // Reached only with nothing unfinished: an open end is always settled before a new payment
    // begins.
    void openPayment(isAsked);
  };
  const giveDiscount = () => {
    // The disabled button does not cover this, because the key handler calls the same function,
    // even while the payment stands in place of the button.
    if (isEmpty || isPaying || isHeld) return;
    // A payment still opening is called off first, since a discount would change its sum. This
    // happens even when the discount is then refused.
    callOff();
    // Checked before the kind, so that an offline receipt returning a known sale is refused as
    // well.
    if (returnedSaleOf(receipt)) tellCashier(new Refusal(salePageTxt('next.discount-of-sale')));
    else if (receipt.kind === 'OfflineReceipt') {
      // Has to come before the window is asked for: that is drawn through Later, and the cashier
      // may type before it is there.
      typeIntoNextWindow();
      setDiscountOpen(true);
    } else tellCashier(new Refusal(salePageTxt('next.discount-by-service')));
  };
  // The service has taken the discounts over: the window must not come back with what it knew before.
  if (isDiscountOpen && receipt.kind !== 'OfflineReceipt') setDiscountOpen(false);
  const { findBuyer, showBonus, takeAdvance, buyerWindow } = useBuyerWindows({
    workstation,
    desk,
    receipt,
    stage,
    openPayment,
    callOff,
  });
  // Rows are shown in reverse of their order in the receipt. With three positions, selection 0
  // gives at(-1), the newest, and 2 gives at(-3), the oldest; 3 finds nothing and nothing is
  // removed. No selection counts as 0.
  const removeSelected = () => {
    // The newest row stands on top.
    const row = receipt.positions.at(-1 - (receiptBody.selectedPosition ?? 0));
    if (row) desk.editor.remove(row.id).catch(tellCashier);
  };
  const isReturn = !receipt.isDemand;
  // Defined under the same condition that makes NextStep list Escape among its keys; the two must
  // change together.
  const endReturn = isReturn && isEmpty ? () => void beginSale(desk).catch(tellCashier) : undefined;
  useSaleKeys({
    ...{ stage, isOpening, isEmpty, pay: () => pay(), callOff, giveDiscount, findBuyer, showBonus, onRunSync },
    ...{ endReturn, removeSelected, isNextWaiting: desk.isNextWaiting, editor: desk.editor },
    // Only shows a message for five seconds; no payment starts from here.
    payNext: () => void tellOfReceipt({ type: 'info', duration: 5000, content: salePageTxt('code.next-payment') }),
  });

  return (
    <div className={styles.frame}>
      <SaleNotices workstation={workstation} openPage={openPage} />
      <main className={styles.page} style={{ gridTemplateColumns: `${zones.goods}px minmax(0, 1fr) ${zones.next}px` }}>
        <GoodsZone
          workstation={workstation}
          hasAlerts={hasAlerts}
          showMainMenu={showMainMenu}
          receipt={receipt}
          width={zones.goods}
          onEmptyEnter={() => pay(false)}
        />
        <ReceiptZone
          workstation={workstation}
          desk={desk}
          receipt={receipt}
          isPaying={stage === 'running' || stage === 'unfinished'}
          onFindBuyer={findBuyer}
          onAdvance={takeAdvance}
          onBonus={showBonus}
        />
        <div className={styles.next} data-money-out={isReturn || undefined}>
          {isPaying ? (
            <Later view="Payment" onBonus={showBonus} onPayRest={() => pay()} early={early} />
          ) : (
            <NextStep
              receipt={receipt}
              isOpening={isOpening}
              unfinished={unfinished}
              isHeld={isHeld}
              onDiscount={giveDiscount}
              onPay={() => pay()}
              onCallOff={callOff}
            />
          )}
        </div>
        {isOpening && !isPaying && early && <EarlyKeys entry={early} />}
        {buyerWindow}
        {openWindow && (
          <Later
            view="DeskWindow"
            host={desk.editor}
            open={openWindow}
            receipt={receipt}
            context={context}
            kegs={{
              validationQueue: workstation.kegValidationQueue,
              openSettings: () => openSettings(openPage, 'fiscal-register'),
            }}
          />
        )}
        {isDiscountOpen && receipt.kind === 'OfflineReceipt' && (
          <Later
            view="ReceiptDiscount"
            desk={desk}
            receipt={receipt}
            context={context}
            onClose={() => setDiscountOpen(false)}
          />
        )}
      </main>
    </div>
  );
}
