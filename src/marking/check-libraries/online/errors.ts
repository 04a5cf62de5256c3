import { tryReadJson } from '#shared/utils/json.ts';
import { isBadMoment } from '#shared/utils/request-errors.ts';
import { TransportFailure } from '../exchange.ts';
import { readErrorAnswer } from './records.ts';

type Kind =
  /** The token was refused. */
  | 'Unauthorized'
  /** The marking system answered with an error of its own. */
  | 'ChestnyError'
  | 'ChestnyZnakEmergencyModeException'
  /** The marking system is busy or in trouble, or something answered in its place. */
  | 'ChestnyZnakNoConnectionException'
  /** An answer that can't be understood. */
  | 'ChestnyUnknownError'
  | 'NoInternetException'
  | 'Unknown';

/** Reaches the cashier. */
const TOKEN_REFUSED =
  'Некорректный токен. Укажите правильный токен в настройках юрлица в Вармео, раздел «Маркировка», пункт «Токен для ККТ»';

/** Every way in which the online check fails. */
export class PiotOnlineValidationThrowable extends Error {
  override name = 'PiotOnlineValidationThrowable';
  readonly kind: Kind;

  constructor(kind: Kind, cause?: unknown) {
    super(kind === 'Unauthorized' ? TOKEN_REFUSED : kind === 'Unknown' ? `Unknown(cause=${cause})` : kind, { cause });
    this.kind = kind;
  }
}

/** No host is left to ask. */
export class NoAvailableHostThrowable extends Error {
  override name = 'NoAvailableHostThrowable';
}

/** One host took too long over a check: its codes count as not checked. */
export class ChestnyZnakTimeoutException extends Error {
  override name = 'ChestnyZnakTimeoutException';
  readonly isOutOfTime = true;
}

export function mapOnlineFailure(failure: unknown): PiotOnlineValidationThrowable {
  if (failure instanceof PiotOnlineValidationThrowable) return failure;
  return new PiotOnlineValidationThrowable(
    failure instanceof TransportFailure ? 'NoInternetException' : 'Unknown',
    failure,
  );
}

/** Only the marking system's own word refuses a sale; a server in trouble or a proxy's page doesn't. */
export function failureOfStatus(status: number, text: string): PiotOnlineValidationThrowable {
  const error = isBadMoment(status) ? undefined : tryReadJson(readErrorAnswer, text);
  if (status === 401 || (status === 403 && error)) return new PiotOnlineValidationThrowable('Unauthorized');
  const hasWord = Boolean(error?.code || error?.description);
  return new PiotOnlineValidationThrowable(hasWord ? 'ChestnyError' : 'ChestnyZnakNoConnectionException');
}
