/*
 * Draws the receipts as a column of buttons under a count and a button that removes them all. The
 * parent owns the selection: a click or an arrow key calls onSelect, and the new selectedIndex
 * comes back as a prop, which marks the row and scrolls it into view. References to the row
 * buttons let an arrow key move the focus along with the selection.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Text } from '#ui-kit/index.ts';
import styles from './DeferredReceipts.module.css';
import { type DeferredReceiptEntry, nextOf } from './logic/state.ts';
import { deferredReceiptTxt } from './logic/texts.ts';

type Props = {
  receipts: readonly DeferredReceiptEntry[];
  selectedIndex: number;
  disabled: boolean;
  /**
   * For the button that removes all. The page disables the rows while a removal is being
   * confirmed, but not this button, hence two flags.
   */
  actionsDisabled: boolean;
  onSelect: (index: number) => void;
  onRemoveAll: () => void;
};

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** The receipts that were put aside; focus and selection go together. */
export function DeferredReceiptList(props: Props) {
  const { receipts, selectedIndex, disabled, actionsDisabled, onSelect, onRemoveAll } = props;
  // Indexed like receipts. React puts null here when a row goes, so each use has to allow for a
  // missing element.
  const items = useRef<(HTMLButtonElement | null)[]>([]);
  useEffect(() => {
    // With 'nearest' a row that is already in full view does not move.
    items.current[selectedIndex]?.scrollIntoView({ block: 'nearest' });
  }, [selectedIndex]);

  const handleKey = (event: KeyboardEvent, index: number) => {
    const step = STEPS[event.key];
    if (step === undefined) return;
    // Keeps the browser from scrolling, and marks the press as handled: the page's hotkeys skip
    // such an event, so one press is one step.
    event.preventDefault();
    // With three receipts, ArrowUp on the first gives (0 - 1 + 3) % 3 = 2, the last one.
    const next = nextOf(index, step, receipts.length);
    onSelect(next);
    items.current[next]?.focus();
  };
  return (
    <section className={styles.list} aria-label={deferredReceiptTxt('deferred-receipt-ui.screen-title')}>
      <div className={styles.listHeader}>
        <Text variant="body-s" className={styles.secondary}>
          {deferredReceiptTxt('deferred-receipt-ui.list-title', { count: receipts.length })}
        </Text>
        <Button
          view="secondary-danger"
          title="Ctrl+Delete"
          aria-keyshortcuts="Control+Delete"
          testId="delete-all-receipts"
          disabled={actionsDisabled}
          onClick={() => onRemoveAll()}
        >
          <Icon data={Icons.Delete} size={24} aria-hidden="true" />
          {deferredReceiptTxt('deferred-receipt-ui.delete-all-button')}
        </Button>
      </div>
      <div className={styles.items}>
        {receipts.map(({ id, time, title, amount, taken, atTerminal }, index) => (
          <button
            key={id}
            ref={(element) => {
              items.current[index] = element;
            }}
            type="button"
            data-test="deferred-receipt-item"
            data-log-id="deferred-receipt-item"
            aria-current={index === selectedIndex || undefined}
            disabled={disabled}
            className={styles.item}
            onClick={() => onSelect(index)}
            onKeyDown={(event) => handleKey(event, index)}
          >
            <span className={styles.secondary}>{time}</span>
            <b className={styles.itemTitle} title={title}>
              {title}
            </b>
            <span className={styles.itemAmount}>
              {amount}
              {taken && <small>{deferredReceiptTxt('deferred-receipt.taken', { sum: taken })}</small>}
              {atTerminal && <small>{deferredReceiptTxt(`deferred-receipt.card-${atTerminal}`)}</small>}
            </span>
          </button>
        ))}
      </div>
    </section>
  );
}
