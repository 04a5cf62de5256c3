import { COUNTRIES, findCountry } from '../country.ts';
import { Decimal } from '../decimal.ts';
import { MarkType } from '../goods.ts';
import {
  type MarkEditorError,
  type MarkEditorOptions,
  type MarkReader,
  validateMarkWithCustomValidateByType,
} from './editor-rules.ts';
import {
  getGtinByCountry,
  getGtinWithSerialByCountry,
  getSerialByCountry,
  getWeightByCountry,
  validateCodeByType,
} from './parser.ts';
import { getMrc, parseSingleTobaccoPack, validateGroupTobaccoPack, validateSingleTobaccoPack } from './tobacco.ts';
import { hasIdentifiers } from './tracking/tags.ts';

export interface MarksService {
  updateCountryInstance(nextCountry: string): void;
  validateMarkByType(code: string, markType: MarkType): boolean;
  getGtin(code: string): string | undefined;
  getSerial(code: string): string | undefined;
  validateMark(code: string, options: MarkEditorOptions, marks?: readonly string[]): MarkEditorError | undefined;
  getMrc(code: string, markType: MarkType): Decimal;
  getGtinWithSerial(code: string): string | undefined;
  /** Net weight in kilograms. */
  getWeight(code: string): number | undefined;
}

function createMarksService(country: string): MarksService {
  const { codes: rules, tobaccoCodes } = findCountry(country) ?? COUNTRIES.ru;
  const rulesOf = (markType: MarkType) => (markType === MarkType.TOBACCO ? tobaccoCodes : rules);
  const reader: MarkReader = {
    validateMarkByType: (code, markType) => validateCodeByType(code, markType, rulesOf(markType)),
    isSamePiece,
    // In place of the price an Uzbek tobacco code has a longer key, and a carton's code that was cut short its serial number.
    getMrc: (code, markType) =>
      tobaccoCodes === 'uz' || (hasIdentifiers(code) && validateSingleTobaccoPack(code))
        ? new Decimal(0)
        : getMrc(code, markType),
    // What looks like a Russian carton is a single pack there.
    isTobaccoCarton: (code) => rulesOf(MarkType.TOBACCO) === 'ru' && validateGroupTobaccoPack(code),
  };
  return {
    updateCountryInstance: (nextCountry) => void Object.assign(marksService, createMarksService(nextCountry)),
    validateMarkByType: reader.validateMarkByType,
    getGtin: (code) => getGtinByCountry(code, rules) ?? undefined,
    getSerial: (code) => getSerialByCountry(code, rules) ?? undefined,
    validateMark: (code, options, marks = []) => validateMarkWithCustomValidateByType(code, options, marks, reader),
    getMrc: reader.getMrc,
    getGtinWithSerial: (code) => getGtinWithSerialByCountry(code, rules) ?? undefined,
    getWeight: (code) => getWeightByCountry(code, rules) ?? undefined,
  };
}

/** The marking codes of the country in force: every holder of this one object sees a change of country. */
export const marksService = createMarksService('ru');

/** GTIN and serial as one text that is also a code's beginning, unlike the service's, which is for people. */
export function getGtinWithSerial(code: string): string | null {
  const { gtin, serial } = parseSingleTobaccoPack(code)?.groups ?? {};
  if (gtin && serial) return `${gtin}${serial}`;
  const parsed = { gtin: marksService.getGtin(code), serial: marksService.getSerial(code) };
  return parsed.gtin && parsed.serial ? `01${parsed.gtin}21${parsed.serial}` : null;
}

/** Whether two codes name one piece: scanners differ in what they read behind the serial number. */
export function isSamePiece(one: string, other: string): boolean {
  const piece = marksService.getGtinWithSerial(one);
  return one === other || (piece !== undefined && piece === marksService.getGtinWithSerial(other));
}
