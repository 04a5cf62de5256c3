/*
 * Shows one sold row with its checkbox, and once it is chosen, a field for how much comes back: a
 * number for measured goods, marking codes for other divisible ones. The row owns no choice
 * itself. It gets the part from the parent and reports each tick, number or set of codes as a
 * whole new part, while keys for moving and submitting go out through callbacks.
 */
import type { KeyboardEvent, Ref } from 'react';
import { formatQuantity, parseDecimal } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Checkbox, Text } from '#ui-kit/index.ts';
import { CodesField } from '../dialogs/CodesField.tsx';
import { HistoryField } from '../dialogs/HistoryField.tsx';
import { historyTxt } from '../texts.ts';
import styles from './ReturnDialog.module.css';
import { byCodes, isDivisible, isMeasured, type ReturnableRow, type ReturnedPart, ticked } from './scanned-part.ts';

type Props = {
  row: ReturnableRow;
  /** What comes back of it; absent while it isn't chosen. */
  part: ReturnedPart | undefined;
  /**
   * The box and the number are registered apart, so the parent can put the focus on either one.
   */
  boxRef: Ref<HTMLInputElement>;
  quantityRef: Ref<HTMLInputElement>;
  /** Leads from row to row. */
  onArrow: (event: KeyboardEvent) => void;
  /**
   * Gets undefined when the tick is taken off, which removes the row from the return.
   */
  onTick: (part: ReturnedPart | undefined) => void;
  onChange: (part: ReturnedPart) => void;
  /** A code was typed that this row hasn't sold. */
  onUnknownCode: () => void;
  /** Enter on the chosen row. */
  onEnter: () => void;
  /** Enter in its number. */
  onCounted: () => void;
};

/** A row of the sale: whether it comes back, and how much of it. */
export function ReturnRow({ row, part, boxRef, quantityRef, onArrow, onTick, onChange, ...on }: Props) {
  // Ties the labels for quantity and price to the box, so a click on either one toggles the row
  // too.
  const id = useUniqueId();
  // Falsy until the row is chosen, so the number field, which reads part.quantity, never renders
  // without a part.
  const isCounted = part && isMeasured(row);
  const left = { quantity: formatQuantity(row.quantity), unit: row.unit ?? '' };

  // Only a plain Enter on a chosen row submits. Everything else goes to onArrow, including Control
  // with Enter, so that the dialog's own shortcut can still get it.
  function handleBoxKey(event: KeyboardEvent) {
    // The blank takes a chosen row out again.
    if (!part || event.key !== 'Enter' || event.ctrlKey) return onArrow(event);
    event.preventDefault();
    // Keeps this Enter from handlers further up, which could otherwise act on the same press a
    // second time.
    event.stopPropagation();
    on.onEnter();
  }
  // The number field allows decimals for fractional goods and also when the quantity left isn't
  // whole, so 0,5 of a row sold by the piece can still be typed. A changed number keeps all the
  // row's codes, while a changed set of codes is turned into a part by byCodes.
  return (
    <li className={styles.row} data-test="return-row">
      <Checkbox
        ref={boxRef}
        id={id}
        className={styles.box}
        checked={part !== undefined}
        onChange={(isBack) => onTick(isBack ? ticked(row) : undefined)}
        onKeyDown={handleBoxKey}
      >
        <Text>
          {row.name}
          {row.tap && <small className={styles.tap}>{row.tap}</small>}
        </Text>
      </Checkbox>
      <div className={styles.part}>
        {part && !isCounted && isDivisible(row) && (
          <CodesField
            label={historyTxt('sales-return.codes', { name: row.name })}
            placeholder={historyTxt('sales-return.codes-hint')}
            removeLabel={historyTxt('sales-return.remove-code')}
            codes={row.codes}
            chosen={part.codes}
            onChange={(codes) => onChange(byCodes(row, codes))}
            onUnknown={on.onUnknownCode}
          />
        )}
        {isCounted && (
          <HistoryField
            label={historyTxt('sales-return.quantity', { name: row.name })}
            hideLabel
            decimal={row.isFractional || !Number.isInteger(row.quantity)}
            testId="return-quantity"
            inputRef={quantityRef}
            value={formatQuantity(part.quantity)}
            error={part.quantity > row.quantity ? '' : undefined}
            onChange={(text) => onChange({ quantity: parseDecimal(text, { precision: 3 }), codes: row.codes })}
            onArrow={onArrow}
            onSubmit={on.onCounted}
          />
        )}
      </div>
      <label className={styles.left} htmlFor={id}>
        {isDivisible(row)
          ? // The unit stands right behind the number that is typed.
            historyTxt(isCounted ? 'sales-return.unit-of' : 'sales-return.of', left)
          : `${left.quantity} ${left.unit}`}
      </label>
      <label className={styles.price} htmlFor={id}>
        {historyTxt('sales-return.price', { price: priceInText(row.price) })}
      </label>
    </li>
  );
}
