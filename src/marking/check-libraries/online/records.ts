import type { MarkingCode } from '#shared/domain/check-results.ts';
import { flag, list, nullable, optional, type ReadBy, record, text, whole } from '#shared/utils/json.ts';

/** What the true API says of one code. */
const readMarkingCode = record({
  cis: text,
  valid: flag,
  verified: flag,
  found: flag,
  realizable: flag,
  utilised: flag,
  groupIds: nullable(list(whole)),
  isBlocked: optional(flag, false),
  expireDate: nullable(text),
  isTracking: optional(flag, false),
  sold: optional(flag, false),
  producerInn: nullable(text),
  grayZone: nullable(flag),
  innerUnitCount: nullable(whole),
  mrp: nullable(whole),
  // A code without this field is ours.
  isOwner: optional(flag, true),
});
export type ChestnyZnakMarkingCode = ReadBy<typeof readMarkingCode>;

export const readCheckAnswer = record({ codes: list(readMarkingCode), reqId: text, reqTimestamp: whole });
export type ChestnyZnakMarkingCodeResult = ReadBy<typeof readCheckAnswer>;

/** An error answer of the marking system itself; a proxy's page has neither field. */
export const readErrorAnswer = record({ code: nullable(whole), description: nullable(text) });

export const readHosts = record({ hosts: nullable(list(record({ host: nullable(text) }))) });

export function writeCheckRequest(codes: readonly string[], fiscalDriveNumber: string | undefined): string {
  return JSON.stringify({ codes, fiscalDriveNumber: fiscalDriveNumber || undefined });
}

/** The verdicts drawn from one answer. */
export interface MarksCheckResultList {
  marks: MarkingCode[];
  reqId: string;
  reqTimestamp: number;
}
