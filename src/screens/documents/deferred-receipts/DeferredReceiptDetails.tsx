/*
 * Lays out one receipt beside what can be done with it: a slot for a notification and the table of
 * positions, then a panel with the totals and the buttons to print, remove or go on with the
 * receipt. It keeps no state: presses go out through the callbacks in the props, and one disabled
 * flag switches off all three buttons together. Delete and Enter are only named on the buttons
 * here; the page's key handler is what listens for them.
 */
import type { ReactNode } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { Button, Icon } from '#ui-kit/index.ts';
import { DeferredReceiptPositions } from './DeferredReceiptPositions.tsx';
import styles from './DeferredReceipts.module.css';
import type { DeferredReceipt } from './logic/state.ts';
import { deferredReceiptTxt } from './logic/texts.ts';
import { Totals } from './Totals.tsx';

type Props = {
  receipt: DeferredReceipt;
  markingNotification?: ReactNode;
  /**
   * False leaves the print button out altogether, whereas disabled leaves it in sight but dead.
   */
  canPrintPreReceipt: boolean;
  disabled: boolean;
  loadImage: LoadImage;
  onPrintPreReceipt: () => void;
  onRemoveReceipt: () => void;
  onMakeReceipt: () => void;
};

/** The selected receipt, and what can be done with it. */
export function DeferredReceiptDetails(props: Props) {
  // The callbacks stay in props and are called through arrows without arguments, so the click
  // event never reaches the owner.
  const { receipt, markingNotification, canPrintPreReceipt, disabled, loadImage } = props;
  return (
    <section className={styles.details}>
      {markingNotification}
      <div className={styles.sideways}>
        <div className={styles.grid}>
          <DeferredReceiptPositions receiptId={receipt.id} positions={receipt.positions} loadImage={loadImage} />
        </div>
      </div>
      <div id="info-panel" className={styles.panel}>
        <Totals {...receipt} />
        <div className={styles.buttons}>
          {canPrintPreReceipt && (
            <Button view="secondary" disabled={disabled} onClick={() => props.onPrintPreReceipt()}>
              <Icon data={Icons.Print24} size={24} aria-hidden="true" />
              {deferredReceiptTxt('deferred-receipt-buttons.pre-receipt-button')}
            </Button>
          )}
          <Button
            view="secondary-danger"
            title="Delete"
            aria-keyshortcuts="Delete"
            disabled={disabled}
            onClick={() => props.onRemoveReceipt()}
          >
            <Icon data={Icons.Delete} size={24} aria-hidden="true" />
            {deferredReceiptTxt('deferred-receipt-buttons.delete-receipt-button')}
          </Button>
        </div>
        <Button
          view="primary"
          size="medium"
          fullWidth
          testId="button"
          title="Enter"
          aria-keyshortcuts="Enter"
          disabled={disabled}
          onClick={() => props.onMakeReceipt()}
        >
          {deferredReceiptTxt('deferred-receipt-ui.make-receipt-button')}
          <kbd>Enter</kbd>
        </Button>
      </div>
    </section>
  );
}
