/*
 * Holds the amount of the advance, the step whose screen is shown and the last error. Step actions
 * move between the screens, while the end of `sendAdvance` leads to success or error by itself.
 * The payment client is taken from the application context at the time of sending, so the context
 * must be set by then.
 */
import { createAsyncThunk, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { AdvancePayment } from '#api/clients/advance-payment.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { appStore, registerSlice } from '#shared/page/store/store.ts';

/** The screen that is shown. */
export const AdvanceStep = {
  setAdvance: 'setAdvance',
  selectCounterparty: 'selectCounterparty',
  createCounterparty: 'createCounterparty',
  pay: 'pay',
  success: 'success',
  error: 'error',
} as const;
/**
 * Keys and values are the same words, so the type of the keys fits the values too.
 */
export type AdvanceStep = keyof typeof AdvanceStep;

export type AdvanceState = {
  /** In currency units. */
  advanceAmount: number;
  step: AdvanceStep;
  /**
   * Set by a failed payment and kept when the step changes; `resetAdvance` drops it.
   */
  error?: string;
};

/** Takes the money: written down, receipt, document. */
export const sendAdvance = createAsyncThunk('advance', async (advance: AdvancePayment): Promise<void> => {
  // A failure is not caught here: the thunk turns it into the `rejected` action, which the slice
  // answers with the error step.
  await applicationContextService.getApplicationContext()!.advancePaymentClient.advancePayment(advance);
});

/**
 * Changes the step alone; the amount and the error stay. `prepare` drops its arguments, as a click
 * event would otherwise become the payload, and it cannot be serialized.
 */
const goTo = (step: AdvanceStep) => ({
  reducer: (state: AdvanceState) => ({ ...state, step }),
  // Handlers hand on whatever they were called with.
  prepare: () => ({ payload: undefined }),
});

const initialState: AdvanceState = { advanceAmount: 0, step: 'setAdvance' };

export const advanceSlice = registerSlice(
  createSlice({
    name: 'advance',
    initialState,
    reducers: {
      setAdvance: (state, { payload }: PayloadAction<number>) => ({ ...state, advanceAmount: payload }),
      setStepAdvance: goTo('setAdvance'),
      setStepSelectCounterparty: goTo('selectCounterparty'),
      setStepCreateCounterparty: goTo('createCounterparty'),
      setStepPay: goTo('pay'),
      setStepSuccess: goTo('success'),
      setStepError: goTo('error'),
      // Starts from `initialState`, so the first screen returns and the error goes; only the
      // amount comes from the caller.
      resetAdvance: (_, { payload }: PayloadAction<number>) => ({ ...initialState, advanceAmount: payload }),
    },
    // Nothing answers `pending`, so the step stays as it is until the payment ends.
    extraReducers: (builder) =>
      builder
        .addCase(sendAdvance.fulfilled, (state) => ({ ...state, step: 'success' }))
        .addCase(sendAdvance.rejected, (state, { error }) => ({
          ...state,
          step: 'error',
          error: `${error.name}: ${error.message}`,
        })),
    selectors: { advance: (state) => state },
  }),
);

export const advanceActions = advanceSlice.actions;
export const advanceReducer = advanceSlice.reducer;

/** Settles with the action that has ended it; never fails. */
export const sendAdvanceService = (advance: AdvancePayment) => appStore.dispatch(sendAdvance(advance));
