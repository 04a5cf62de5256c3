import { FR_COMMON_ERROR_TEXT } from '#shared/domain/fiscal-registers.ts';

/** Any failure of the fiscal side that its callers know by kind. */
export class FRException extends Error {
  override name = 'FRException';
}

/** A driver that refuses what it was asked for. */
export class FRDriverException extends FRException {
  override name = 'FRDriverException';
}

/** What a vendor's library or service reported, in its own words and with its code. */
export class NativeLibraryError extends FRException {
  override name = 'NativeLibraryError';
  code: number | undefined;

  constructor(code: number | undefined, message: string) {
    super(message);
    this.code = code;
  }
}

function single(name: string, message: string): FRException {
  // The place where it was made, not raised, would fill the log.
  return Object.assign(new FRException(message), { name, stack: `${name}: ${message}` });
}

/** One ready-made value each: raised as they are and compared by identity. */
export const DeviceNotFound = single('DeviceNotFound', FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND);
export const ShiftExceeds24Hours = single('ShiftExceeds24Hours', FR_COMMON_ERROR_TEXT.SHIFT_EXCEEDED_24_HOURS);
export const ShiftAlreadyClosedException = single(
  'ShiftAlreadyClosedException',
  FR_COMMON_ERROR_TEXT.SHIFT_ALREADY_CLOSED,
);
export const OutOfPaperException = single('OutOfPaperException', FR_COMMON_ERROR_TEXT.NO_PAPER);
export const UnregisteredTaxationTypeException = single(
  'UnregisteredTaxationTypeException',
  'Система налогообложения чека не зарегистрирована в ККТ.',
);
export const TaxationTypesNotReceivedOnConnectException = single(
  'TaxationTypesNotReceivedOnConnectException',
  'ККТ не сообщила зарегистрированные системы налогообложения. Проверьте регистрацию ККТ и подключите её снова.',
);
export const InvalidVatException = single('InvalidVatException', 'ККТ не поддерживает ставку НДС позиции.');
/** A restarted worker knows no register: connect again, then repeat a call that fails with one of these two. */
export const ProviderNotFoundException = single('ProviderNotFoundException', 'Провайдер не найден');
export const DriverNotFoundException = single('DriverNotFoundException', 'Драйвер не найден');
/** The receipt may stand in the register: whoever catches this asks the register or the cashier, and never repeats. */
export const ReceiptStateUnknownException = single(
  'ReceiptStateUnknownException',
  'Связь с ККТ прервалась во время печати чека. Проверьте, вышел ли чек, прежде чем повторять.',
);

const KINDS = { FRException, FRDriverException, NativeLibraryError };
const SINGLES: Record<string, FRException> = {
  DeviceNotFound,
  ShiftExceeds24Hours,
  ShiftAlreadyClosedException,
  OutOfPaperException,
  UnregisteredTaxationTypeException,
  TaxationTypesNotReceivedOnConnectException,
  InvalidVatException,
  ProviderNotFoundException,
  DriverNotFoundException,
  ReceiptStateUnknownException,
};

const MARKER = 'fiscal-error:';

/** Carries a fiscal error over the bus as text, so that it keeps its kind. */
export const FRExceptionSerializer = {
  toString(error: unknown): string | undefined {
    if (!(error instanceof FRException)) return undefined;
    const { name: kind, message } = error;
    return (
      MARKER + JSON.stringify({ kind, message, code: error instanceof NativeLibraryError ? error.code : undefined })
    );
  },

  /** A single error comes back as this process's own value. */
  fromString(text: string): FRException | undefined {
    if (!text.startsWith(MARKER)) return undefined;
    const { kind, message, code } = JSON.parse(text.slice(MARKER.length));
    if (kind === 'NativeLibraryError') return new NativeLibraryError(code, message);
    return SINGLES[kind] ?? new (kind === 'FRDriverException' ? FRDriverException : FRException)(message);
  },
};
export type FRExceptionSerializer = typeof FRExceptionSerializer;

/** Whether a register that failed so may still be printing: it gave no reason, only silence. */
export const mayBePrinting = (failure: unknown): boolean =>
  !(failure instanceof FRException) ||
  failure === ReceiptStateUnknownException ||
  // One maker's library says it with a code of its own.
  failure.message === DeviceNotFound.message;

/** The error of this name, for whoever chooses one by text. */
export function fiscalErrorByName(name: string): FRException {
  return SINGLES[name] ?? new FRDriverException(name);
}

/** Other bundles of the process read the kinds from the global object. */
export function installFiscalErrors(): void {
  Object.assign(globalThis, KINDS, SINGLES, { FRExceptionSerializer });
}
