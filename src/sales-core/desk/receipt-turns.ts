import { oneByOne } from '#shared/utils/turns.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

/** Lets one change after another at the receipt, and none while money that was paid for it waits for its end. */
export function createTurns(notify: () => void) {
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
        if (isHeld) throw new Error(salePageTxt('receipt.held'));
        return change();
      }),
  };
}
