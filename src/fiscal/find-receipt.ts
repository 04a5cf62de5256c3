import type { FiscalParams, MemoryState } from './records.ts';

/** What tells a register's last receipt from the next one: keep it before a receipt is sent. */
export type ReceiptTrace = Pick<MemoryState, 'documentNumber' | 'lastReceipt'> & {
  readonly fiscalParams?: Pick<FiscalParams, 'fnNumber'>;
};

const storageOf = ({ lastReceipt, fiscalParams }: ReceiptTrace) => fiscalParams?.fnNumber || lastReceipt?.fnNumber;

/** Another register may have taken its place since: that one's memory says nothing of what the first was asked for. */
export function isOfAnother(before: ReceiptTrace, after: ReceiptTrace): boolean {
  const [storage, storageNow] = [storageOf(before), storageOf(after)];
  return Boolean(storage && storageNow) && storage !== storageNow;
}

/**
 * Whether the register has printed the one receipt that it was asked for in between. Only a memory that is wholly as
 * before says that it hasn't; where a number is missing, or others have printed too, somebody has to look at the paper.
 */
export function findReceipt(before: ReceiptTrace, after: ReceiptTrace): 'printed' | 'absent' | 'unclear' {
  const { documentNumber: from, lastReceipt: was } = before;
  const { documentNumber: to, lastReceipt: last } = after;
  if (from === undefined || to === undefined) return 'unclear';
  if (isOfAnother(before, after)) return 'unclear';
  if (!last) return was ? 'unclear' : 'absent';
  const number = Number(last.fiscalDocumentNumber);
  // The register had no receipt yet, or the trace comes from a release that kept the number alone.
  if (!was) return number <= from ? 'absent' : number === from + 1 ? 'printed' : 'unclear';

  const isNew = last.fiscalSign !== was.fiscalSign;
  if (!isNew && last.num === was.num && last.fiscalDocumentNumber === was.fiscalDocumentNumber) return 'absent';
  // Numbers begin anew with each shift. Some registers tell a document number that stays the same.
  const isNext = Number(last.num) === Number(was.num) + 1 || last.num === '1';
  return isNew && isNext && to - from <= 1 ? 'printed' : 'unclear';
}
