/*
 * Gathers the receipt's types, exceptions, calculations and selectors under one import, and adds
 * two sets of actions already bound to the application's store. A caller of these actions makes a
 * plain function call and needs no dispatch of its own.
 */
import { bindActionCreators } from '@reduxjs/toolkit';
import { editReceiptPositionSlice, receiptSlice } from '#screens/sale/receipt-editor/state/receipt-state.ts';
import { appStore } from '#shared/page/store/store.ts';

export { baseQuantity } from '#receipt/base-quantity.ts';
export { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
export {
  FrTaxSystemForOrderMismatchException,
  IncorrectMarkTypeFormat,
  LoyaltyDiscountRecalcException,
  MarkAlreadyInReceiptException,
  NetworkException,
} from '#receipt/exceptions.ts';
export { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
export { sameDiscount } from '#receipt/merge.ts';
export { emptyReceipt } from '#receipt/operations/document.ts';
export { createReceiptOperations } from '#receipt/operations/index.ts';
export { Cash } from '#receipt/paid-sum.ts';
export { OfflinePosition, OnlineRecalcPosition } from '#receipt/positions.ts';
export { withFields } from '#receipt/produce.ts';
export { OfflineReceipt, OnlineRecalcReceipt } from '#receipt/receipts.ts';
export { isNotService } from '#receipt/stock-check.ts';
export { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
export { legacyReceiptTxt } from '#receipt/texts.ts';
export { toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
export {
  discountFromField,
  isDiscountWithinLimit,
  positionAmounts,
} from '#screens/sale/receipt-editor/plugins/pricing/amounts.ts';
export { mirrorPosition } from '#screens/sale/receipt-editor/state/mirror.ts';
export { receiptSelectors } from '#screens/sale/receipt-editor/state/receipt-state.ts';

/**
 * A call such as receiptActions.x(payload) does
 * appStore.dispatch(receiptSlice.actions.x(payload)), so the action is sent at once. Passing the
 * result to dispatch again would send it a second time.
 */
export const receiptActions = bindActionCreators(receiptSlice.actions, appStore.dispatch);
/**
 * Goes to the same store as receiptActions. The two sets stay separate objects because merging
 * them would let an action of one slice hide a namesake from the other.
 */
export const editReceiptPositionActions = bindActionCreators(editReceiptPositionSlice.actions, appStore.dispatch);
