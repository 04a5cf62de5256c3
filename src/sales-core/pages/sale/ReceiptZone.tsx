/*
 * Shows the receipt under way, with its status line, options menu, cashier, buyer, money notices
 * and rows. It follows the desk's receipt store and the payment model, and derives from them one
 * lock that stops changes while a payment needs the receipt as it is. Changes go through the desk,
 * several of them queued with inTurn, and their failures are told to the cashier. The comment
 * window is the one piece of state kept here.
 */
import { useUnit } from 'effector-react';
import { useState, useSyncExternalStore } from 'react';
import { $cardLeft, $cashLeft, $stage } from '#payments/model/payment.ts';
import { vendorOf } from '#payments/terminals/page/vendors.ts';
import { paymentTxt } from '#payments/texts.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { legacyReceiptTxt } from '#receipt/texts.ts';
import { searchBarElement } from '#screens/sale/assortment-search/index.ts';
import { ReceiptBody } from '#screens/sale/index.ts';
import { toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { ReceiptOptionsMenu } from '#screens/sale/receipt-notices/index.ts';
import { Cashiers } from '#screens/shell/cashiers/index.ts';
import { priceInText } from '#shared/format/price.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Notification, Text } from '#ui-kit/index.ts';
import { askCashier } from '../../ask-cashier.ts';
import { beginReturn, sellAgain } from '../../desk/begin-return.ts';
import { loadPicture } from '../../desk/goods-source.ts';
import { printPreReceipt } from '../../desk/pre-receipt.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { canPrint } from '../../till/place.ts';
import type { PageProps } from '../page-props.ts';
import { BuyerLine } from './BuyerLine.tsx';
import { ReceiptComment } from './ReceiptComment.tsx';
import styles from './SalePage.module.css';

type Props = Pick<PageProps, 'workstation'> & {
  receipt: Receipt;
  desk: SaleDesk;
  /**
   * The page sets this for the running and unfinished stages, not for the thanks after a payment,
   * so the next receipt can be worked on by then.
   */
  isPaying: boolean;
  onFindBuyer: () => void;
  /**
   * Without it the menu has no advance entry at all, rather than a disabled one.
   */
  onAdvance?: () => void;
  onBonus: () => void;
};

/**
 * Does nothing while the search bar is not mounted.
 */
const focusSearch = () => searchBarElement.current?.focus();

/** What the customer buys. */
export function ReceiptZone({ workstation, receipt, desk, isPaying, onFindBuyer, onAdvance, onBonus }: Props) {
  const { frDriverManager, context } = workstation;
  const { localSettings } = context;
  // The store's methods are handed over bare, so they have to work without their object as this.
  const isHeld = useSyncExternalStore(desk.receipt.subscribe, desk.receipt.isHeld);
  // Two reasons to freeze the receipt: a payment on the screen, or one that holds the receipt
  // though its window is closed. The lock disables the menu entries, makes the cashier choice
  // inert and turns a click on a row into a no-op; a new way to change the receipt needs the same
  // check.
  const isLocked = isPaying || isHeld;
  // While it runs it may be another receipt's than the one whose change the cashier counts out.
  const isUnfinished = isHeld && $stage.getState().kind !== 'running';
  const { uiControl } = useAppSelector(remoteSettingsSlice.selectSlice);
  // May be undefined, hence the optional access below, where just one trait of the terminal is
  // asked for: whether it shows codes.
  const terminal = vendorOf(useAppSelector(localSettingsSlice.selectors.pinpadFilename));
  // A payment holds the receipt too, and tells by itself what it waits for.
  const isChanging = useSyncExternalStore(
    desk.receipt.subscribe,
    () => desk.receipt.isChanging() && $stage.getState().kind !== 'running' && !isLocked,
  );
  // Defined while a buyer is being looked up; the name goes to the buyer line. In the status line
  // an unfinished payment outranks the lookup, and the lookup outranks a change in progress, so
  // one message shows at a time.
  const search = useSelector(desk.cardSearch.store, desk.cardSearch.current);
  // The comment window is mounted only while this is true, so each opening starts from the
  // description the receipt has then.
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  // These come from the payment model, not from the receipt, and each gets its warning only when
  // above zero.
  const [cashLeft, cardLeft] = useUnit([$cashLeft, $cardLeft]);
  const count = receipt.positions.length;
  const isEmpty = count === 0;

  // The direction of the receipt decides: a sale begins a return, a return goes back to selling.
  // The promise is not waited for, so the catch is what brings a failure to the cashier.
  const turn = () => void (receipt.isDemand ? beginReturn(desk) : sellAgain(desk)).catch(tellCashier);
  const putAside = () => void desk.putAside().catch(tellCashier);
  const comment = (text: string) => {
    // The window closes at once, without waiting for the write to get its turn; a failure is told
    // afterwards.
    close();
    desk.receipt.inTurn((operations) => operations.setDescription(text)).catch(tellCashier);
  };
  const selectCashier = ({ obj }: { obj: string }) => {
    // The chosen cashier arrives as JSON text and is parsed inside the queued operation. Focus
    // goes back to the search bar only on success; after a failure it stays where it is.
    desk.receipt.inTurn((operations) => operations.selectCashier(JSON.parse(obj))).then(focusSearch, tellCashier);
  };
  // Errors are left to the caller, which is why the menu entry adds the catch.
  const clear = async () => {
    // Asked for only when there are goods to lose. If checkout has no warning of its own, the
    // general text is used instead.
    const warning = isEmpty ? undefined : await desk.checkout.warnOfClearing();
    // An empty receipt skips the question but is still reset, which also ends an empty return.
    // With goods in it the usual answer is no, so clearing takes a deliberate yes.
    const isMeant =
      isEmpty ||
      (await askCashier({
        title: salePageTxt('clear.title'),
        text: warning ?? salePageTxt('clear.text'),
        yes: salePageTxt('clear.yes'),
        no: salePageTxt('clear.no'),
        usual: 'no',
      }));
    // Whoever comes next buys: a return that goes on by itself would pay him out.
    if (isMeant) await desk.receipt.inTurn((operations) => operations.reset(true));
  };
  return (
    <section
      className={styles.receipt}
      aria-label={salePageTxt('receipt.title')}
      data-money-out={!receipt.isDemand || undefined}
    >
      <header className={styles.header}>
        <Text variant="header3">{salePageTxt(receipt.isDemand ? 'receipt.title' : 'receipt.return-title')}</Text>
        <Text variant="body-s" className={styles.secondary}>
          {isEmpty ? '' : salePageTxt('totals.positions', { count })}
        </Text>
        <span role="status" className={styles.busy} data-busy={isChanging || isUnfinished || search !== undefined}>
          {isUnfinished
            ? salePageTxt(receipt.isDemand ? 'receipt.unfinished' : 'receipt.unfinished-return')
            : search
              ? salePageTxt('buyer.asked')
              : isChanging && salePageTxt('receipt.busy')}
        </span>
        <ReceiptOptionsMenu
          items={[
            ...(localSettings.fr && canPrint(context)
              ? [
                  {
                    label: legacyReceiptTxt('receipt-options-menu.precheck-label'),
                    // The entry exists only with a register in the local settings and a place that
                    // can print; an empty or locked receipt leaves it visible but disabled.
                    action: () => void printPreReceipt(receipt, context, frDriverManager).catch(tellCashier),
                    disabled: isEmpty || isLocked,
                  },
                ]
              : []),
            {
              label: legacyReceiptTxt('receipt-options-menu.postpone-button'),
              action: putAside,
              disabled: isEmpty || isLocked,
            },
            ...(onAdvance
              ? [
                  {
                    label: legacyReceiptTxt('receipt-options-menu.advance-button'),
                    action: onAdvance,
                    disabled: isLocked,
                  },
                ]
              : []),
            {
              label: documentTxt('receipt.comment'),
              icon: Icons.Comment24,
              // Only opens the window; the text is written when that window saves. A recalculated
              // online receipt has this entry disabled.
              action: () => setOpen(true),
              disabled: isLocked || receipt.kind === 'OnlineRecalcReceipt',
            },
            {
              label: salePageTxt(receipt.isDemand ? 'receipt.to-return' : 'receipt.to-sale'),
              icon: receipt.isDemand ? Icons.Return24 : Icons.CashPayment24,
              action: turn,
              disabled: isLocked,
            },
            {
              label: legacyReceiptTxt('receipt-options-menu.clear-button'),
              // Never greyed out: the keys that lead here would choose its neighbour.
              action: () => void clear().catch(tellCashier),
              disabled: isLocked,
            },
          ]}
        />
      </header>
      {uiControl?.controlCashierChoice && (
        <div className={styles.cashier} inert={isLocked}>
          <Cashiers cashier={receipt.cashier} setActiveCashierInCore={selectCashier} />
        </div>
      )}
      <BuyerLine receipt={receipt} asked={search?.name} isLocked={isLocked} onFind={onFindBuyer} onBonus={onBonus} />
      {receipt.description && (
        <Text variant="body-s" ellipsis className={styles.comment} dataTestId="receipt-note">
          {receipt.description}
        </Text>
      )}
      {cashLeft > 0 && (
        <Notification type="warning" className={styles.cashLeft} dataTestId="receipt-cash-left">
          {paymentTxt('payment.cash-left', { sum: priceInText(cashLeft) })}
        </Notification>
      )}
      {cardLeft > 0 && (
        <Notification type="warning" className={styles.cashLeft} dataTestId="receipt-card-left">
          {paymentTxt('payment.card-left', { sum: priceInText(cardLeft) })}
        </Notification>
      )}
      <ReceiptBody
        positions={toReceiptRows(receipt)}
        severalTaxSystems={context.retailHasFR() && receipt.hasSeveralTaxSystems()}
        discountIsCorrected={desk.isDiscountCorrected(receipt)}
        isFfdV120={localSettings.isFFD_V1_20}
        onClick={isLocked ? () => {} : desk.editor.edit}
        loadImage={loadPicture}
        isCountryKz={Settings.get.isCountryKz}
        isKaspiConnected={terminal?.showsCodes === true}
        isNoFiscalPrepayment={false}
      />
      {open && <ReceiptComment comment={receipt.description ?? ''} onSave={comment} onClose={close} />}
    </section>
  );
}
