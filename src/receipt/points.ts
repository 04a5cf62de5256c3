import {
  type OfflineReceipt,
  type OnlineRecalcReceipt,
  type OnlineReceipt,
  orderOf,
  type Receipt,
} from './receipts.ts';

const isPurchase = ({ isDemand, positions }: Receipt) => isDemand && positions.length > 0;

/** The buyer collects points, and neither gets nor spends any: the service reckons no order, and nothing while away. */
export const isWithoutPoints = (receipt: Receipt): receipt is OfflineReceipt =>
  receipt.kind === 'OfflineReceipt' && isPurchase(receipt) && Boolean(receipt.counterparty?.counterparty?.bonus);

/** The buyer has points, and buys something that they could pay for. An order costs what was agreed. */
export const isBonusBuyer = (receipt: Receipt) =>
  receipt.counterparty?.kind === 'online' &&
  receipt.counterparty.hasBonus &&
  isPurchase(receipt) &&
  orderOf(receipt) === undefined;

/** Whether the service counts points for the receipt as it is. */
export const hasBonus = (receipt: Receipt): receipt is OnlineReceipt | OnlineRecalcReceipt =>
  ['OnlineReceipt', 'OnlineRecalcReceipt'].includes(receipt.kind) && isBonusBuyer(receipt);

/** The points that the buyer has agreed to spend. */
export function agreedBonus(current: Receipt): number | undefined {
  if (current.kind === 'OnlineRecalcReceipt') return current.originReceipt.bonusToSpend;
  return current.kind === 'OnlineReceipt' ? current.bonusToSpend : undefined;
}
