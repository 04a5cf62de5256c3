import { reinterpretUntilZeros } from '#shared/utils/objects.ts';
import type { MData } from './library.ts';

const ETX = 0x03;
const FS = 0x1c;
const HEAD_LENGTH = 6;
const separator = String.fromCharCode(FS);

/** The decoded answer of a settings table; the register's own error code is told, not raised. */
export interface PiritResponse {
  id: number;
  cmdCode: string;
  errorCode: string;
  data: string[];
}

const upperHalf = new TextDecoder('ibm866').decode(Uint8Array.from({ length: 128 }, (_, index) => 128 + index));
/** By code. The platform's decoder takes the lower half's control characters, which part the fields, for others. */
const CHARACTERS = [...Array.from({ length: 128 }, (_, code) => String.fromCharCode(code)), ...upperHalf];
const CODES = new Map(CHARACTERS.map((character, code) => [character, code]));

const decode = (bytes: Uint8Array): string => Array.from(bytes, (code) => CHARACTERS[code]).join('');

/** What names and goods are often written with, and the code page lacks. */
const SIMILAR: Readonly<Record<string, string>> = {
  '«': '"',
  '»': '"',
  '„': '"',
  '“': '"',
  '”': '"',
  '’': "'",
  '–': '-',
  '—': '-',
};

/** A text for the library: a byte a character, "?" for those that the register can't print, and a zero at its end. */
export const encodeString = (text: string): Buffer =>
  Buffer.from([...Array.from(text, (character) => CODES.get(SIMILAR[character] ?? character) ?? 0x3f), 0]);

/** The given number of bytes, or those before the first zero. */
export const decodeWithEncoding = (bytes: Uint8Array, length?: number): string =>
  decode(length === undefined ? reinterpretUntilZeros(bytes) : bytes.subarray(0, length));

const dataToString = ({ data, dataLength }: MData, between = ' '): string =>
  decodeWithEncoding(data, dataLength).replaceAll(separator, between).replaceAll(String.fromCharCode(ETX), '');

/** What stands between the first and the last separator: neither the packet's head nor its checksum. */
export function dataToStringArray(answer: MData, between = ' '): string[] {
  const inner = dataToString(answer, between).split(between).slice(1, -1);
  return inner.length > 0 ? inner : [''];
}

export function dataToPiritResponse(answer: MData | undefined): PiritResponse {
  const bytes = answer?.data?.subarray(0, answer.dataLength) ?? new Uint8Array();
  if (bytes.length <= HEAD_LENGTH) return { id: 0, cmdCode: '', errorCode: '', data: [] };
  const end = bytes.indexOf(ETX, HEAD_LENGTH);
  const payload = bytes.subarray(HEAD_LENGTH, end === -1 ? undefined : end);
  const ascii = (from: number) => String.fromCharCode(...bytes.subarray(from, from + 2));
  return {
    id: bytes[1]!,
    cmdCode: ascii(2),
    errorCode: ascii(4),
    data: payload.includes(FS) ? decode(payload).split(separator).filter(Boolean) : [],
  };
}
