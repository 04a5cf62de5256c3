import { useEffect, useLayoutEffect } from 'react';
import type { PaymentStage } from '#payments/model/contract.ts';
import { searchBarElement } from '#screens/sale/assortment-search/index.ts';
import { lastTouched, productGridElement, receiptBody } from '#screens/sale/receipt-body/selection.ts';
import { receiptMenuButton } from '#screens/sale/receipt-notices/index.ts';
import { cashierButton } from '#screens/shell/cashiers/index.ts';
import { checkModalElement, isForWindow, searchAnew } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { pressAfter } from '#shared/page/keys-ahead.ts';
import type { EditorHost } from '../../desk/editor-host.tsx';
import { serviceWait } from '../../desk/service-wait.ts';
import type { PageProps } from '../page-props.ts';

const focusSearch = () => searchBarElement.current?.focus();

function leaveReceipt() {
  receiptBody.resetSelectedPosition();
  focusSearch();
}

/** A letter or a digit: the beginning of a name or code, wherever it is typed. */
const isTyping = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  /^[\p{L}\p{N}]$/u.test(key) && !ctrlKey && !altKey && !metaKey;

/** Whether the key means the receipt as it stands: its buyer, its discount, its menu or one of its rows. */
function isAboutReceipt({ key, ctrlKey, target }: KeyboardEvent): boolean {
  const search = searchBarElement.current;
  const isInRows = productGridElement.current?.contains(target as Node) ?? false;
  const keys = target === search && !search?.value ? /^(F[346]|ArrowRight)$/ : /^F[346]$/;
  return !ctrlKey && (isInRows ? /^(F[346]|Arrow.*|Enter|Delete|Escape)$/ : keys).test(key);
}

type Options = Pick<PageProps, 'onRunSync'> & {
  stage: PaymentStage['kind'];
  /** The payment is on its way, and a question may have come before it. */
  isOpening: boolean;
  isEmpty: boolean;
  pay: () => void;
  /** Leaves the receipt open after all. */
  callOff: () => void;
  /** True while the next customer's goods wait for this payment: his own can't be opened, and `payNext` says so. */
  isNextWaiting: () => boolean;
  payNext: () => void;
  giveDiscount: () => void;
  /** Absent while goods are sold, or on their way back. */
  endReturn?: () => void;
  /** What was scanned may still be on its way into the receipt. */
  editor: Pick<EditorHost, 'isTakingScans' | 'scansTaken'>;
  /** Takes the selected row out of the receipt. */
  removeSelected: () => void;
  findBuyer: () => void;
  showBonus: () => void;
};

/** The page's keys: from zone to zone by the arrows, to the payment by Ctrl+Enter. */
export function useSaleKeys(options: Options) {
  const { stage, isOpening, isEmpty, pay, onRunSync } = options;
  const isClosed = stage === 'closed';
  // While the last customer takes his change, the next one's first product may be typed already.
  const isPaying = !isClosed && stage !== 'thanks';
  // biome-ignore lint/correctness/useExhaustiveDependencies: as the page is shown, when the search takes the focus
  useLayoutEffect(() => {
    // An open payment takes it next, also from a question that has come over both and would give it back to the search.
    if (!isClosed) searchBarElement.current?.blur();
  }, []);
  useEffect(() => {
    // A row that the cashier is shown has it already.
    const isInReceipt = productGridElement.current?.contains(document.activeElement);
    if (isClosed && !isOpening && !isInReceipt && !checkModalElement()) focusSearch();
  }, [isClosed, isOpening]);
  useLostFocus(() => {
    if (isClosed) leaveReceipt();
  });

  useDocumentKeyDown((event) => {
    const { isTakingScans, scansTaken } = options.editor;
    if (!isPaying && isTakingScans() && isAboutReceipt(event) && !isForWindow(event)) pressAfter(scansTaken(), event);
  }, true);

  useDocumentKeyDown((event) => {
    if (event.repeat || isForWindow(event)) return;
    const isInField = event.target instanceof Element && event.target.matches(':read-write');
    // The scanner's reader holds the key back and writes it where the focus is by then.
    if (!isPaying && !isInField && isTyping(event)) return focusSearch();
    // The search keeps every Enter from its text.
    const action = event.defaultPrevented && !event.ctrlKey ? undefined : actionOf(event);
    if (!action) return;
    event.preventDefault();
    action();
  });

  function actionOf({ key, ctrlKey, target }: KeyboardEvent): (() => void) | undefined {
    if (ctrlKey && key === 'F5') return () => onRunSync(true);
    // The payment still shows who buys.
    if (!isPaying || stage === 'choosing') {
      if (key === 'F3') return options.findBuyer;
      if (key === 'F7') return options.showBonus;
    }
    // While this customer pays, the next one's goods may be looked for.
    if (key === 'F2') return () => searchAnew(searchBarElement.current);
    const isPayKey = ctrlKey && key === 'Enter';
    if (isPaying) return isPayKey && options.isNextWaiting() ? options.payNext : undefined;
    if (isPayKey) return pay;
    if (isOpening && key === 'Escape') return options.callOff;
    if (isOpening && key === 'F9') return serviceWait.state.leave;
    if (key === 'F4') return options.giveDiscount;
    if (key === 'F6') return () => receiptMenuButton.current?.click();
    // The receipt lies to the right of the goods.
    const isInSearch = target === searchBarElement.current;
    if (isInSearch) {
      if (key === 'Escape') return options.endReturn;
      const isRightOfText = key === 'ArrowRight' && !searchBarElement.current?.value;
      if (!isRightOfText) return undefined;
      // An empty receipt has nothing but its cashier to choose.
      return isEmpty ? () => cashierButton.current?.focus() : () => receiptBody.setSelectedPosition(lastTouched.index);
    }
    if (target === cashierButton.current && (key === 'ArrowLeft' || key === 'Escape')) return focusSearch;
    const isInReceipt = receiptBody.selectedPosition !== undefined;
    if (isInReceipt && key === 'Delete' && !ctrlKey) return options.removeSelected;
    return isInReceipt && (key === 'ArrowLeft' || key === 'Escape') ? leaveReceipt : undefined;
  }
}
