/*
 * Keeps the last known condition of the local module and runs the two thunks that a user can
 * start. Both thunks take their client from the settings in the same store: init sends the token
 * and moves the status to initialization, runDiagnostic collects three answers. setStatus and
 * setError record what a status question brought, and setIsInitRunning keeps the count of
 * automatic attempts. Signing out returns everything to the initial state.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import { logger } from '#shared/logger/logger.ts';
import { logout } from '#shared/page/store/logout.ts';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { type AppState, createSliceWithThunk, registerSlice } from '#shared/page/store/store.ts';
import type { LocalModuleStatus } from './client.ts';
import { codeOfFailure, dictionaryErrorsChzLocalModule } from './errors.ts';
import { getClient } from './selectors.ts';
import { offlineCheckMarkTxt } from './texts.ts';

/** What each call of a diagnostic answered, or the error that it failed with. */
export interface DiagnosticResult {
  /**
   * Unknown, because an Error object may stand here instead of an answer; the formatter recognises
   * it by its class.
   */
  status: unknown;
  statistics: unknown;
  config: unknown;
}

export interface LocalModuleState {
  /** "internal_error": the module could not be asked. */
  status?: LocalModuleStatus | 'internal_error';
  /**
   * Survives failures: setError copies the state and leaves this field alone.
   */
  version?: string;
  /** Of the last failure, by the dictionary of errors. */
  errorCode?: number;
  /**
   * Absent until a diagnostic has completed, and kept when a later one is rejected.
   */
  diagnosticResult?: DiagnosticResult;
  isDiagnosticRunning: boolean;
  /** An automatic initialisation, or the pause after it. */
  isInitRunning: boolean;
  /** Automatic initialisations since the module was ready last. */
  initAttempts: number;
}

const initialState: LocalModuleState = { isDiagnosticRunning: false, isInitRunning: false, initAttempts: 0 };

export interface InitFailure {
  errorCode: number;
  message: string;
}

/**
 * Throws on a missing token or client instead of returning quietly, so that init ends as rejected
 * and the status does not move to initialization.
 */
async function initialise(state: AppState) {
  const token = remoteSettingsSlice.selectors.kktToken(state);
  if (!token) throw new Error('KKT token is missing');
  const client = getClient(state);
  if (!client) throw new Error('Local module client is not initialized');
  await client.init(token);
}

/** The result of a call, or its error. */
const outcome = (call: Promise<unknown>) => call.catch((error: unknown) => error);

export const chzLocalModuleSlice = registerSlice(
  createSliceWithThunk({
    name: 'chzLocalModule',
    initialState,
    // setIsInitRunning counts an attempt when it starts: true adds 1 and false adds 0, so ending
    // the pause leaves the number as it is. A ready status sets it back to 0 and clears the error
    // code; other statuses keep both.
    reducers: (create) => ({
      setStatus: create.reducer(
        (state, { payload }: PayloadAction<{ status: LocalModuleStatus; version: string }>) => ({
          ...state,
          ...payload,
          ...(payload.status === 'ready' && { errorCode: undefined, initAttempts: 0 }),
        }),
      ),
      setError: create.reducer((state, { payload }: PayloadAction<number>) => {
        // A module that had trouble of its own keeps it: it says more than a failed question.
        const isNews = !state.status || state.status === 'ready' || state.status === 'initialization';
        // From ready, a failure with code 1 gives internal_error; from sync_error, code 5030
        // changes the code and leaves the status.
        return { ...state, errorCode: payload, status: isNews ? ('internal_error' as const) : state.status };
      }),
      setIsInitRunning: create.reducer((state, { payload }: PayloadAction<boolean>) => ({
        ...state,
        isInitRunning: payload,
        initAttempts: state.initAttempts + Number(payload),
      })),

      init: create.asyncThunk<void, undefined, { rejectValue: InitFailure }>(
        async (_, { getState, rejectWithValue }) => {
          try {
            await initialise(getState() as AppState);
          } catch (error) {
            const errorCode = codeOfFailure(error);
            const fallback = offlineCheckMarkTxt('offline-check-mark.init-fallback-error');
            // Returned, not thrown: only this way does the rejected action carry the code and the
            // text as its payload.
            return rejectWithValue({ errorCode, message: dictionaryErrorsChzLocalModule(errorCode, fallback) });
          }
        },
        {
          // Set at once, without waiting for the module to report it in its next status.
          fulfilled: (state) => ({ ...state, status: 'initialization' as const }),
          // The status stays, so a module that is not configured is still seen as such after a
          // failed attempt.
          rejected: (state, { payload }) => ({ ...state, errorCode: payload?.errorCode }),
        },
      ),

      runDiagnostic: create.asyncThunk(
        async (_: undefined, { getState }): Promise<DiagnosticResult> => {
          const client = getClient(getState() as AppState);
          if (!client) throw new Error('Локальный модуль не готов к работе');
          // All three calls start before the first is awaited. Each gets its own catch, so one
          // failure becomes a value and cannot reject Promise.all and lose the other answers.
          const calls = [client.status(), client.stats(), client.config()].map(outcome);
          // The names must follow the order of the calls above.
          const [status, statistics, config] = await Promise.all(calls);
          return { status, statistics, config };
        },
        {
          pending: (state) => ({ ...state, isDiagnosticRunning: true }),
          fulfilled: (state, { payload }) => ({ ...state, diagnosticResult: payload, isDiagnosticRunning: false }),
          // Reached when there is no client, as failed calls count as fulfilled. The flag must
          // fall here too, or the diagnostic would seem to run on.
          rejected: (state, { error }) => {
            logger.error(`Непредвиденная ошибка запроса диагностики: ${error.message}`);
            return { ...state, isDiagnosticRunning: false };
          },
        },
      ),
    }),
    extraReducers: (builder) => builder.addCase(logout, () => initialState),
    selectors: {
      status: (state) => state.status,
      version: (state) => state.version,
      errorCode: (state) => state.errorCode,
      diagnosticResult: (state) => state.diagnosticResult,
      isDiagnosticRunning: (state) => state.isDiagnosticRunning,
    },
  }),
);
