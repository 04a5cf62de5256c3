import type { Receipt } from '#receipt/receipts.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

/** What tells a receipt from another table's, which may be on the screen. */
function nameOf(receipt: Receipt): string {
  const { description } = receipt;
  return `${description ? `«${description}», ` : ''}${priceInText(toKopecks(receipt.amount()))}`;
}

/** Lets one change after another at the receipt, and none while money that was paid for it waits for its end. */
export function createTurns(notify: () => void, getReceipt: () => Receipt) {
  const next = oneByOne();
  let waiting = 0;
  let isHeld = false;

  function queue<Answer>(work: () => Answer | Promise<Answer>): Promise<Answer> {
    waiting += 1;
    notify();
    return next(work).finally(() => {
      waiting -= 1;
      notify();
    });
  }

  return {
    /** Something is on its way into the receipt. */
    isChanging: () => waiting > 0,
    isHeld: () => isHeld,
    hold(on: boolean) {
      isHeld = on;
      notify();
    },
    /** A payment's own step, which nothing holds up. */
    pay: queue,
    inTurn: <Answer>(change: () => Answer | Promise<Answer>): Promise<Answer> =>
      queue(() => {
        if (isHeld) throw new Error(salePageTxt('receipt.held', { about: nameOf(getReceipt()) }));
        return change();
      }),
  };
}
