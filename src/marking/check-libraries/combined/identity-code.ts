import { GS } from '#shared/domain/marks/code-text.ts';
import { parseSingleTobaccoPack } from '#shared/domain/marks/tobacco.ts';

/** The mark without the group separator that scanners put in front. */
export function clearedFirstGSSymbol(mark: string): string {
  return mark.startsWith(GS) ? mark.slice(1) : mark;
}

/** What names the item within its code: the local module is asked about this. */
export function markingCodeToIdentityCode(mark: string): string {
  // First, for a carton's 25 characters also look like a single pack.
  if (/^01\d{14}21/.test(mark)) return mark.split(GS)[0] ?? mark;
  const { gtin, serial } = parseSingleTobaccoPack(mark)?.groups ?? {};
  return gtin && serial ? gtin + serial : mark;
}

/** Whether the module speaks of this mark; it may answer with the whole code or with what names the item. */
export function isEqualMarkingCode(cis: string, mark: string): boolean {
  const identity = (code: string) => markingCodeToIdentityCode(clearedFirstGSSymbol(code));
  return cis !== '' && identity(cis) === identity(mark);
}
