/*
 * Joins the parts of the screen: state and callbacks go into useDeferredReceiptPage, and what it
 * returns is dealt out to the header, list, details and dialogs. List and details are drawn as
 * long as the hook yields visibleReady; otherwise a loading or empty placeholder takes their
 * place. Both removal buttons only call requestRemoval, which opens the question, and the caller's
 * callback runs after the cashier confirms.
 */
import type { ReactNode } from 'react';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { MenuPage } from '#ui-kit/widgets/frames/index.ts';
import { DeferredReceiptDetails } from './DeferredReceiptDetails.tsx';
import { DeferredReceiptDialogs } from './DeferredReceiptDialogs.tsx';
import { DeferredReceiptHeader } from './DeferredReceiptHeader.tsx';
import { DeferredReceiptList } from './DeferredReceiptList.tsx';
import { DeferredReceiptPageState } from './DeferredReceiptPageState.tsx';
import styles from './DeferredReceipts.module.css';
import { useDeferredReceiptPage } from './logic/index.ts';
import type { DeferredReceiptState } from './logic/state.ts';
import type { DeferredReceiptCallbacks } from './logic/use-deferred-receipt-page.ts';

type Props = DeferredReceiptCallbacks & {
  /**
   * Owned by the caller, the selection included: onSelect only reports an index, and the page
   * changes when a new state comes in.
   */
  state: DeferredReceiptState;
  hasAlerts: boolean;
  canPrintPreReceipt: boolean;
  /** Stands over the positions. */
  markingNotification?: ReactNode;
  loadImage: LoadImage;
};

/** The receipts that were put aside, to be gone on with later. */
export function DeferredReceiptPage(props: Props) {
  // What is not named here falls into callbacks and goes to the hook, so a new prop that is no
  // callback has to be taken out on this line.
  const { state, hasAlerts, canPrintPreReceipt, markingNotification, loadImage, ...callbacks } = props;
  // The hook moves the focus to pageRef, on opening and after a confirmed removal for instance;
  // MenuPage needs tabIndex -1 to be able to take it.
  const page = useDeferredReceiptPage({ state, ...callbacks });
  const { visibleReady, requestRemoval } = page;
  return (
    <MenuPage ref={page.pageRef} tabIndex={-1} className={styles.page} data-test="deferred-receipt-page">
      <DeferredReceiptHeader hasAlerts={hasAlerts} disabled={page.blocked} onMenuClick={callbacks.showMainMenu} />
      {visibleReady ? (
        <div className={styles.columns}>
          <DeferredReceiptList
            receipts={visibleReady.receipts}
            selectedIndex={visibleReady.selectedIndex}
            disabled={page.itemsDisabled}
            actionsDisabled={page.buttonsDisabled}
            onSelect={callbacks.onSelect}
            onRemoveAll={() => requestRemoval('all')}
          />
          <DeferredReceiptDetails
            receipt={visibleReady.receipt}
            markingNotification={markingNotification}
            canPrintPreReceipt={canPrintPreReceipt}
            disabled={page.buttonsDisabled}
            loadImage={loadImage}
            onPrintPreReceipt={page.printPreReceipt}
            onRemoveReceipt={() => requestRemoval('one')}
            onMakeReceipt={page.makeReceipt}
          />
        </div>
      ) : (
        <DeferredReceiptPageState status={state.status === 'empty' ? 'empty' : 'loading'} />
      )}
      <DeferredReceiptDialogs
        confirmation={page.confirmation}
        warning={page.warning}
        processing={page.processing}
        onCancelRemoval={page.cancelRemoval}
        onConfirmRemoval={page.confirmRemoval}
      />
    </MenuPage>
  );
}
