import { isOfAnother } from '#fiscal/find-receipt.ts';
import type { MemoryState } from '#fiscal/records.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { Journal } from '../../journal/journal.ts';
import { answerNotice, findLeftReceipt } from '../../journal/notices.ts';

/** Looks in a fiscal register that is connected again for the receipts over which it had broken down. */
export async function findLeftReceipts(
  journal: Pick<Journal, 'notices' | 'commit'>,
  memory: MemoryState,
): Promise<void> {
  const left = (await journal.notices()).filter((notice) => notice.kind === 'receipt-left');
  const own = left.filter(({ former, number }) => number === undefined && !isOfAnother(former, memory));
  if (own.length === 0) return;
  const { lastReceipt: last } = memory;
  const told = own.map(({ id, sum, former }) => {
    const isThere = last?.sum && last.fiscalSign !== former.lastReceipt?.fiscalSign && toKopecks(last.sum) === sum;
    return isThere ? findLeftReceipt(id, last.fiscalDocumentNumber) : answerNotice(id);
  });
  await journal.commit(...told);
}
