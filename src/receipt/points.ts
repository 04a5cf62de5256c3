import { type OnlineRecalcReceipt, type OnlineReceipt, orderOf, type Receipt } from './receipts.ts';

const hasPoints = ({ counterparty, isDemand, positions }: Receipt) =>
  counterparty?.kind === 'online' && counterparty.hasBonus && isDemand && positions.length > 0;

/** The buyer has points, and they can't pay for an order: it costs what was agreed. */
export const isOrderWithoutPoints = (receipt: Receipt) => hasPoints(receipt) && orderOf(receipt) !== undefined;

/** The buyer has points, and buys something that they could pay for. */
export const isBonusBuyer = (receipt: Receipt) => hasPoints(receipt) && orderOf(receipt) === undefined;

/** Whether the service counts points for the receipt as it is. */
export const hasBonus = (receipt: Receipt): receipt is OnlineReceipt | OnlineRecalcReceipt =>
  ['OnlineReceipt', 'OnlineRecalcReceipt'].includes(receipt.kind) && isBonusBuyer(receipt);
