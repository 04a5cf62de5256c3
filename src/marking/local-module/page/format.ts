/*
 * Puts a diagnostic into readable text. formatDiagnostic sends the three answers through
 * formatDiagnosticResult with the same host, and diagnosticText joins the formatted parts under
 * headings. Errors arrive here as values in the place of an answer, so they are told apart by
 * class.
 */
import { maskSecrets } from '#shared/logger/mask.ts';
import { Unknown } from '../../check-libraries/local-module/errors.ts';
import { dictionaryErrorsChzLocalModule, isLocalModuleResponseError } from './errors.ts';
import { DEFAULT_LOCAL_MODULE_HOST, normalizeHost } from './settings.ts';
import type { DiagnosticResult } from './slice.ts';
import { offlineCheckMarkTxt } from './texts.ts';

/** One answer of the module, or the error in its place, as the support reads it. */
export function formatDiagnosticResult(result: unknown, settingsHost: string | undefined): string {
  const fallback = offlineCheckMarkTxt('offline-check-mark.fallback-text');
  const host = normalizeHost(settingsHost || DEFAULT_LOCAL_MODULE_HOST);
  const tell = (status: string, text: string) => `Host: "${host}" \nHTTP status: "${status}"\n \n${text}`;
  if (!result) return fallback;
  if (isLocalModuleResponseError(result)) return dictionaryErrorsChzLocalModule(result.errorCode, fallback);
  // Must stay above the check for Error: Unknown is an Error too and would be told as a 500 with
  // its stack.
  if (result instanceof Unknown) return tell('Unknown', fallback);
  if (result instanceof Error) {
    return tell('500', `${result.name}: ${result.message} \nStacktrace: ${result.stack ?? 'N/A'}`);
  }
  // Masked before it becomes a string, because this text is copied out of the program.
  return tell('200 OK', `${JSON.stringify(maskSecrets(result), null, 2)}\n`);
}

export type FormattedDiagnostic = Record<keyof DiagnosticResult, string>;

/**
 * Before the first diagnostic the argument is undefined; the default then gives the fallback text
 * in all three fields.
 */
export const formatDiagnostic = (
  { status, config, statistics }: Partial<DiagnosticResult> = {},
  settingsHost: string | undefined,
): FormattedDiagnostic => ({
  status: formatDiagnosticResult(status, settingsHost),
  config: formatDiagnosticResult(config, settingsHost),
  statistics: formatDiagnosticResult(statistics, settingsHost),
});

/** The whole diagnostic as one text for the support. */
export const diagnosticText = ({ config, status, statistics }: FormattedDiagnostic) =>
  [
    offlineCheckMarkTxt('offline-check-mark.configuration-details'),
    `${config}\n`,
    offlineCheckMarkTxt('diagnostic-info-copier.system-status'),
    `${status}\n`,
    offlineCheckMarkTxt('diagnostic-info-copier.statistics'),
    statistics,
  ].join('\n');
