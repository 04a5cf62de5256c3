import { UzposError } from '#shared/errors/application-exceptions.ts';
import { wasNeverSent } from '#shell/http.ts';
import { uzTxt } from './texts.ts';

const noApp = (app: string) => () => uzTxt('epos.no-app', { app });

/**
 * What the cashier reads of each code. A message is searched for the names in this order: a name that holds another one
 * stands before it.
 */
export const UZ_EPOS_ERROR_MESSAGES = {
  ERROR_ZREPORT_IS_ALREADY_OPEN: () => uzTxt('epos.shift-is-open'),
  ERROR_ZREPORT_IS_NOT_OPEN: () => uzTxt('epos.shift-is-closed'),
  ERROR_CURRENT_ZREPORT_IS_EMPTY: () => uzTxt('epos.shift-is-empty'),
  ERROR_ACCESS_DENIED_OR_SERVER_ERROR: () => uzTxt('epos.access'),
  ERROR_TIME_ON_DEVICE_NOT_SYNCHRONIZED: () => uzTxt('epos.clock'),
  ERROR_TIME_CODE_INCORRECT: () => uzTxt('epos.code-wrong'),
  ERROR_FORMAT_TOKEN_INVALID: () => uzTxt('epos.token'),
  ERROR_QR_CODE_HAS_EXPIRED: () => uzTxt('epos.code-expired'),
  ERROR_FISCAL_INDICATOR: () => uzTxt('epos.fiscal-sign'),
  ERROR_FIELD: () => uzTxt('epos.field'),
  ERROR_SYSTEM: () => uzTxt('epos.system'),
  ERROR_UNKNOWN: () => uzTxt('epos.unknown'),
  UNSUPPORTED_REQUEST_FORMAT_PACKAGE_CODE: () => uzTxt('epos.package-code'),
  CLICK_IS_NOT_REGISTERED_OR_NO_ACTIVE: noApp('Click'),
  ANOR_IS_NOT_REGISTERED_OR_NO_ACTIVE: noApp('Anor'),
  UZUM_IS_NOT_REGISTERED_OR_NO_ACTIVE: noApp('Uzum'),
  PAYME_IS_NOT_REGISTERED_OR_NO_ACTIVE: noApp('Payme'),
  CASH_PAYMENT_FORBIDDEN: () => uzTxt('epos.no-cash'),
  CASH_REGISTER_ERROR: () => uzTxt('epos.no-answer'),
  INSUFFICIENT_BALANCE: () => uzTxt('epos.balance'),
  INCORRECT_CLASSCODE: () => uzTxt('epos.class-code'),
  INVALID_UNIT_CODE: () => uzTxt('epos.unit-code'),
  RECEIPT_REGISTERED: () => uzTxt('epos.registered'),
  VAT6_NOT_ALLOWED: () => uzTxt('epos.vat-6'),
  E_POS_ERROR: () => uzTxt('epos.http-error'),
} as const satisfies Record<string, () => string>;

export type EposErrorCode = keyof typeof UZ_EPOS_ERROR_MESSAGES;

/** How the module words a failure, searched in this order. */
export const FRAGMENTS: readonly (readonly [fragment: string, code: EposErrorCode])[] = [
  ['Товар/товары в чеке имеют неправильный ИКПУ', 'INCORRECT_CLASSCODE'],
  ['Коды ИКПУ с указанными значениями не найдены', 'INCORRECT_CLASSCODE'],
  ['Недостаточно средств на счету', 'INSUFFICIENT_BALANCE'],
  ['Неправильный код единицы измерения', 'INVALID_UNIT_CODE'],
  ['UNSUPPORTED_REQUEST_FORMAT_PACKAGE_CODE', 'UNSUPPORTED_REQUEST_FORMAT_PACKAGE_CODE'],
  ['INVALID_UNIT_CODE', 'INVALID_UNIT_CODE'],
  ['Введённого вами фискального признака нет в базе данных', 'ERROR_FISCAL_INDICATOR'],
  ['Неверный формат токена', 'ERROR_FORMAT_TOKEN_INVALID'],
  ['Срок действия QR-кода истек, попробуйте еще раз', 'ERROR_QR_CODE_HAS_EXPIRED'],
  ['Временный код неверный', 'ERROR_TIME_CODE_INCORRECT'],
  ['Access denied ИЛИ Internal Server Error', 'ERROR_ACCESS_DENIED_OR_SERVER_ERROR'],
  ['Время на устройстве не синхронизована', 'ERROR_TIME_ON_DEVICE_NOT_SYNCHRONIZED'],
  ['Произошла системная ошибка', 'ERROR_SYSTEM'],
  ['На карте клиента недостаточно средств', 'INSUFFICIENT_BALANCE'],
  ['CLICK_IS_NOT_REGISTERED_OR_NO_ACTIVE', 'CLICK_IS_NOT_REGISTERED_OR_NO_ACTIVE'],
  ['ANOR_IS_NOT_REGISTERED_OR_NO_ACTIVE', 'ANOR_IS_NOT_REGISTERED_OR_NO_ACTIVE'],
  ['UZUM_IS_NOT_REGISTERED_OR_NO_ACTIVE', 'UZUM_IS_NOT_REGISTERED_OR_NO_ACTIVE'],
  ['PAYME_IS_NOT_REGISTERED_OR_NO_ACTIVE', 'PAYME_IS_NOT_REGISTERED_OR_NO_ACTIVE'],
  ['VAT6_NOT_ALLOWED', 'VAT6_NOT_ALLOWED'],
  ['У вас нет доступа для продажи с НДС 6%', 'VAT6_NOT_ALLOWED'],
  ['Sizda QQS 6% bilan sotish huquqi yo', 'VAT6_NOT_ALLOWED'],
  ['CASH_PAYMENT_FORBIDDEN', 'CASH_PAYMENT_FORBIDDEN'],
  ['Наличный расчёт запрещён', 'CASH_PAYMENT_FORBIDDEN'],
  ['Наличный расчет запрещен', 'CASH_PAYMENT_FORBIDDEN'],
  ['Naqd hisob-kitob taqiqlangan', 'CASH_PAYMENT_FORBIDDEN'],
];

const CODES = Object.keys(UZ_EPOS_ERROR_MESSAGES) as EposErrorCode[];

/** The code of what the module says of a failure. */
export function getEposErrorCode(message: string | undefined): EposErrorCode {
  if (!message) return 'ERROR_UNKNOWN';
  const known = FRAGMENTS.find(([fragment]) => message.includes(fragment));
  return known?.[1] ?? CODES.find((code) => message.includes(code)) ?? 'ERROR_UNKNOWN';
}

/** What the cashier reads, in the language of the moment. */
export function getEposErrorMessage(code: string): string {
  const known = Object.hasOwn(UZ_EPOS_ERROR_MESSAGES, code) ? (code as EposErrorCode) : 'ERROR_UNKNOWN';
  return UZ_EPOS_ERROR_MESSAGES[known]();
}

export const eposError = (code: EposErrorCode, cause?: unknown): UzposError =>
  Object.assign(new UzposError(code, getEposErrorMessage(code)), { cause });

const WITHOUT_ANSWER: readonly string[] = ['CASH_REGISTER_ERROR', 'E_POS_ERROR'] satisfies EposErrorCode[];

/** Whether the register may have done what it was asked for. Only the module of Uzbekistan says a clear no. */
export const leavesDoubt = (failure: unknown): boolean =>
  !(failure instanceof UzposError) || (WITHOUT_ANSWER.includes(failure.code) && !wasNeverSent(failure));

/** True when the tax office doesn't know the sale that a return names. */
export const isSaleUnknown = (failure: unknown): boolean =>
  failure instanceof UzposError && failure.code === ('ERROR_FISCAL_INDICATOR' satisfies EposErrorCode);

/** True when the module has the receipt and only couldn't tell its numbers. */
export const isRegistered = (failure: unknown): boolean =>
  failure instanceof UzposError && failure.code === ('RECEIPT_REGISTERED' satisfies EposErrorCode);
