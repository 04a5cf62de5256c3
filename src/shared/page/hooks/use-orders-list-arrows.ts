/*
 * Moves through a table by keyboard: a key press on the document is traced to the row that holds
 * the focus, and its index leads to a selection step or to opening the order. It depends on the
 * table putting each row element into rowRefs at that row's index.
 */
import { useRef } from 'react';
import { nextRowIndex } from '../row-steps.ts';
import { useDocumentKeyDown } from './use-document-key-down.ts';

type Options = {
  loading: boolean;
  rowCount: number;
  selectedIndex: number | undefined;
  onSelect: (index: number) => void;
  onOpenOrder: (index: number) => void;
};

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Arrows and Enter in a table whose rows take the focus. The table fills `rowRefs`. */
export function useOrdersListArrows({ loading, rowCount, selectedIndex, onSelect, onOpenOrder }: Options) {
  const rowRefs = useRef<(HTMLTableRowElement | null)[]>([]);
  const focusRow = (index: number) => rowRefs.current[index]?.focus();

  function applyRowStep(current: number | undefined, step: number) {
    const next = loading ? undefined : nextRowIndex(current, step, rowCount);
    if (next === undefined) return;
    onSelect(next);
    focusRow(next);
  }

  useDocumentKeyDown((event) => {
    const step = STEPS[event.key];
    const isHotkey = step !== undefined || event.key === 'Enter';
    if (loading || !isHotkey || event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
    // The focused row counts here, not selectedIndex. A key from outside these rows, or from
    // another table, gives -1 and is left alone.
    const row = event.target instanceof Element ? event.target.closest('tr') : null;
    const index = row ? rowRefs.current.indexOf(row) : -1;
    if (index < 0) return;
    event.preventDefault();
    if (step !== undefined) applyRowStep(index, step);
    else onOpenOrder(index);
  });

  // moveSelection starts from the selected row instead, so it works without the focus being in the
  // table.
  return { rowRefs, focusRow, moveSelection: (step: number) => applyRowStep(selectedIndex, step) };
}
