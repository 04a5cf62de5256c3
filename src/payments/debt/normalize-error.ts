/*
 * Sorts a thrown value into one of four kinds and picks the text to show for it. A `DravikError`
 * is judged by its entries' codes and texts alone; other values are tried by class name, then by
 * API code, then by whatever text can be found in them. Texts pass through `normalizeStringError`,
 * which can still recognise a known failure by its wording.
 */
import { AUTH_ERROR_CODE, DravikError, ErrorMessage } from '#api/errors.ts';
import { debtPaymentTxt } from './texts.ts';
import { getFirstApiErrorMessage, getFirstCoreMessage, hasApiErrorCode, hasErrorName, textIn } from './thrown.ts';

export type DebtPaymentErrorKind = 'auth' | 'network' | 'service' | 'unknown';
/** `message` is what the cashier reads. */
export type NormalizedError = { kind: DebtPaymentErrorKind; message: string };

const { AuthError, NetworkError, ServiceError } = ErrorMessage;

/**
 * The default also steps in when a caller passes undefined, so a blank `msg` ends in the standard
 * text.
 */
const auth = (message: string = AuthError): NormalizedError => ({ kind: 'auth', message });
const NETWORK: NormalizedError = { kind: 'network', message: NetworkError };

function normalizeStringError(message: string): NormalizedError {
  if (message === AuthError || message.includes('необходимо войти повторно')) return auth();
  // The first two texts must match exactly, but 'Failed to fetch' may stand inside a longer one,
  // as in 'TypeError: Failed to fetch'.
  if ([NetworkError, 'OfflineMode'].includes(message) || message.includes('Failed to fetch')) return NETWORK;
  return { kind: message === ServiceError ? 'service' : 'unknown', message };
}

/** Whatever a repayment throws, in a form that the cashier can read. */
export function normalizeDebtPaymentError(error: unknown): NormalizedError {
  const apiMessage = getFirstApiErrorMessage(error);
  if (error instanceof DravikError) {
    // The code counts in whichever entry it stands, and the standard text then replaces the
    // entries' own.
    return hasApiErrorCode(error, AUTH_ERROR_CODE) ? auth() : normalizeStringError(apiMessage ?? error.message);
  }
  if (hasErrorName(error, 'IncorrectAuthTokenException')) return auth();
  if (hasErrorName(error, 'IncorrectAuthCashierNotFound')) return auth(textIn(error, 'msg'));
  // The same exception for a card has a longer name.
  if (hasErrorName(error, 'NetworkException')) return NETWORK;
  if (hasApiErrorCode(error, AUTH_ERROR_CODE)) return auth(apiMessage);
  // The `message` of a plain `Error` is not enumerable, so the walk over fields misses it and
  // `textIn` has to read it by name.
  const message =
    apiMessage ?? getFirstCoreMessage(error) ?? (typeof error === 'string' ? error : textIn(error, 'message'));
  // Values without a text, such as null or 7, end here.
  return message === undefined
    ? { kind: 'unknown', message: debtPaymentTxt('default-error-message') }
    : normalizeStringError(message);
}
