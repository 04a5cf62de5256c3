import { findReceipt, isOfAnother } from '#fiscal/find-receipt.ts';
import type { MemoryState } from '#fiscal/records.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { Journal } from '../../journal/journal.ts';
import { answerNotice, findLeftReceipt, type ReceiptLeft } from '../../journal/notices.ts';

/** What the cashier was wrong about: a receipt too many by its number, null for a missing one; else nothing. */
function errorOf({ former, sum }: ReceiptLeft, memory: MemoryState): string | null | undefined {
  if (former.isSeen) return findReceipt(former, memory) === 'absent' ? null : undefined;
  const { lastReceipt: last } = memory;
  if (!last?.sum || last.fiscalSign === former.lastReceipt?.fiscalSign) return undefined;
  return toKopecks(last.sum) === sum ? last.fiscalDocumentNumber : undefined;
}

/**
 * Looks in a fiscal register that answers again for the receipts over which it had broken down; true where the cashier has to
 * hear of one.
 */
export async function findLeftReceipts(
  journal: Pick<Journal, 'notices' | 'commit'>,
  recall: () => Promise<MemoryState>,
): Promise<boolean> {
  const left = (await journal.notices()).filter((notice) => notice.kind === 'receipt-left');
  const untold = left.filter(({ number }) => number === undefined);
  if (untold.length === 0) return false;
  const memory = await recall();
  const own = untold.filter(({ former }) => !isOfAnother(former, memory));
  const errors = own.map((notice) => ({ id: notice.id, error: errorOf(notice, memory) }));
  await journal.commit(
    ...errors.map(({ id, error }) => (error === undefined ? answerNotice(id) : findLeftReceipt(id, error))),
  );
  return errors.some(({ error }) => error !== undefined);
}
