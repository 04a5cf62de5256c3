import { type Kopecks, toUnitsText } from '#shared/domain/money.ts';
import { toPenny } from '#shared/format/price.ts';
import { calculateCheck } from './distribute.ts';
import {
  type DiscountCheck,
  type DiscountCheckResult,
  type DiscountPosition,
  type DiscountResultLine,
  mapToCheck,
  orderLinesByIds,
} from './lines.ts';

/** The discount engine: a check as JSON text in, the result or `{ "error": { "code", "message" } }` as JSON text out. */
export interface DiscountLib2 {
  /** Spreads the check's discount over its positions. */
  calculate(json: string): string;
  /** Answers the check as it stands. */
  mapToCheck(json: string): string;
}

/** A position of a check; its amounts are currency units. */
export interface CheckPosition {
  Id: string;
  /** For a quantity of 1. */
  Price: number;
  Count: number;
  /** For the whole position. */
  Discount: number;
  /** Takes no share of the check's discount. */
  IsDiscountProhibited?: boolean;
}

/** A line of the answer: where no single price gives a position's sum, it has two. */
export interface CheckLine {
  Id: string;
  /** After all discounts. */
  Price: number;
  Count: number;
  Amount: number;
}

type Fields = Record<string, unknown>;

function readFields(value: unknown, what: string): Fields {
  if (typeof value !== 'object' || value === null) throw new Error(`${what} must be an object`);
  return value as Fields;
}

/** A field by its name in any case of letters. */
function field(fields: Fields, name: string): unknown {
  if (Object.hasOwn(fields, name)) return fields[name];
  const key = Object.keys(fields).find((other) => other.toLowerCase() === name.toLowerCase());
  return key && fields[key];
}

function readNumber(fields: Fields, name: string, what: string): number {
  const value = field(fields, name);
  if (typeof value !== 'number') throw new Error(`${what}: ${name} must be a number`);
  return value;
}

/** Currency units, rounded to kopecks from the binary value. */
function readAmount(fields: Fields, name: string, what: string): Kopecks {
  return toPenny(readNumber(fields, name, what));
}

function readPosition(value: unknown, index: number): DiscountPosition {
  const what = `Position ${index}`;
  const fields = readFields(value, what);
  const id = field(fields, 'Id');
  if (typeof id !== 'string') throw new Error(`${what}: Id must be a string`);
  const prohibited = field(fields, 'IsDiscountProhibited') ?? false;
  if (typeof prohibited !== 'boolean') throw new Error(`${what}: IsDiscountProhibited must be true or false`);
  return {
    Id: id,
    Price: readAmount(fields, 'Price', what),
    Count: readNumber(fields, 'Count', what),
    Discount: readAmount(fields, 'Discount', what),
    IsDiscountProhibited: prohibited,
  };
}

function readCheck(json: string): DiscountCheck {
  const check = readFields(JSON.parse(json), 'Check');
  const positions = field(check, 'Positions');
  if (!Array.isArray(positions)) throw new Error('Check: Positions must be a list');
  return { Discount: readAmount(check, 'Discount', 'Check'), Positions: positions.map(readPosition) };
}

// Amounts are written as they are read aloud: 12.50 keeps its zero.
const writeLine = ({ Id, Price, Count, Amount, IsDiscountProhibited }: DiscountResultLine) =>
  `{"Id":${JSON.stringify(Id)},"Price":${toUnitsText(Price)},"Count":${Count},"Amount":${toUnitsText(Amount)},` +
  `"Extra":0,"IsDiscountProhibited":${IsDiscountProhibited}}`;

const writeResult = ({ Lines, Sum, SumBeforeDiscount, DiscountRatio }: DiscountCheckResult) =>
  `{"Lines":[${Lines.map(writeLine).join()}],"Sum":${toUnitsText(Sum)},` +
  `"SumBeforeDiscount":${toUnitsText(SumBeforeDiscount)},"DiscountRatio":${DiscountRatio}}`;

function errorJson(code: 'INVALID_CHECK' | 'CALCULATION_ERROR', failure: unknown): string {
  const message = failure instanceof Error ? failure.message : String(failure);
  console.error(message);
  return `{"error": {"code": ${JSON.stringify(code)}, "message": ${JSON.stringify(message)}}}`;
}

function answer(json: string, calculation: (check: DiscountCheck) => DiscountCheckResult): string {
  let check: DiscountCheck;
  try {
    check = readCheck(json);
  } catch (failure) {
    return errorJson('INVALID_CHECK', failure);
  }
  try {
    const result = calculation(check);
    const ids = check.Positions.map(({ Id }) => Id);
    return writeResult({ ...result, Lines: orderLinesByIds(result.Lines, ids) });
  } catch (failure) {
    return errorJson('CALCULATION_ERROR', failure);
  }
}

export const discountLib2: DiscountLib2 = {
  calculate: (json) => answer(json, calculateCheck),
  mapToCheck: (json) => answer(json, mapToCheck),
};

Object.assign(globalThis, { discountLib2 });
