/*
 * Checks the VAT share of an advance and the steps of the advance slice, the latter through the
 * real shared store. Actions go in by dispatch and the state is read back by the slice's selector,
 * so reducers and wiring are tested together.
 */
import { beforeEach, expect, test } from 'vitest';
import { appStore } from '#shared/page/store/store.ts';
import { advanceActions, advanceSlice, countVatSum, sendAdvance } from './index.ts';

// The VAT is taken out of the sum, not added: 1000 × 20 / 120 gives 166.67. Either flag being off
// gives 0.
test.each([
  [true, true, 20, 1000, 166.67],
  [true, true, 20, 120, 20],
  [true, true, 10, 100, 9.09],
  [true, true, 20, 1, 0.17],
  [true, true, 0, 1000, 0],
  [false, true, 20, 1000, 0],
  [true, false, 20, 1000, 0],
])('payer of VAT %s, advances %s: of %d%% in %d it is %d', (payerVat, advanceEnabled, vat, sum, expected) => {
  expect(countVatSum(payerVat, advanceEnabled, vat, sum)).toBe(expected);
});

const state = () => advanceSlice.selectors.advance(appStore.getState());
// The store outlives a test, so what one leaves there must not reach the next.
beforeEach(() => void appStore.dispatch(advanceActions.resetAdvance(5)));

test('a step changes nothing but the step; the error stays until the next advance', () => {
  // The casts let a 7 through that the types refuse; the amount must stay 5.
  (appStore.dispatch as (action: unknown) => void)((advanceActions.setStepPay as (sum: number) => unknown)(7));
  expect(state()).toEqual({ advanceAmount: 5, step: 'pay' });
  const failure = { name: 'Error', message: 'Нет бумаги' };
  appStore.dispatch({ type: sendAdvance.rejected.type, error: failure });
  appStore.dispatch(advanceActions.setStepPay());
  expect(state()).toEqual({ advanceAmount: 5, step: 'pay', error: 'Error: Нет бумаги' });
  appStore.dispatch(advanceActions.resetAdvance(0));
  expect(state()).toEqual({ advanceAmount: 0, step: 'setAdvance' });
});
