import { findReceipt, isOfAnother } from '#fiscal/find-receipt.ts';
import type { MemoryState } from '#fiscal/records.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { joined } from '#shared/utils/turns.ts';
import type { Journal } from '../../journal/journal.ts';
import { answerNotice, findLeftReceipt, type ReceiptLeft } from '../../journal/notices.ts';

/** Milliseconds between two questions to a fiscal register that is silent. */
const PAUSE = 5000;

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

/** Finds out what has become of receipts over which a fiscal register has broken down, once that answers. */
export function createLeftReceipts(
  journal: Pick<Journal, 'notices' | 'commit'>,
  recall: () => Promise<MemoryState>,
  onFound: () => void,
) {
  let isAsking = false;
  async function find(read: () => Promise<MemoryState>) {
    if (await findLeftReceipts(journal, read)) onFound();
  }
  return {
    /** Asks until the fiscal register answers. */
    ask: joined(async (): Promise<void> => {
      for (isAsking = true; isAsking; ) {
        try {
          await find(recall);
          isAsking = false;
        } catch (failure) {
          logger.info('ККТ не сказала, вышел ли на ней прежний чек', failure);
          await delay(PAUSE);
        }
      }
    }),
    /** The next receipt covers what the fiscal register tells of the last one. */
    hear(memory: MemoryState): void {
      if (!isAsking) return;
      const read = async () => memory;
      runInBackground(find(read), 'Прежний чек не найден');
    },
  };
}
