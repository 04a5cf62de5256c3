import { isBadMoment } from '#shared/utils/request-errors.ts';
import { httpClientTxt } from './texts.ts';

/** The service's code for a refused authorisation. */
export const AUTH_ERROR_CODE = 12017;

const CLIENT_CODE = -1;

export const ErrorMessage = {
  NetworkError: httpClientTxt('network-error'),
  /** Somebody has answered, and can't show that he is the service: nothing was sent to him. */
  CertificateError: httpClientTxt('certificate-error'),
  ServiceError: httpClientTxt('service-error'),
  UnknownError: httpClientTxt('unknown-error'),
  AuthError: httpClientTxt('auth-error'),
  NetworkExceptionForQrCancel: httpClientTxt('qr-cancel-network-error'),
} as const;

export type ErrorKind = 'network-error' | 'service-error' | 'unknown-error' | 'auth-error' | 'qr-cancel-network-error';

const KINDS: Readonly<Record<string, ErrorKind>> = {
  [ErrorMessage.NetworkError]: 'network-error',
  [ErrorMessage.CertificateError]: 'network-error',
  [ErrorMessage.ServiceError]: 'service-error',
  [ErrorMessage.AuthError]: 'auth-error',
  [ErrorMessage.NetworkExceptionForQrCancel]: 'qr-cancel-network-error',
};

/** One reason as the service gives it; it may carry more fields. */
export type ErrorEntry = { code: number; error: string; moreInfo: string };

export function getErrorMessage(source?: string | null): string {
  if (!source) return ErrorMessage.UnknownError;
  return source === 'Failed to fetch' ? ErrorMessage.NetworkError : source;
}

function kindOf(errors: readonly ErrorEntry[], status = 0): ErrorKind {
  if (status === 401 || errors.some(({ code }) => code === AUTH_ERROR_CODE)) return 'auth-error';
  if (isBadMoment(status)) return 'service-error';
  return KINDS[errors[0]?.error ?? ''] ?? 'unknown-error';
}

/** Every failure of the service's API. Callers tell it by `kind`, `status` or the codes of its entries, never by its text. */
export class DravikError extends Error {
  override name = 'DravikError';
  readonly errors: readonly ErrorEntry[];
  readonly kind: ErrorKind;
  /** The status of the answer; absent when there was none. */
  readonly status?: number;
  /** Milliseconds for which a busy service wants to be left alone. */
  retryAfter?: number;

  constructor(errors: readonly ErrorEntry[], status?: number, kind = kindOf(errors, status)) {
    const [first] = errors;
    super(typeof first?.error === 'string' ? first.error : '');
    this.errors = errors;
    this.kind = kind;
    this.status = status;
  }

  static fromResponse(body: { errors?: readonly ErrorEntry[] } | null | undefined, status?: number) {
    return new DravikError(body?.errors ?? [], status);
  }

  static fromString(text: string, status?: number, kind?: ErrorKind) {
    return new DravikError([{ code: CLIENT_CODE, error: getErrorMessage(text), moreInfo: text }], status, kind);
  }

  getErrors() {
    return this.errors;
  }
}

/** A failure on its way from the main process to a page. */
export const failureToText = (failure: unknown): string => {
  if (!(failure instanceof DravikError)) return failure instanceof Error ? failure.message : String(failure);
  const { kind, status, errors } = failure;
  return JSON.stringify({ kind, status, errors });
};

/** The same failure in the page, where the client's own texts are in the cashier's language. */
export function failureFromText(text: string): DravikError | undefined {
  if (!text.startsWith('{')) return undefined;
  const { kind, status, errors } = JSON.parse(text) as DravikError;
  return errors[0]?.code === CLIENT_CODE
    ? DravikError.fromString(httpClientTxt(kind), status, kind)
    : new DravikError(errors, status, kind);
}

type Answer = { readonly status: number; readonly statusText: string };

/** Fails when the body of an answer holds errors; the service's entries stay as they are. */
export function handleParsedResponseError(result: unknown, url?: string, status?: number) {
  if (typeof result !== 'object' || result === null || !('errors' in result)) return;
  const errors = (Array.isArray(result.errors) ? result.errors : []).filter(Boolean) as ErrorEntry[];
  if (!errors.some(({ code }) => code === AUTH_ERROR_CODE)) throw new DravikError(errors, status);
  const error = ErrorMessage.AuthError;
  if (!url) throw DravikError.fromString(error, status);
  throw new DravikError([{ code: AUTH_ERROR_CODE, error, moreInfo: error }], status);
}

/** Fails with what the answer's status line says. */
export function handleResponseError({ status, statusText }: Answer): never {
  throw DravikError.fromString(status >= 500 ? ErrorMessage.ServiceError : statusText, status);
}

/** Fails for a status that means an error. */
export function handleResponseStatusError({ status }: Pick<Answer, 'status'>) {
  if (status < 400) return;
  if (status === 401) throw DravikError.fromString(ErrorMessage.AuthError, status);
  throw DravikError.fromString(status >= 500 ? ErrorMessage.ServiceError : ErrorMessage.UnknownError, status);
}
