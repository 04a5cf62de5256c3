/*
 * Draws one operation as a table row with a single button as its keyboard stop. The row keeps no
 * state: focusing the button reports the selection, arrows, Home and End are passed up as moves,
 * and the parent finds the button to focus through registerRow. The button has no click handler of
 * its own, so pressing it opens the operation through the click that bubbles to the row.
 */
import { clsx } from 'clsx';
import type { KeyboardEvent } from 'react';
import { PaymentTypeIcon } from '#payments/content/PaymentTypeIcon.tsx';
import type { PAYMENT_TYPE_ICONS } from '#payments/content/payment-type-icons.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Button } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';
import styles from './OperationTable.module.css';

/** One operation as the table shows it, its texts ready to be read. */
export type OperationRow = {
  /**
   * The key under which the row's button is registered; moves and opening go by index instead.
   */
  id: string;
  /** Its place in the list. */
  index: number;
  time: string;
  /** Something of it came back. */
  returned: boolean;
  name: string;
  person: string;
  payment: keyof typeof PAYMENT_TYPE_ICONS;
  amount: string;
  /**
   * Only changes the style of the amount.
   */
  debt: boolean;
  /**
   * Adds a cell at the end, which other rows go without.
   */
  cloud: boolean;
};

type Props = {
  row: OperationRow;
  /** Receives the row's button, and nothing when it goes. */
  registerRow: (id: string, element: HTMLButtonElement | null) => void;
  onSelect: (index: number) => void;
  onOpen: (index: number) => void;
  moveSelection: (step: 1 | -1, index: number) => void;
  /** True: to the end of the list. */
  moveToEdge: (isEnd: boolean) => void;
};

export function OperationTableRow(props: Props) {
  const { row, registerRow, onSelect, onOpen, moveSelection, moveToEdge } = props;
  const { id, index, time, returned, name, person, payment, amount, debt, cloud } = row;
  // Empty for an untouched operation, so that filter(Boolean) leaves it out of the button's label.
  const returnTitle = returned ? historyTxt('sales-return.return-title') : '';

  function handleKeyDown(event: KeyboardEvent) {
    const moves: Record<string, () => void> = {
      ArrowDown: () => moveSelection(1, index),
      ArrowUp: () => moveSelection(-1, index),
      Home: () => moveToEdge(false),
      End: () => moveToEdge(true),
    };
    // Other keys pass untouched; Enter must keep its default, as that is what clicks the button.
    const move = moves[event.key];
    if (!move) return;
    // Otherwise these keys would scroll the page too.
    event.preventDefault();
    move();
  }

  return (
    // Its keys are those of the button inside.
    <tr className={styles.row} onClick={() => onOpen(index)}>
      <td className={styles.time}>{time}</td>
      <td className={styles.mark}>{returned && <img src={pictures['returned.svg']} alt={returnTitle} />}</td>
      <td className={styles.name}>
        <Button
          ref={(element) => {
            // React calls the returned cleanup in place of a call with null. The function is new
            // on each render, so a rerender unregisters the button and registers it again.
            registerRow(id, element);
            return () => registerRow(id, null);
          }}
          view="secondary"
          testId="history-operation-row"
          className={styles.button}
          aria-label={[time, name, returnTitle, person, amount].filter(Boolean).join(' ')}
          onFocus={() => onSelect(index)}
          onKeyDown={handleKeyDown}
        >
          {name}
        </Button>
      </td>
      <td className={styles.person}>
        <div>{person}</div>
      </td>
      <td className={styles.mark}>
        <PaymentTypeIcon paymentType={payment} />
      </td>
      <td className={clsx(styles.amount, debt && styles.debt)}>{amount}</td>
      {cloud && (
        <td className={styles.mark}>
          <img src={pictures['cloud-outline.svg']} alt="" data-test="cloud-operation" />
        </td>
      )}
    </tr>
  );
}
