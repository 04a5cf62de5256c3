import type { Decimal } from '#shared/domain/decimal.ts';
import { onlineRecalcReceiptToFinalReceipts } from '../final-receipts.ts';
import type { DemandManager, ReceiptHost } from '../host.ts';
import type { PaidSum } from '../paid-sum.ts';
import { withFields } from '../produce.ts';
import type { ElectronicCheck, FinalReceipt } from '../receipts.ts';
import { matchReceipt } from './store.ts';

type FinalHost = Pick<ReceiptHost, 'getState'> & {
  readonly ac: { readonly demandManager: Pick<DemandManager, 'recalcOfflineReceipt'> };
};

/**
 * Turns the current receipt, paid, into one receipt for each tax system. An online receipt is recalculated or turned
 * offline before: afterwards its sum would differ from the money taken.
 */
export function createFinalReceipts(
  host: FinalHost,
  paidSum: PaidSum,
  requiredSum: Decimal,
  print: boolean,
  electronicCheck?: ElectronicCheck,
): FinalReceipt[] {
  return matchReceipt(host.getState())({
    offline: (receipt) =>
      host.ac.demandManager
        .recalcOfflineReceipt(receipt, paidSum, requiredSum, electronicCheck)
        .map((final) => withFields(final, { print })),
    recalc: (receipt) => onlineRecalcReceiptToFinalReceipts(receipt, paidSum, requiredSum, print, electronicCheck),
  });
}
