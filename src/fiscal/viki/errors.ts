/*
 * Turns the codes of the Viki service and lost connections into the application's errors.
 * `assertVikiResponse` takes a parsed answer and hands a numeric code to `checkVikiError`, which
 * throws a shared error object for known conditions and a `NativeLibraryError` with the code for
 * the rest. `mapVikiConnectionError` serves requests that never got an answer. The shared errors
 * are the same objects each time, so they can be compared by identity.
 */
import { isNetworkError } from '#shared/utils/request-errors.ts';
import {
  DeviceNotFound,
  NativeLibraryError,
  OutOfPaperException,
  ShiftAlreadyClosedException,
  ShiftExceeds24Hours,
} from '../errors.ts';
import { PIRIT_ERROR_CODES } from '../pirit-codes.ts';

/**
 * The names below the spread win over equal ones within it. In decimal, as answers carry them,
 * 0x0f is 15 and 0x14 is 20.
 */
export const VIKI_ERROR_CODES = {
  ...PIRIT_ERROR_CODES,
  OK: 0x00,
  NEED_CLOSE_SHIFT: 0x0f,
  SHIFT_CLOSED: 0x14,
} as const;

/** A marking-code command given out of sequence. */
export const CODE_MARK_COMMAND_SEQUENCE_ERROR = 115;
export const LIST_FR_DEVICES_TIMEOUT_MILLIS = 30_000;

export const NOT_CONFIGURED_ERROR = new Error('Подключение к VikiDriver не настроено');
export const VIKI_OPERATION_NOT_SUPPORTED_MESSAGE =
  'Используемая бета-версия драйвера ККТ не\u00a0поддерживает эту операцию';
export const INFO_CHEQUE_NOT_SUPPORTED_MESSAGE = 'Печать инфочека в данном драйвере не поддерживается';

/** What the fiscal storage says of a marking code, by the reason that it gives. */
export const FS_KM_CHECK_RESULT: Partial<Record<number, string>> = {
  0: 'КМ проверен в ФН',
  1: 'КМ данного типа не подлежит проверке в ФН',
  2: 'ФН не содержит ключ проверки кода проверки этого КМ',
  3: 'Проверка невозможна, так как отсутствуют теги 91 и/или 92 или их формат неверный',
  4: 'Внутренняя ошибка в ФН при проверке этого КМ',
};
export const FS_KM_UNKNOWN_RESULT = 'Неизвестная ошибка в ФН при проверке этого КМ';
/**
 * Reasons from the table above that leave the code unchecked though a check was due. Reason 1 is
 * not among them, as such a code is not subject to the check.
 */
export const UNKNOWN_FS_CHECK_RESULTS: readonly number[] = [2, 3, 4];

/**
 * The message that comes with one of these codes is dropped, since the shared error is thrown as
 * it is.
 */
const ERRORS_BY_CODE: Partial<Record<number, Error>> = {
  [VIKI_ERROR_CODES.PORT_OPEN_FAILED]: DeviceNotFound,
  [VIKI_ERROR_CODES.CONNECTION_LOST]: DeviceNotFound,
  [VIKI_ERROR_CODES.CURRENT_SHIFT_MORE_THAN_24_HOURS]: ShiftExceeds24Hours,
  [VIKI_ERROR_CODES.SHIFT_DURATION_MORE_THAN_24_HOURS]: ShiftExceeds24Hours,
  [VIKI_ERROR_CODES.END_OF_PAPER]: OutOfPaperException,
  [VIKI_ERROR_CODES.PRINTER_NOT_READY]: OutOfPaperException,
  [VIKI_ERROR_CODES.SHIFT_CLOSED]: ShiftAlreadyClosedException,
};

/**
 * These texts take the place of whatever message the service sends.
 */
const OWN_MESSAGES: Partial<Record<number, string>> = {
  [VIKI_ERROR_CODES.NO_CONNECTION_WITH_FN]: 'Нет соединения с ФН',
  [VIKI_ERROR_CODES.DATA_SENT_INCOMPLETELY]: 'Данные отправлены не\u00a0полностью',
};

/** Two failures of the service share this code and differ by their message. */
const AMBIGUOUS_CODE = -2;
const PRINTER_NOT_FOUND = /^printer.*not found/is;
/**
 * Anchored at both ends: a message that goes on with a reason, such as ": нет денег", does not
 * match and reaches the user in full.
 */
const CASH_DRAWER_OUT_OF_PAPER = /^ошибка внесения\s*\/\s*изъятия!?$/i;

/** Raises the fiscal error that a code of the service stands for; 0 stands for none. */
export function checkVikiError(errorCode: number, message?: string): void {
  if (errorCode === VIKI_ERROR_CODES.OK) return;
  const known = ERRORS_BY_CODE[errorCode];
  if (known) throw known;
  if (errorCode === AMBIGUOUS_CODE && message) {
    if (PRINTER_NOT_FOUND.test(message)) throw DeviceNotFound;
    if (CASH_DRAWER_OUT_OF_PAPER.test(message)) throw OutOfPaperException;
  }
  // An empty message counts as none: -2 without text reads "Ошибка VikiDriver: -2".
  throw new NativeLibraryError(errorCode, OWN_MESSAGES[errorCode] ?? (message || `Ошибка VikiDriver: ${errorCode}`));
}

export function assertVikiResponse(response: unknown): void {
  // An answer without an `error` member is a success, and so is the undefined of an empty body.
  if (typeof response !== 'object' || response === null || !('error' in response)) return;
  const { error, message } = response as { error: unknown; message?: unknown };
  if (typeof error === 'number') checkVikiError(error, typeof message === 'string' ? message : undefined);
}

/** The failure of a request that got no answer. */
export function mapVikiConnectionError(error: unknown): never {
  // Other failures are rethrown unchanged, so a programming fault does not pass for a missing
  // device.
  throw isNetworkError(error) ? DeviceNotFound : error;
}

export function isVikiInfoError(error: unknown): boolean {
  return error instanceof NativeLibraryError && error.code === CODE_MARK_COMMAND_SEQUENCE_ERROR;
}
