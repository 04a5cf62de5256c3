/*
 * Runs a debt repayment and keeps its progress in the `debtPayment` slice. `repayDebt` calls the
 * manager from the request's `ac`; its outcome comes back as a pending, fulfilled or rejected
 * action, from which the slice builds a whole new state. The thunk's condition reads that same
 * state from `appStore`, so a dispatch made while the status is loading reaches neither the
 * manager nor the reducers. `resetDebtPayment` puts back the initial state.
 */
import { createAsyncThunk, createSlice } from '@reduxjs/toolkit';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { appStore, registerSlice } from '#shared/page/store/store.ts';
import { type DebtPaymentErrorKind, type NormalizedError, normalizeDebtPaymentError } from './normalize-error.ts';
import { debtPaymentTxt } from './texts.ts';

type DebtPaymentState = {
  status: 'idle' | 'loading' | 'success' | 'error';
  /** Of the repayment under way, or of the last one. */
  lastPaidAmount: number;
  /**
   * Both error fields are set by the rejected case alone. The other cases return a state without
   * them, so an old error disappears once a new repayment starts.
   */
  error?: string;
  errorKind?: DebtPaymentErrorKind;
};

/** Sums in kopecks. */
export type DebtPaymentRequest = {
  ac: Pick<ApplicationContext, 'debtRepaymentManager'>;
  amount: number;
  comment: string;
  counterpartyId: string;
  cashAmount: number;
  nonCashAmount: number;
  /** What he gets back of his cash; `cashAmount` is without it. */
  change?: number;
};

const initialState: DebtPaymentState = { status: 'idle', lastPaidAmount: 0 };

/** Does nothing while another repayment runs: the customer pays once. */
export const repayDebt = createAsyncThunk<{ amount: number }, DebtPaymentRequest, { rejectValue: NormalizedError }>(
  'debtPayment/repayDebt',
  async ({ ac, amount, comment, counterpartyId, cashAmount, nonCashAmount, change }, { rejectWithValue }) => {
    try {
      // With no change, or a change of 0, the manager gets five arguments and no sixth one, not
      // even undefined.
      const given = change ? [change] : [];
      await ac.debtRepaymentManager.repayDebt(amount, comment, counterpartyId, cashAmount, nonCashAmount, ...given);
      return { amount };
    } catch (failure) {
      logger.error('Долг не погашен', failure);
      const { kind, message } = normalizeDebtPaymentError(failure);
      // An empty message skips the rewording and stays empty, which lets the rejected case put the
      // default text in its place.
      return rejectWithValue({ kind, message: message && wordsForCashier(message) });
    }
  },
  { condition: () => !debtPaymentSelectors.isDebtPaymentLoading(appStore.getState()) },
);

export const debtPaymentSlice = registerSlice(
  createSlice({
    name: 'debtPayment',
    initialState,
    reducers: { resetDebtPayment: () => initialState },
    // `lastPaidAmount` is written on pending, so a failed repayment of 20 still shows 20. A
    // rejection without a payload, as after an abort, gets the default text and the kind
    // 'unknown'.
    extraReducers: (builder) =>
      builder
        .addCase(repayDebt.pending, (_, { meta }) => ({ status: 'loading', lastPaidAmount: meta.arg.amount }))
        .addCase(repayDebt.fulfilled, (_, { payload }) => ({ status: 'success', lastPaidAmount: payload.amount }))
        .addCase(repayDebt.rejected, ({ lastPaidAmount }, { payload }) => ({
          status: 'error',
          lastPaidAmount,
          error: payload?.message || debtPaymentTxt('default-error-message'),
          errorKind: payload?.kind ?? 'unknown',
        })),
    selectors: {
      debtPaymentStatus: (state) => state.status,
      debtPaymentLastPaidAmount: (state) => state.lastPaidAmount,
      debtPaymentError: (state) => state.error,
      debtPaymentErrorKind: (state) => state.errorKind,
      isDebtPaymentLoading: (state) => state.status === 'loading',
      isDebtPaymentSuccess: (state) => state.status === 'success',
    },
  }),
);

/**
 * The condition of `repayDebt` reads this constant when a repayment is dispatched, not while the
 * module loads, so it may stand below the thunk. The thunk itself must come before the slice,
 * which uses its action types.
 */
export const debtPaymentSelectors = debtPaymentSlice.selectors;
export const { resetDebtPayment } = debtPaymentSlice.actions;
