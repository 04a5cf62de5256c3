import { createTxt } from '../texts/texts.ts';

// Names are set as texts throughout: minified class names would reach users and reports.

const errorsTxt = createTxt({
  ru: {
    'errors.printer': 'Не удалось напечатать чек. Проверьте принтер и напечатайте чек ещё раз.',
    'errors.shift-not-found': 'Смена не найдена. Откройте смену и повторите операцию.',
  },
  uz: {
    'errors.printer': 'Chekni chop etib boʻlmadi. Printerni tekshiring va chekni qayta chop eting.',
    'errors.shift-not-found': 'Smena topilmadi. Smenani oching va amalni takrorlang.',
  },
});

/** A sale could not be split over its tax systems; these keep the standard name. */
export class TaxSystemHelperException extends Error {}
export class RequiredSumByTaxValueException extends TaxSystemHelperException {}
export class DiscountAmountByTaxValueException extends TaxSystemHelperException {}
export class PaidSumByTaxValueException extends TaxSystemHelperException {}
export class UnhandledPaidSumType extends TaxSystemHelperException {}

export class UnknownError extends Error {
  override name = 'UnknownError';
}

/** A failure of the Uzbek fiscal module. */
export class UzposError extends Error {
  override name = 'UzposError';
  code: string;

  constructor(code: string, msg: string) {
    super(msg);
    this.code = code;
  }

  /** The text for the cashier, which callers may put into words of their own. */
  get msg(): string {
    return this.message;
  }

  set msg(text: string) {
    this.message = text;
  }
}

export class KaspiError extends Error {
  override name = 'KaspiError';
}

export class UnitodiError extends Error {
  override name = 'UnitodiError';
}

export class PrinterPrintException extends Error {
  override name = 'PrinterPrintException';

  constructor() {
    super(errorsTxt('errors.printer'));
  }
}

export class ShiftNotFoundException extends Error {
  override name = 'ShiftNotFoundException';

  constructor() {
    super(errorsTxt('errors.shift-not-found'));
  }
}

/** All of them, as the sales application tells them apart. */
export const applicationExceptions = {
  TaxSystemHelperException,
  RequiredSumByTaxValueException,
  DiscountAmountByTaxValueException,
  PaidSumByTaxValueException,
  UnhandledPaidSumType,
  UnknownError,
  UzposError,
  KaspiError,
  UnitodiError,
  PrinterPrintException,
  ShiftNotFoundException,
};

Object.assign(globalThis, { applicationExceptions });
