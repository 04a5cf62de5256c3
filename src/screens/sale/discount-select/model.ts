/*
 * Keeps one receipt discount in two forms, a percent and a sum in kopecks, and hands the chosen
 * form to `selectDiscountFx`. Opening, typing and a change of limits all pass through
 * `setDiscount`, which recomputes the other form from `$limits`. The stores for display and
 * validation are derived from those two. They live as long as the module, so `unmount` has to run
 * when the dialog goes, or the next one would start with old values.
 */
import { combine, createEffect, createEvent, createStore, sample } from 'effector';
import type { ChangeEvent } from 'react';

export type DiscountKind = 'PERCENT' | 'AMOUNT';
/** `value` is a percent or a sum in kopecks. */
export type ReceiptDiscount = { type: DiscountKind; value: number };
type Limits = { subAmount: number; maxDiscount: number };

export const initialize = createEvent<Limits & { discount: ReceiptDiscount }>();
/** The receipt has changed under the open dialog. */
export const limitsChanged = createEvent<Limits>();
export const discountRadioClicked = createEvent<ChangeEvent<HTMLInputElement>>();
export const flipDiscountType = createEvent();
export const discountPercentChanged = createEvent<number>();
export const discountAmountChanged = createEvent<number>();
export const selectDiscount = createEvent();
export const unmount = createEvent();
export const selectDiscountFx = createEffect<ReceiptDiscount, void>();

const $limits = createStore<Limits>({ subAmount: 0, maxDiscount: 100 })
  .on([initialize, limitsChanged], (_, { subAmount, maxDiscount }) => ({ subAmount, maxDiscount }))
  .reset(unmount);

const changeType = createEvent<DiscountKind>();
export const $discountType = createStore<DiscountKind>('PERCENT')
  .on(initialize, (_, { discount }) => discount.type)
  .on(changeType, (_, type) => type)
  .reset(unmount);
sample({ clock: discountRadioClicked, fn: ({ target }) => target.value as DiscountKind, target: changeType });
sample({
  clock: flipDiscountType,
  source: $discountType,
  // Only the kind flips; both numbers in `$discount` stay, so the same discount is then shown and
  // sent in its other form.
  fn: (type) => (type === 'PERCENT' ? 'AMOUNT' : 'PERCENT'),
  target: changeType,
});

/**
 * Rounds to whole kopecks: 12.5% of 999 is 124.875, so 125.
 */
const toAmount = (percent: number, { subAmount }: Limits) => Math.round((subAmount * percent) / 100);
/**
 * An empty receipt would divide by zero. Six decimals are enough to come back to the same sum: 100
 * of 30000 is 0.333333%, which `toAmount` turns into 100 again.
 */
const toPercent = (amount: number, { subAmount }: Limits) =>
  subAmount === 0 ? 0 : Number(((amount * 100) / subAmount).toFixed(6));

/** Both ways of telling one discount: the cashier changes one, the other follows. */
const $discount = createStore({ percent: 0, amount: 0 }).reset(unmount);
const setDiscount = createEvent<ReceiptDiscount>();
sample({
  clock: setDiscount,
  source: $limits,
  // The given value is stored untouched and only its counterpart is rounded.
  fn: (limits, { type, value }) =>
    type === 'PERCENT'
      ? { percent: value, amount: toAmount(value, limits) }
      : { percent: toPercent(value, limits), amount: value },
  target: $discount,
});
sample({ clock: initialize, fn: ({ discount }) => discount, target: setDiscount });
sample({ clock: discountPercentChanged, fn: (value) => ({ type: 'PERCENT' as const, value }), target: setDiscount });
sample({ clock: discountAmountChanged, fn: (value) => ({ type: 'AMOUNT' as const, value }), target: setDiscount });

// What the cashier has typed stays; the other way of telling it follows.
sample({
  clock: limitsChanged,
  source: { type: $discountType, discount: $discount },
  // When 20000 grows to 25000, a typed 10% stays and its sum goes from 2000 to 2500; a typed 2000
  // stays and its percent falls from 10 to 8.
  fn: ({ type, discount }) => ({ type, value: type === 'PERCENT' ? discount.percent : discount.amount }),
  target: setDiscount,
});

export const $discountPercent = $discount.map(({ percent }) => percent);
export const $discountAmount = $discount.map(({ amount }) => amount);
/**
 * Both are checked because one may be zero alone: 1% of 40 kopecks rounds to 0.
 */
export const $discountNotEmpty = $discount.map(({ percent, amount }) => percent > 0 || amount > 0);
export const $receiptAmount = combine($limits, $discount, ({ subAmount }, { amount }) => subAmount - amount);
/**
 * A sum is compared with the rounded limit, not by its percent. With 10% of 995 the limit is 100,
 * although 100 is 10.050251% and would fail as a percent.
 */
export const $invalid = combine($discountType, $discount, $limits, (type, { percent, amount }, limits) =>
  type === 'PERCENT' ? percent > limits.maxDiscount : amount > toAmount(limits.maxDiscount, limits),
);
/** What is there when the dialog opens was allowed once. */
export const $validationErrorVisible = createStore(false)
  .on([discountPercentChanged, discountAmountChanged, selectDiscount], () => true)
  .reset(unmount);

sample({
  clock: selectDiscount,
  source: { type: $discountType, discount: $discount, isInvalid: $invalid, isSaving: selectDiscountFx.pending },
  // A second press while the effect is still pending is dropped, so one choice is saved once.
  filter: ({ isInvalid, isSaving }) => !isInvalid && !isSaving,
  fn: ({ type, discount }) => ({ type, value: type === 'PERCENT' ? discount.percent : discount.amount }),
  target: selectDiscountFx,
});
