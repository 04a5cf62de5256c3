/*
 * Writes the check request and reads the answers of the service, checking their shape on the way.
 * The readers are built from small ones, and the types are derived from them, so a field changed
 * in a reader changes its type too. Both protocol versions end in the same ESPPiotResult, and
 * callers needn't know how deep the list lay.
 */
import { flag, list, nullable, optional, type ReadBy, type Reader, record, text, whole } from '#shared/utils/json.ts';

/** Who asks; travels with every check. */
export interface ClientInfo {
  name: string;
  version: string;
  id: string;
  token: string;
}

/**
 * btoa takes only characters up to U+00FF, so the text is first turned into UTF-8 bytes and each
 * byte into one character.
 */
const toBase64 = (plain: string) => btoa(String.fromCharCode(...new TextEncoder().encode(plain)));

export function writeCheckRequest(codes: readonly string[], clientInfo: ClientInfo): string {
  // Both lists hold the same codes in the same order, once encoded and once plain.
  return JSON.stringify({ codes: codes.map(toBase64), cis: codes, client_info: clientInfo });
}

/**
 * Where optional wraps nullable, a missing field gets the default but an explicit null stays null,
 * so users of groupIds must expect both [] and null. A plain flag or text is required: without it
 * the whole answer is unreadable, not just this code.
 */
const readCode = record({
  cis: text,
  found: flag,
  valid: flag,
  verified: flag,
  realizable: flag,
  utilised: flag,
  groupIds: optional(nullable(list(whole)), []),
  expireDate: nullable(text),
  isOwner: nullable(flag),
  isBlocked: nullable(flag),
  isTracking: optional(nullable(flag), false),
  sold: optional(nullable(flag), false),
  mrp: nullable(whole),
  grayZone: nullable(flag),
  innerUnitCount: nullable(whole),
  producerInn: nullable(text),
});
export type ESPCodeTO = ReadBy<typeof readCode>;

const readCodeResponse = record({
  codes: list(readCode),
  isCheckedOffline: optional(nullable(flag), false),
  reqId: text,
  reqTimestamp: whole,
  inst: nullable(text),
  version: nullable(text),
});
export type ESPCodeResponseTO = ReadBy<typeof readCodeResponse>;

/**
 * With both defaults even {} reads as an error, with code 0 and an empty message.
 */
export const readError = record({ code: optional(nullable(whole), 0), message: optional(nullable(text), '') });
type ESPPiotError = ReadBy<typeof readError>;

export type ESPPiotResult =
  { kind: 'Success'; codesResponse: ESPCodeResponseTO[] } | { kind: 'Error'; error: ESPPiotError };

/**
 * The key alone tells success from error, whatever its value. Object(value) === value holds only
 * for objects, which keeps "in" from throwing on null or a plain value; those go to readError
 * instead.
 */
const answer =
  (readCodesResponse: Reader<ESPCodeResponseTO[]>): Reader<ESPPiotResult> =>
  (value, name) =>
    Object(value) === value && 'codesResponse' in (value as object)
      ? { kind: 'Success', codesResponse: readCodesResponse(value, name) }
      : { kind: 'Error', error: readError(value, name) };

const readList = record({ codesResponse: list(readCodeResponse) });
/**
 * The first protocol wraps the list in a second object under the same name, so the name is
 * followed twice.
 */
const readNestedList = record({ codesResponse: readList });

export const readResultV1 = answer((value, name) => readNestedList(value, name).codesResponse.codesResponse);
export const readResultV2 = answer((value, name) => readList(value, name).codesResponse);

export const readStatus = record({ tspiotId: text, kktSerial: text, fnSerial: text, kktInn: text });
/** Which register the service serves. */
export type PiotStatus = ReadBy<typeof readStatus>;
