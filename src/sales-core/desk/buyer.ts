import { NetworkException } from '#receipt/exceptions.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { hasBonus } from '#receipt/points.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import type { Receipt, TransactionType } from '#receipt/receipts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import type { Discount } from '#shared/domain/discount.ts';
import { explain, Refusal, takeBack, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { ReceiptStore } from './receipt-store.ts';

const isReduced = ({ discount }: { discount: Discount }) => !discount.value.eq(0);

/** The discounted rows of the receipt that the service has taken over: their own discounts don't come back. */
let reducedRows: readonly OfflinePosition[] = [];

/** Tells whose the discounts are, when that changes. */
function tellOfDiscounts(before: Receipt, now: Receipt) {
  const gone = { content: salePageTxt('buyer.discount-gone') };
  if (now.kind === 'OfflineReceipt') {
    const isLost = (row: OfflinePosition) =>
      now.positions.some(({ id, discount }) => id === row.id && !discount.value.eq(row.discount.value));
    if (!reducedRows.some(isLost)) takeBack(gone);
  } else if (before.kind === 'OfflineReceipt') {
    reducedRows = before.positions.filter(isReduced);
    if (isReduced(before) || reducedRows.length > 0) tellOfReceipt(gone);
  }
}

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
  const before = receipt.getState();
  refuseStranger(before, buyer);
  const answer = await operations.selectCounterparty(buyer);
  if (answer) tellOfReceipt({ content: explain(answer) });
  tellOfDiscounts(before, receipt.getState());
}

/** Names the buyer of the receipt, or nobody; `isWanted` is asked when his turn has come. */
export function selectBuyer(
  receipt: ReceiptStore,
  buyer?: DemandCounterparty,
  isWanted = () => true,
): Promise<unknown> {
  return receipt
    .inTurn(async (operations) => {
      if (isWanted()) await nameBuyer(receipt, operations, buyer);
    })
    .catch(tellCashier);
}

const agreedBonus = (current: Receipt) => {
  if (current.kind === 'OnlineRecalcReceipt') return current.originReceipt.bonusToSpend;
  return current.kind === 'OnlineReceipt' ? current.bonusToSpend : undefined;
};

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
