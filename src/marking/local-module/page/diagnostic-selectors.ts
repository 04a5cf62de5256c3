/*
 * Gathers what components read from the slice: the plain selectors pass through, while two
 * memoised ones derive the worded status and the diagnostic pair, and return the same object until
 * one of their inputs changes.
 */
import { createSelector } from '@reduxjs/toolkit';
import { getDiagnosticScreenStatus } from './notice.ts';
import { configFromRemoteSettings, getClient, isLocalModuleEnabled } from './selectors.ts';
import { chzLocalModuleSlice } from './slice.ts';

const { status, errorCode, diagnosticResult, isDiagnosticRunning } = chzLocalModuleSlice.selectors;

/** What screens read of the local module. */
export const chzLocalModuleSelectors = {
  configFromRemoteSettings,
  getClient,
  isLocalModuleEnabled,
  diagnosticScreenStatus: createSelector([status, errorCode], getDiagnosticScreenStatus),
  diagnosticSelector: createSelector([diagnosticResult, isDiagnosticRunning], (result, isRunning) => ({
    diagnosticResult: result,
    isDiagnosticRunning: isRunning,
  })),
};
