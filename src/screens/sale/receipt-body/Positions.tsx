import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';
import { Position, type ReceiptRow } from './Position.tsx';
import styles from './ReceiptBody.module.css';
import * as selection from './selection.ts';

/** Rows lie in sheets from the first position on, so that a new one moves and draws no other sheet than the last. */
const SHEET = 25;

type Props = {
  positions: readonly ReceiptRow[];
  isFfdV120: boolean;
  onClick: (index: number) => void;
  loadImage: LoadImage;
};

/** The place of the row that the last change has added, or filled with more; none when it touched several. */
function findTouched(before: readonly ReceiptRow[], after: readonly ReceiptRow[]): number {
  if (after.length > before.length) return after.length - 1;
  const touched = after.flatMap(({ id, quantity }, index) =>
    before[index]?.id === id && before[index].quantity !== quantity ? [index] : [],
  );
  return touched.length === 1 ? touched[0]! : -1;
}

/** The receipt's rows, the newest on top. */
export function Positions({ positions, isFfdV120, onClick, loadImage }: Props) {
  const selected = useUnit(selection.$selectedPosition);
  const last = positions.length - 1;

  const shown = useRef(positions);
  const touchedId = useRef<string>(undefined);
  useEffect(() => {
    const touched = findTouched(shown.current, positions);
    shown.current = positions;
    if (touched >= 0) touchedId.current = positions[touched]!.id;
    const place = positions.findIndex(({ id }) => id === touchedId.current);
    const index = place < 0 ? 0 : positions.length - 1 - place;
    selection.lastTouched.index = index;
    if (touched < 0) return;
    const row = selection.productGridElement.current?.querySelectorAll('[role=option]')[index];
    row?.scrollIntoView({ block: 'nearest' });
    row?.animate({ backgroundColor: ['var(--color-surface-pressed)', 'transparent'] }, 600);
    // Enter then opens what was scanned last.
    if (selection.$selectedPosition.getState() !== undefined) selection.setSelectedPosition(index);
  }, [positions]);

  const rows = positions.map((row, index) => (
    <Position
      key={row.id}
      row={row}
      index={index}
      isActive={last - index === selected}
      isFfdV120={isFfdV120}
      onClick={onClick}
      loadImage={loadImage}
    />
  ));
  const sheets = Array.from({ length: Math.ceil(rows.length / SHEET) }, (_, sheet) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a sheet is its place
    <div key={sheet} role="presentation" className={styles.sheet}>
      {rows.slice(sheet * SHEET, (sheet + 1) * SHEET).reverse()}
    </div>
  ));

  const handleKey = (event: KeyboardEvent) => {
    const { code, key, ctrlKey, defaultPrevented } = event;
    // Ctrl+Enter goes on to the payment.
    if (defaultPrevented || ctrlKey) return;
    if (code === KeyboardKeys.Tab) return selection.keyTabPressed();
    if (code === KeyboardKeys.ArrowUp) selection.keyUpPressed();
    else if (code === KeyboardKeys.ArrowDown) selection.keyDownPressed();
    else if (key === 'Enter' && selected !== undefined) onClick(last - selected);
    else return;
    // An arrow would also scroll the list, and Enter press the button that has the focus in the opened window.
    event.preventDefault();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of the list inside
    <div className={styles.table} onKeyDown={handleKey}>
      <div
        ref={selection.productGridElement}
        role="listbox"
        aria-label={demandTxt('receipt-body.positions-label')}
        tabIndex={2}
        className={styles.grid}
      >
        {sheets.reverse()}
      </div>
    </div>
  );
}
