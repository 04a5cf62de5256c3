/*
 * Holds the tables that turn the worker's own names for receipt types, settlements, tax systems,
 * VAT rates, units and kinds of goods into the codes of the Viki service. Tax systems, VAT and
 * goods go through one strict lookup that throws on an unknown key, whereas an unknown unit
 * quietly becomes the default one. Receipt types and settlements are indexed directly, as their
 * keys are checked by the compiler.
 */
import { DEFAULT_UOM } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { InvalidVatException, UnregisteredTaxationTypeException } from '../../errors.ts';
import type { FiscalPaymentItemType, Vat } from '../../records.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { DocumentLine } from '../register/lines.ts';

/** The row of a table; a value from outside may have none. */
function lookUp<Value>(
  table: Readonly<Record<string, Value>>,
  key: string | undefined,
  failure: Error | string,
): Value {
  // Only own keys count: 'constructor' would otherwise find a member inherited from
  // Object.prototype.
  if (key === undefined || !Object.hasOwn(table, key)) {
    // A text gets the offending key appended, as in "Неизвестный тип позиции x"; a ready error is
    // thrown as it is.
    throw typeof failure === 'string' ? new Error(`${failure} ${key}`) : failure;
  }
  return table[key]!;
}

/**
 * The satisfies clause stops compilation when a document type has no row here.
 */
export const RECEIPT_TYPES = {
  sale: 'SALE',
  return: 'REFUND',
  expense: 'OUTFLOW',
} as const satisfies Record<ReceiptDocument['type'], string>;

export const CALCULATION_TYPES = {
  full: 'PAYMENT_FULL',
  prepayment: 'PREPAYMENT',
  'full-prepayment': 'PREPAYMENT_FULL',
} as const satisfies Record<DocumentLine['settlement'], string>;

const TAXATION_TYPES: Record<FiscalTaxationType, string | undefined> = {
  osn: 'TOTAL',
  usnIncome: 'SIMPLIFIED_INCOME',
  usnIncomeOutcome: 'SIMPLIFIED_INCOME_EXPENSE',
  esn: 'SINGLE_AGRICULTURAL',
  patent: 'PATENT',
  // Abolished: no register takes it any more.
  envd: undefined,
};
/**
 * Two refusals: a name outside the table fails in the lookup, and a listed one without a code,
 * envd, fails on the next check.
 */
export function mapTaxationType(taxationType: string): string {
  const code = lookUp(TAXATION_TYPES, taxationType, 'Неизвестная система налогообложения');
  if (!code) throw UnregisteredTaxationTypeException;
  return code;
}

/** The code on a sale or return, and the calculated rate on a prepayment. */
const VATS: Record<Vat, [code: string, onPrepayment: string]> = {
  NoVat: ['NDS_NO', 'NDS_NO'],
  Vat0: ['NDS_0', 'NDS_0'],
  Vat5: ['NDS_5', 'NDS_5_105'],
  Vat7: ['NDS_7', 'NDS_7_107'],
  Vat10: ['NDS_10', 'NDS_10_110'],
  Vat18: ['NDS_20', 'NDS_20_120'],
  Vat20: ['NDS_20', 'NDS_20_120'],
  Vat22: ['NDS_22', 'NDS_22_122'],
  Vat110: ['NDS_10_110', 'NDS_10_110'],
  Vat118: ['NDS_20_120', 'NDS_20_120'],
  Vat120: ['NDS_20_120', 'NDS_20_120'],
  Vat122: ['NDS_22_122', 'NDS_22_122'],
};
/**
 * A bare number such as 12 becomes the key '12', which no row has, so it ends in
 * InvalidVatException.
 */
export const mapVat = (vat: Vat | number, isPrepayment: boolean): string =>
  lookUp(VATS, String(vat), InvalidVatException)[isPrepayment ? 1 : 0];

const MEASURES: Readonly<Record<string, string>> = {
  шт: 'шт.',
  г: 'г',
  кг: 'кг',
  т: 'т',
  см: 'см',
  дм: 'дм',
  м: 'м',
  см2: 'кв. с',
  дм2: 'кв. д',
  м2: 'кв. м',
  'см3; мл': 'мл',
  'л; дм3': 'л',
  м3: 'куб.',
  'киловатт час': 'кВт-ч',
  гигакалория: 'Гкал',
  'сут; дн': 'сутки',
  ч: 'час',
  мин: 'мин',
  с: 'с',
  килобайт: 'Кбайт',
  мегабайт: 'Мбайт',
  гигабайт: 'Гбайт',
  терабайт: 'Тбайт',
};
/**
 * DEFAULT_UOM must itself be a key of the table: the exclamation mark would hide an undefined
 * result from the compiler.
 */
export const mapMeasure = (uom: string | undefined): string =>
  MEASURES[uom !== undefined && Object.hasOwn(MEASURES, uom) ? uom : DEFAULT_UOM]!;

/**
 * The second code is for goods under marking. Kinds that already say so, and services or works,
 * repeat the same code, so the flag changes only commodity and excise.
 */
const PAYMENT_ITEM_TYPES: Record<FiscalPaymentItemType, [code: string, marked: string]> = {
  commodity: ['GOODS', 'GOODS_CODE_MARK'],
  excise: ['EXCISABLE', 'EXCISABLE_CODE_MARK'],
  commodityWithMarking: ['GOODS_CODE_MARK', 'GOODS_CODE_MARK'],
  exciseWithMarking: ['EXCISABLE_CODE_MARK', 'EXCISABLE_CODE_MARK'],
  service: ['SERVICE', 'SERVICE'],
  job: ['JOB', 'JOB'],
  intellectualActivity: ['RID', 'RID'],
  composite: ['ANOTHER', 'ANOTHER'],
  another: ['ANOTHER', 'ANOTHER'],
  payment: ['PAYMENT', 'PAYMENT'],
};
export const mapPaymentItemType = (paymentItemType: string | undefined, marked: boolean): string =>
  lookUp(PAYMENT_ITEM_TYPES, paymentItemType, 'Неизвестный тип позиции')[marked ? 1 : 0];
