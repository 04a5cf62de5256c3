import { DiscountExceedsGoods, DiscountExceedsSubAmount } from '#receipt/exceptions.ts';
import type { ReceiptHost } from '#receipt/host.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt, Receipt } from '#receipt/receipts.ts';
import { type AgreedDiscounts, readAgreed, writeAgreed } from '#receipt/stored-receipt.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { explain, takeBack, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { nameBuyer } from './buyer.ts';
import type { ReceiptStore } from './receipt-store.ts';

const NOTHING: AgreedDiscounts = { ofReceipt: ZeroDiscount, ofRows: [], isHandedOver: false };

const REFUSED = [new DiscountExceedsSubAmount(), new DiscountExceedsGoods()];

const isReduced = ({ discount }: { discount: Discount }) => !discount.value.eq(0);

/** What the cashier has agreed on with the customer. For a buyer with points the service takes the discounts over. */
export function createAgreedDiscounts(
  receipt: ReceiptStore,
  { computeItems }: Pick<ReceiptHost['ac']['discountManager'], 'computeItems'>,
) {
  const gone = { type: 'info', content: salePageTxt('buyer.discount-gone') } as const;
  /** As the cashier gave them; the receipt may bear less. Of the rows, those that the service has taken over. */
  let agreed = NOTHING;
  receipt.subscribe(() => {
    if (receipt.getState().positions.length === 0) agreed = NOTHING;
  });

  async function giveWanted(operations: ReceiptOperations) {
    const answer = await operations.selectDiscount(agreed.ofReceipt);
    // Why the one before was taken off is old by now.
    for (const refusal of REFUSED) takeBack({ content: explain(refusal) });
    if (answer) tellOfReceipt({ content: explain(answer) });
    // Without it the service may reckon again.
    const { counterparty } = receipt.getState();
    if (counterparty?.kind === 'online') await operations.learnOfBuyer(counterparty);
  }

  /** The service takes the discounts over: what comes with the goods or the buyer comes again by itself. */
  function handOver(before: OfflineReceipt) {
    const items = before.positions.map(({ item }) => item);
    const automatic = computeItems(items, before.counterparty?.counterparty);
    const reduced = before.positions.filter(isReduced);
    const typed = reduced.filter(({ item, discount: { type, value } }) => {
      return type !== 'PERCENT' || !automatic.get(item.id)?.eq(value);
    });
    const others = agreed.ofRows.filter(({ id }) => !typed.some((row) => row.id === id));
    const now = typed.map(({ id, quantity, price, discount }) => ({ id, quantity, price, discount }));
    agreed = { ...agreed, ofRows: [...others, ...now] };
    if (isReduced(before) || typed.length > 0) tellOfReceipt(gone);
  }

  /** What was agreed holds again, where the row is still the same and the buyer has no discount of his own. */
  async function takeBackOver(operations: ReceiptOperations) {
    let isWhole = true;
    let isBack = !agreed.ofReceipt.value.eq(0);
    for (const { id, quantity, price, discount } of agreed.ofRows) {
      const { positions } = receipt.getState();
      const place = positions.findIndex((row) => row.id === id);
      const row = positions[place];
      if (row?.kind !== 'OfflinePosition') continue;
      if (!isReduced(row) && row.quantity.eq(quantity) && row.price.eq(price)) {
        await operations.updatePosition(place, withFields(row, { discount }));
        isBack = true;
      } else isWhole &&= row.discountPercent(row.discount).gte(row.discountPercent(discount));
    }
    agreed = { ...agreed, ofRows: [] };
    if (!agreed.ofReceipt.value.eq(0)) await giveWanted(operations);
    if (!isWhole) return;
    takeBack(gone);
    // The next buyer may be another one.
    if (isBack) tellOfReceipt({ type: 'info', duration: 5000, content: salePageTxt('buyer.discount-back') });
  }

  /** Within a turn of the receipt: names its buyer, or nobody. */
  async function nameInTurn(operations: ReceiptOperations, buyer?: DemandCounterparty) {
    const before = receipt.getState();
    const wasHandedOver = agreed.isHandedOver || before.kind !== 'OfflineReceipt';
    // One that was put aside brings its discount along.
    if (before.kind === 'OfflineReceipt' && agreed.ofReceipt.value.eq(0)) {
      agreed = { ...agreed, ofReceipt: before.discount };
    }
    await nameBuyer(receipt, operations, buyer);
    const isHandedOver = receipt.getState().kind !== 'OfflineReceipt';
    if (before.kind === 'OfflineReceipt' && isHandedOver) handOver(before);
    if (wasHandedOver && !isHandedOver) await takeBackOver(operations);
    agreed = { ...agreed, isHandedOver };
  }

  return {
    nameInTurn,

    /** `isWanted` is asked when his turn has come. */
    nameBuyer: (buyer?: DemandCounterparty, isWanted = () => true): Promise<unknown> =>
      receipt
        .inTurn(async (operations) => {
          if (isWanted()) await nameInTurn(operations, buyer);
        })
        .catch(tellCashier),

    /** For a receipt that is put aside: nothing where it knows all itself. */
    write: (): string | undefined => (agreed.isHandedOver ? writeAgreed(agreed) : undefined),
    /** The receipt is back. */
    read(text?: string) {
      agreed = text === undefined ? NOTHING : readAgreed(text);
    },

    /** A percent, or a sum in kopecks. */
    select(value: number, kind: 'PERCENT' | 'AMOUNT') {
      const amount = kind === 'PERCENT' ? new Decimal(value) : fromKopecks(kopecks(value));
      const type = kind === 'PERCENT' ? 'PERCENT' : 'ABSOLUTE';
      agreed = { ...agreed, ofReceipt: value === 0 ? ZeroDiscount : { type, value: amount } };
      receipt.inTurn(giveWanted).catch(tellCashier);
    },

    /** The rows that are left can't bear the whole discount. */
    isCorrected: (current: Receipt) =>
      current.kind === 'OfflineReceipt' &&
      current.discount.type === agreed.ofReceipt.type &&
      current.discount.value.lt(agreed.ofReceipt.value),
  };
}
