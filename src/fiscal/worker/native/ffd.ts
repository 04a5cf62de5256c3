import { InvalidVatException } from '../../errors.ts';
import type { FiscalPaymentItemType, Vat } from '../../records.ts';
import type { DocumentLine } from '../register/lines.ts';

// The numbers that the fiscal data format gives to what stands on a receipt.

export const SETTLEMENT_NUMBERS: Record<DocumentLine['settlement'], number> = {
  'full-prepayment': 1,
  prepayment: 2,
  full: 4,
};

/** What is sold, and the same with a marking code. */
const PAYMENT_OBJECTS: Record<FiscalPaymentItemType, readonly [plain: number, marked: number]> = {
  commodity: [1, 33],
  excise: [2, 31],
  commodityWithMarking: [33, 33],
  exciseWithMarking: [31, 31],
  job: [3, 3],
  service: [4, 4],
  intellectualActivity: [9, 9],
  payment: [10, 10],
  composite: [12, 12],
  another: [13, 13],
};
export const paymentObjectNumber = ({ kind, isMarked }: DocumentLine): number =>
  PAYMENT_OBJECTS[kind][isMarked ? 1 : 0];

/** The rate of a sale or return, and the calculated one of a prepayment. */
const VATS: Record<Vat, readonly [rate: number, onPrepayment: number]> = {
  Vat20: [1, 3],
  Vat18: [1, 3],
  Vat10: [2, 4],
  Vat120: [3, 3],
  Vat118: [3, 3],
  Vat110: [4, 4],
  Vat0: [5, 5],
  NoVat: [6, 6],
  Vat5: [7, 9],
  Vat7: [8, 10],
  Vat22: [11, 12],
  Vat122: [12, 12],
};
export const vatNumber = (line: DocumentLine): number => vatOf(VATS, line);

/** What a register calls the rate of a line; it knows none of other countries. */
export function vatOf<Name>(rates: Record<Vat, readonly [rate: Name, onPrepayment: Name]>, line: DocumentLine): Name {
  const { vat, settlement } = line;
  if (typeof vat === 'number') throw InvalidVatException;
  return rates[vat][settlement === 'full' ? 0 : 1];
}

const UNITS: Readonly<Record<string, number>> = {
  шт: 0,
  г: 10,
  кг: 11,
  т: 12,
  см: 20,
  дм: 21,
  м: 22,
  см2: 30,
  дм2: 31,
  м2: 32,
  'см3; мл': 40,
  'л; дм3': 41,
  м3: 42,
  'киловатт час': 50,
  гигакалория: 51,
  'сут; дн': 70,
  ч: 71,
  мин: 72,
  с: 73,
  килобайт: 80,
  мегабайт: 81,
  гигабайт: 82,
  терабайт: 83,
};
const OTHER_UNIT = 255;
export const unitNumber = (uom = 'шт'): number => (Object.hasOwn(UNITS, uom) ? UNITS[uom]! : OTHER_UNIT);

/** What is sold of a marked pack: "5/20". Before the format 1.20 a receipt has no place for it. */
export const partOfPack = (quantity: number | string, packSize: number | string) => `${quantity}/${packSize}`;
