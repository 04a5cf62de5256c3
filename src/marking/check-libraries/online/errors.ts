import { TransportFailure } from '../exchange.ts';

const TEXTS = {
  /** The token was refused. The text reaches the cashier. */
  Unauthorized:
    'Некорректный токен. Укажите правильный токен в настройках юрлица в Вармео, раздел «Маркировка», пункт «Токен для ККТ»',
  /** The marking system answered with an error of its own. */
  ChestnyError: 'The marking system refused the request',
  ChestnyZnakEmergencyModeException: 'The marking system is in emergency mode',
  /** The marking system is busy. */
  ChestnyZnakNoConnectionException: 'The marking system takes no more requests',
  /** An answer that can't be understood. */
  ChestnyUnknownError: 'The answer cannot be understood',
  NoInternetException: 'The marking system cannot be reached',
  Unknown: 'The online check failed',
};

/** Every way in which the online check fails. */
export class PiotOnlineValidationThrowable extends Error {
  override name = 'PiotOnlineValidationThrowable';
  readonly kind: keyof typeof TEXTS;

  constructor(kind: keyof typeof TEXTS, cause?: unknown) {
    super(TEXTS[kind], { cause });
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
}

export function mapOnlineFailure(failure: unknown): PiotOnlineValidationThrowable {
  if (failure instanceof PiotOnlineValidationThrowable) return failure;
  return new PiotOnlineValidationThrowable(
    failure instanceof TransportFailure ? 'NoInternetException' : 'Unknown',
    failure,
  );
}
