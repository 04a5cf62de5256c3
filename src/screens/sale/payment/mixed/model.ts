import { combine, createEvent, createStore, sample } from 'effector';
import { cashObstacle } from '#payments/model/cash-obstacle.ts';
import { $order, $requiredSum, payWithEchequeFx } from '#payments/model/payment.ts';
import type { PaymentParts } from '#payments/model/sale-payment.ts';
import { demandTxt } from '../../texts/demand-txt.ts';

/** All sums in whole kopecks. */
export const cashInputChanged = createEvent<number>();
export const noncashInputChanged = createEvent<number>();
export const pay = createEvent();
export const unmount = createEvent();

const ERRORS = {
  excess: demandTxt('demand-payment.excesses-noncash-sum-error'),
  shortfall: demandTxt('mixed-payment.insufficient-sum-error'),
};

/** A gift card that is scanned meanwhile leaves another sum to split. */
const begun = [unmount, $requiredSum];

type Parts = { cash: number; noncash: number };
const NOTHING: Parts = { cash: 0, noncash: 0 };

const $typed = createStore(NOTHING)
  .on(cashInputChanged, (typed, cash) => ({ ...typed, cash }))
  .on(noncashInputChanged, (typed, noncash) => ({ ...typed, noncash }))
  .reset(begun);

/** What the cashier has typed is never lowered: the customer may give a larger banknote. A return pays out no change. */
const $least = combine($typed, $order, $requiredSum, (typed, order, sum) => ({
  ...(order?.isDemand ? typed : NOTHING),
  sum,
}));

/** The part that the cashier types fills the other one. */
const cashTyped = sample({
  clock: cashInputChanged,
  source: $least,
  // A card that was to pay all of it leaves room for the cash.
  fn: ({ sum, noncash }, cash): Parts => ({ cash, noncash: Math.max(sum - cash, noncash < sum ? noncash : 0) }),
});
const noncashTyped = sample({
  clock: noncashInputChanged,
  source: $least,
  fn: ({ sum, cash }, noncash): Parts => ({ noncash, cash: Math.max(sum - noncash, noncash < sum ? cash : 0) }),
});

const $parts = createStore(NOTHING)
  .on([cashTyped, noncashTyped], (_, parts) => parts)
  .reset(begun);
export const $cash = $parts.map(({ cash }) => cash);
export const $noncash = $parts.map(({ noncash }) => noncash);
/** Negative while something is missing. */
export const $change = combine($parts, $requiredSum, ({ cash, noncash }, sum) => cash + noncash - sum);
export const $remaining = $change.map((change) => Math.max(0, -change));

export const $error = createStore<string | null>(null);
const checked = sample({
  clock: pay,
  source: { parts: $parts, sum: $requiredSum, shown: $error },
  fn: ({ parts: { cash, noncash }, sum, shown }) => {
    if (noncash > sum) return { cash, noncash, error: ERRORS.excess };
    const error = cash + noncash < sum ? ERRORS.shortfall : cashObstacle(cash, sum - noncash, shown);
    return { cash, noncash, error };
  },
});

$error.on(checked, (_, { error }) => error).reset(begun);

sample({
  clock: checked,
  filter: ({ error }) => error === null,
  fn: ({ cash, noncash }): PaymentParts => ({ cash, noncash, way: 'card', debtSum: 0 }),
  target: payWithEchequeFx,
});
