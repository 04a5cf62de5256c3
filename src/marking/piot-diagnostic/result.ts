import type { EnvCheckResult } from '#maintenance/env-check/bus.ts';
import type { CheckError, OrchestratorCheckError } from '#maintenance/env-check/check-error.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';

/** What the ESM tells of itself, as far as anybody reads it. Peers leave out what they like. */
export interface EsmInfo {
  tspiotId?: string;
  kktSerial?: string;
  fnSerial?: string;
  kktInn?: string;
  isUpdateAvailable?: boolean;
  /** The local module as the ESM sees it. */
  lm?: { status?: string; ip?: string; login?: string };
  /** Milliseconds. */
  settings?: { cdnHealthCheckTimeout?: number };
}

/** The answers of the orchestrator; those that failed are absent. */
export interface OrchestratorData {
  /** A code of 0: the connection stands. */
  status?: { esp?: { code?: number; error?: string } };
  instanceInfo?: {
    version?: string;
    licenses?: { isActive?: boolean; activeTill?: string; lastSync?: string }[];
    regData?: { gismtTspiotId?: string };
  };
  lm?: {
    controllerVersion?: string;
    lmStatus?: {
      version?: string;
      dbVersion?: string;
      lastSync?: number | string;
      lastUpdate?: number | string;
      status?: string;
    };
  };
  settings?: { gismtAddress?: string; cdnCodesCheckTimeout?: number };
  dkkt?: { kktSerial?: string; kktRnm?: string; modelName?: string; dkktVersion?: string; shiftState?: string };
}

/** How one check went. An error may come with the part that was answered. */
export type DiagnosticCheck<Data, Failure = CheckError> =
  { status: 'ok'; data: Data } | { status: 'unavailable' } | { status: 'error'; error: Failure; data?: Data };

export interface PiotDiagnosticApp {
  isShiftOpen: boolean;
  os: string;
  version: string;
  /** Absent while nobody knows. */
  updateAvailable?: boolean;
}

export interface PiotDiagnosticResult {
  /** ISO 8601, in UTC. */
  completedAt: string;
  env?: DiagnosticCheck<EnvCheckResult>;
  esm?: DiagnosticCheck<EsmInfo>;
  orchestrator?: DiagnosticCheck<OrchestratorData, OrchestratorCheckError | OrchestratorCheckError[]>;
  fr?: DiagnosticCheck<FiscalRegisterInfo>;
  app?: PiotDiagnosticApp;
  host?: string;
}
