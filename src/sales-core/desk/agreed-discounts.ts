import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import type { Receipt } from '#receipt/receipts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { explain, takeBack, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { nameBuyer } from './buyer.ts';
import type { ReceiptStore } from './receipt-store.ts';

const isReduced = ({ discount }: { discount: Discount }) => !discount.value.eq(0);

/** What the cashier has agreed on with the customer. For a buyer with points the service takes the discounts over. */
export function createAgreedDiscounts(receipt: ReceiptStore) {
  /** As the cashier gave it; the receipt may bear less. */
  let wanted: Discount = ZeroDiscount;
  /** The discounted rows that the service has taken over: their own discounts don't come back. */
  let reducedRows: readonly OfflinePosition[] = [];
  receipt.subscribe(() => {
    if (receipt.getState().positions.length > 0) return;
    wanted = ZeroDiscount;
    reducedRows = [];
  });

  async function giveWanted(operations: ReceiptOperations) {
    const answer = await operations.selectDiscount(wanted);
    if (answer) tellOfReceipt({ content: explain(answer) });
    // Without it the service may reckon again.
    const { counterparty } = receipt.getState();
    if (counterparty?.kind === 'online') await operations.learnOfBuyer(counterparty);
  }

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

  return {
    /** Names the buyer of the receipt, or nobody; `isWanted` is asked when his turn has come. */
    nameBuyer: (buyer?: DemandCounterparty, isWanted = () => true): Promise<unknown> =>
      receipt
        .inTurn(async (operations) => {
          if (!isWanted()) return;
          const before = receipt.getState();
          const wasOfService = before.kind !== 'OfflineReceipt';
          // One that was put aside brings its discount along.
          if (!wasOfService && wanted.value.eq(0)) wanted = before.discount;
          await nameBuyer(receipt, operations, buyer);
          const now = receipt.getState();
          tellOfDiscounts(before, now);
          // What was agreed holds again.
          if (wasOfService && now.kind === 'OfflineReceipt' && !wanted.value.eq(0)) await giveWanted(operations);
        })
        .catch(tellCashier),

    /** A percent, or a sum in kopecks. */
    select(value: number, kind: 'PERCENT' | 'AMOUNT') {
      const amount = kind === 'PERCENT' ? new Decimal(value) : fromKopecks(kopecks(value));
      wanted = value === 0 ? ZeroDiscount : { type: kind === 'PERCENT' ? 'PERCENT' : 'ABSOLUTE', value: amount };
      receipt.inTurn(giveWanted).catch(tellCashier);
    },

    /** The rows that are left can't bear the whole discount. */
    isCorrected: (current: Receipt) =>
      current.kind === 'OfflineReceipt' &&
      current.discount.type === 'ABSOLUTE' &&
      wanted.type === 'ABSOLUTE' &&
      current.discount.value.lt(wanted.value),
  };
}
