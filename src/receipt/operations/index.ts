/*
 * Gives the receipt operations of the sibling modules one shared host, so that callers pass only
 * the remaining arguments. No receipt is held here: an operation reads the current one through the
 * host when it runs, so the same object serves one receipt after another.
 */
import type { ReceiptHost } from '../host.ts';
import {
  agreeOnBonus,
  backToEditing,
  learnOfBuyer,
  prepareForPayment,
  recalc,
  selectCounterparty,
} from './counterparty.ts';
import {
  changeMode,
  forgetFoundSale,
  fullReset,
  reset,
  selectCashier,
  selectDiscount,
  setDescription,
} from './document.ts';
import { createFinalReceipts } from './final.ts';
import { updateMarkStatus } from './marks.ts';
import { loadDeferredReceipt, loadOrder } from './orders.ts';
import { taxSystemNotSupported } from './register.ts';
import { deletePosition, updatePosition } from './rows.ts';
import { addPosition, addPositionWithMark, validatePositionWithMark } from './scanned-marks.ts';

/** All that the sale screen does to the current receipt, bound to whoever holds it. */
export function createReceiptOperations(host: ReceiptHost) {
  // Args and Answer are inferred from the operation, so optional parameters and promises survive:
  // bind(recalc) takes (transactionType?, preferredBonusToSpend?) and returns Promise<void>.
  // Errors reach the caller untouched.
  const bind =
    <Args extends unknown[], Answer>(operation: (host: ReceiptHost, ...args: Args) => Answer) =>
    (...args: Args): Answer =>
      operation(host, ...args);

  // Calls are not queued, so order is up to the caller: createFinalReceipts handles only offline
  // and recalculated receipts, hence prepareForPayment has to finish first.
  return {
    taxSystemNotSupported: bind(taxSystemNotSupported),
    validatePositionWithMark: bind(validatePositionWithMark),
    addPositionWithMark: bind(addPositionWithMark),
    addPosition: bind(addPosition),
    updatePosition: bind(updatePosition),
    updateMarkStatus: bind(updateMarkStatus),
    deletePosition: bind(deletePosition),
    changeMode: bind(changeMode),
    selectDiscount: bind(selectDiscount),
    setDescription: bind(setDescription),
    forgetFoundSale: bind(forgetFoundSale),
    selectCashier: bind(selectCashier),
    reset: bind(reset),
    fullReset: bind(fullReset),
    loadOrder: bind(loadOrder),
    loadDeferredReceipt: bind(loadDeferredReceipt),
    selectCounterparty: bind(selectCounterparty),
    learnOfBuyer: bind(learnOfBuyer),
    recalc: bind(recalc),
    agreeOnBonus: bind(agreeOnBonus),
    prepareForPayment: bind(prepareForPayment),
    backToEditing: bind(backToEditing),
    createFinalReceipts: bind(createFinalReceipts),
  };
}

/**
 * Derived from the returned object, so an operation added there appears here too.
 */
export type ReceiptOperations = ReturnType<typeof createReceiptOperations>;
