/*
 * Holds the latest diagnostic result in the store, next to the state of the current run and a
 * polling status that other code sets through its own actions. A dispatched start calls
 * runDiagnosticChecks; both a good and a failed run end as completed with a result. From that
 * result the selectors derive the rows to show and an error text. Logout puts the initial state
 * back.
 */
import { createSelector } from '@reduxjs/toolkit';
import { piotDiagnosticErrorToTextMapper } from '#maintenance/env-check/error-text.ts';
import { logout } from '#shared/page/store/logout.ts';
import { appStore, createSliceWithThunk, registerSlice } from '#shared/page/store/store.ts';
import type { PiotDiagnosticResult } from '../result.ts';
import { piotDiagnosticResultToView } from '../view.ts';
import { type PiotDiagnosticSources, runDiagnosticChecks } from './run.ts';

export interface PiotDiagnosticState {
  status: 'initial' | 'running' | 'completed';
  /** Stays while the next run goes on. */
  result?: PiotDiagnosticResult;
  /** Whether the service that checks the codes answers; absent where nobody asks. */
  piotInfoPollingStatus?: 'ok' | 'error';
}

export const PIOT_DIAGNOSTIC_INITIAL_STATE: PiotDiagnosticState = { status: 'initial' };

/**
 * Stands in for the environment check when a whole run rejects, so that checkError and resultView
 * still find a result to work on.
 */
const ENV_CHECK_SERVICE_ERROR = { status: 'error', error: { httpStatus: 0, message: '' } } as const;

/**
 * Input of both memoized selectors: a change of the run or polling status alone does not build the
 * rows anew.
 */
const selectResult = (state: PiotDiagnosticState) => state.result;

export const piotDiagnosticSlice = registerSlice(
  createSliceWithThunk({
    name: 'piotDiagnostic',
    initialState: PIOT_DIAGNOSTIC_INITIAL_STATE,
    reducers: (create) => ({
      start: create.asyncThunk((sources: PiotDiagnosticSources) => runDiagnosticChecks(sources), {
        options: {
          // Read before pending is dispatched; on false the thunk ends without reaching any
          // reducer below. A slice missing from the state counts as not running.
          condition: (_, { getState }) =>
            (getState() as { piotDiagnostic?: PiotDiagnosticState }).piotDiagnostic?.status !== 'running',
        },
        pending: (state) => ({ ...state, status: 'running' as const }),
        fulfilled: (state, { payload }) => ({ ...state, status: 'completed' as const, result: payload }),
        // Completed here too, since a status left at running would make the condition refuse every
        // later start.
        rejected: (state) => ({
          ...state,
          status: 'completed' as const,
          result: { completedAt: new Date().toISOString(), env: ENV_CHECK_SERVICE_ERROR },
        }),
      }),
      setPiotOkStatus: create.reducer((state) => ({ ...state, piotInfoPollingStatus: 'ok' as const })),
      setPiotErrorStatus: create.reducer((state) => ({ ...state, piotInfoPollingStatus: 'error' as const })),
      resetPiotStatus: create.reducer((state) => ({ ...state, piotInfoPollingStatus: undefined })),
    }),
    extraReducers: (builder) => builder.addCase(logout, () => PIOT_DIAGNOSTIC_INITIAL_STATE),
    selectors: {
      diagnostic: (state) => state,
      piotInfoPollingStatus: (state) => state.piotInfoPollingStatus,
      resultView: createSelector([selectResult], (result) => {
        // Data that comes with a failed register check is not used; the view then says that no
        // register is connected.
        const fr = result?.fr?.status === 'ok' ? result.fr.data : undefined;
        return result && piotDiagnosticResultToView(result, fr, result.app);
      }),
      checkError: createSelector([selectResult], (result) => result && piotDiagnosticErrorToTextMapper(result)),
    },
  }),
);

/** Begins a run that nobody waits for; does nothing while one is under way. */
export function startPiotDiagnostic(sources: PiotDiagnosticSources): void {
  // The promise of an async thunk does not reject; a failure arrives in the rejected reducer.
  void appStore.dispatch(piotDiagnosticSlice.actions.start(sources));
}
