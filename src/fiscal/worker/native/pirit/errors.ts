/*
 * Turns a result code of the register's library into an exception. checkError lets 0 pass and
 * looks other codes up in a table of ready exceptions and fixed texts. For a code outside it, the
 * caller's callback fetches the extended answer, from which extendedText takes the message, or
 * falls back to the text kept for the code.
 */
import {
  DeviceNotFound,
  type FRException,
  NativeLibraryError,
  OutOfPaperException,
  ShiftExceeds24Hours,
} from '../../../errors.ts';
import { PIRIT_ERROR_CODES } from '../../../pirit-codes.ts';
import { ERROR_TEXTS } from '../../pirit/codes.ts';
import { decodeWithEncoding } from './answers.ts';
import type { MData } from './library.ts';

/** How much of the extended text is read. */
const TEXT_LIMIT = 256;
const FS = 0x1c;
const NO_ERRORS = 'Ошибок не было';

/**
 * An exception here is thrown as it stands; a string becomes the message of a NativeLibraryError
 * that carries the code.
 */
const RAISED: Readonly<Record<number, FRException | string>> = {
  [PIRIT_ERROR_CODES.PORT_OPEN_FAILED]: DeviceNotFound,
  [PIRIT_ERROR_CODES.CONNECTION_LOST]: DeviceNotFound,
  [PIRIT_ERROR_CODES.CURRENT_SHIFT_MORE_THAN_24_HOURS]: ShiftExceeds24Hours,
  [PIRIT_ERROR_CODES.SHIFT_DURATION_MORE_THAN_24_HOURS]: ShiftExceeds24Hours,
  [PIRIT_ERROR_CODES.END_OF_PAPER]: OutOfPaperException,
  [PIRIT_ERROR_CODES.PRINTER_NOT_READY]: OutOfPaperException,
  [PIRIT_ERROR_CODES.NO_CONNECTION_WITH_FN]: 'Нет соединения с ФН',
  [PIRIT_ERROR_CODES.DATA_SENT_INCOMPLETELY]: 'Данные отправлены не полностью',
};

export const formatErrorMessageByCode = (code: number): string => ERROR_TEXTS[code] ?? `Ошибка ККТ ${code}`;

/** Throws what a result code means; where that takes the register's own words, they are read. */
export function checkError(code: number, readExtended: () => MData | undefined): void {
  if (code === 0) return;
  const known = RAISED[code];
  if (typeof known === 'object') throw known;
  // `??` calls readExtended only for codes outside the table, so a code with a fixed text costs no
  // further request.
  throw new NativeLibraryError(code, known ?? extendedText(code, readExtended()));
}

function extendedText(code: number, answer: MData | undefined): string {
  // No answer at all also lands here, as undefined is not 0; the message then ends in an empty
  // string.
  if (answer?.errCode !== 0) {
    const failed = answer?.errCode;
    throw new NativeLibraryError(failed, `Не удалось прочитать данные об ошибке : ${failed ?? ''}`);
  }
  const bytes = answer.data.subarray(0, Math.min(answer.dataLength, TEXT_LIMIT));
  // Separators become underscores so that the pattern below can count parts: A, B, C and D arrive
  // as "A_B_C_D".
  const text = decodeWithEncoding(bytes.map((byte) => (byte === FS ? 0x5f : byte)));
  // Four parts that say something: anything less is no description.
  const isWhole = /^[^\n\r]+_[^\n\r]+_[^\n\r]+_[^\n\r]+$/.test(text);
  return isWhole && !text.includes(NO_ERRORS) ? text : formatErrorMessageByCode(code);
}
