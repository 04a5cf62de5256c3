/*
 * Turns a failed module call into a number, and that number into a text for the cashier.
 * codeOfFailure picks the number, the slice keeps it, and dictionaryErrorsChzLocalModule finds the
 * text key for it. Callers pass their own fallback for a code that has no entry.
 */
import { logger } from '#shared/logger/logger.ts';
import { HttpCodeIsNotSuccess } from '../../check-libraries/local-module/errors.ts';
import { offlineCheckMarkTxt } from './texts.ts';

/** The four-digit codes are the module's own. */
const errorsDictionary = {
  0: 'offline-check-mark.unknown-error',
  1: 'offline-check-mark.connection-error',
  4010: 'offline-check-mark.invalid-credentials-error',
  4015: 'offline-check-mark.security-token-validation-error',
  4040: 'offline-check-mark.error-data-not-found',
  4045: 'offline-check-mark.invalid-system-status-error',
  4050: 'offline-check-mark.offline-check-impossible-error',
  4070: 'offline-check-mark.sale-registration-impossible-already-registered',
  4075: 'offline-check-mark.sale-registration-not-found-error',
  4080: 'offline-check-mark.db-cards-ki-not-installed-error',
  4090: 'offline-check-mark.request-rejected-db-download-not-required',
  4095: 'offline-check-mark.configuration-database-not-installed-error',
  5010: 'offline-check-mark.db-file-download-required',
  5030: 'offline-check-mark.service-unavailable-error',
  5040: 'offline-check-mark.internal-local-module-error',
  6010: 'offline-check-mark.error-missing-required-parameter',
  6020: 'offline-check-mark.invalid-parameter-value',
  6021: 'offline-check-mark.invalid-request-parameters',
  6030: 'offline-check-mark.error-message.only-one-value-must-be-specified',
  6040: 'offline-check-mark.kpp-parameter-for-legal-entities-only',
} as const;

/** The module answered with an error code. */
export const isLocalModuleResponseError = (error: unknown) => error instanceof HttpCodeIsNotSuccess;

/** The code under which a failure is told: the module's own, or one of the first two. */
export function codeOfFailure(error: unknown): number {
  // Checked before the general case, so that the module's own code, such as 4010, is kept.
  if (isLocalModuleResponseError(error)) return error.errorCode;
  // Another Error, such as Unknown, gives 1 and reads as a lost connection; a thrown value that is
  // no Error gives 0.
  return error instanceof Error ? 1 : 0;
}

export function dictionaryErrorsChzLocalModule(code: number, fallback: string): string {
  // The in operator compares the number as a string key, so 4010 finds its entry; the cast holds
  // only after this check.
  if (code in errorsDictionary) return offlineCheckMarkTxt(errorsDictionary[code as keyof typeof errorsDictionary]);
  // The number goes to the log because the fallback text does not show it.
  logger.error(`Данная ошибка отсутствует в словаре ошибок ЛМ ЧЗ ${code}`);
  return fallback;
}
