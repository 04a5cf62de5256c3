import { NetworkException } from '#receipt/exceptions.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { agreedBonus, hasBonus } from '#receipt/points.ts';
import type { Receipt, TransactionType } from '#receipt/receipts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { explain, Refusal, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { ReceiptStore } from './receipt-store.ts';

/** What an order's buyer has paid in advance stays his: nobody takes his place on the receipt. */
function refuseStranger(receipt: Receipt, buyer?: DemandCounterparty) {
  const { counterparty: owner } = receipt;
  const isPrepaid = receipt.kind === 'OfflineReceipt' && receipt.prepaidSum.total.gt(0);
  if (!isPrepaid || !owner || owner.id === buyer?.id) return;
  throw new Refusal(salePageTxt('buyer.has-prepaid', { name: owner.name }));
}

/** Within a turn of the receipt: names its buyer, or nobody. */
export async function nameBuyer(
  receipt: Pick<ReceiptStore, 'getState'>,
  operations: ReceiptOperations,
  buyer?: DemandCounterparty,
): Promise<void> {
  await operations.backToEditing();
  refuseStranger(receipt.getState(), buyer);
  const answer = await operations.selectCounterparty(buyer);
  if (answer) tellOfReceipt({ content: explain(answer) });
}

/** What the buyer's points do to the receipt while he makes up his mind. */
export function createBonusTrial(receipt: ReceiptStore) {
  const { counterparty: buyer } = receipt.getState();
  const before = agreedBonus(receipt.getState());
  const isHis = () => hasBonus(receipt.getState()) && receipt.getState().counterparty?.id === buyer?.id;
  let last = 0;
  return {
    /** Fails with what the cashier reads. */
    async recalc(transaction: TransactionType, preferredBonusToSpend?: number): Promise<void> {
      last += 1;
      const own = last;
      await receipt
        .inTurn(async (operations) => {
          // Only the newest wish counts, and a receipt that the service doesn't reckon has no points.
          if (own !== last || !isHis()) return;
          await operations.recalc(transaction, preferredBonusToSpend);
          if (receipt.getState().kind === 'OnlineReceipt') throw new NetworkException();
        })
        .catch((failure: unknown) => Promise.reject(explain(failure)));
    },
    /** As if nothing had been tried. */
    undo(): Promise<void> {
      last += 1;
      return receipt.inTurn(async (operations) => {
        if (!isHis()) return;
        await operations.agreeOnBonus(before);
        await operations.recalc();
      });
    },
  };
}
