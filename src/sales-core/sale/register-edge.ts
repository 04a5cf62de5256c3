/*
 * Turns the register's commands into the answers a sale works with. Each operation runs inside
 * `answer`, so a failure comes back as a value with advice for the cashier instead of a rejection.
 * What was printed last is read from the register's own memory, not remembered here.
 */
import type { FiscalReceiptRecord, MemoryState, ReceiptResult } from '#fiscal/records.ts';
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import { logger } from '#shared/logger/logger.ts';
import type { SendToRegister } from '../managers/fr-driver-manager.ts';
import type { FiscalData } from './plan-sale.ts';
import type { RegisterAnswer, SaleEdges } from './play-sale.ts';
import type { LastDocument } from './sale.ts';

interface Register {
  readonly send: SendToRegister;
  print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
  getCashier(): { readonly name: string };
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
}

const NO_SUM = 0 as Kopecks;

/**
 * If the memory is at document 120 and the last receipt is 119, the answer is number 120 with a
 * zero total. With no last receipt the comparison is against NaN, which ends the same way.
 */
function toLastDocument({ documentNumber, lastReceipt }: MemoryState): LastDocument {
  // Another kind of document: no receipt has its sum.
  if (Number(lastReceipt?.fiscalDocumentNumber) !== documentNumber) return { number: documentNumber, total: NO_SUM };
  // An undefined total means that the receipt is the last document but its sum isn't known, which
  // differs from zero.
  return { number: documentNumber, total: lastReceipt?.sum === undefined ? undefined : toKopecks(lastReceipt.sum) };
}

/** The fiscal register as a sale speaks to it. */
export function createRegisterEdge(
  register: Register,
): SaleEdges<FiscalReceiptRecord, FiscalData, unknown>['register'] {
  const { send, print, getCashier, explain } = register;

  async function answer<T>(work: () => Promise<T>): Promise<RegisterAnswer<T>> {
    try {
      return { kind: 'answered', value: await work() };
    } catch (failure) {
      logger.error('ККТ не выполнила команду продажи', failure);
      return { kind: 'failed', advice: explain(failure) };
    }
  }

  return {
    prepare: () =>
      answer(async () => {
        // Comes before the reading, so that the number already counts whatever this step adds to
        // the memory.
        await send('ensureShift', { cashier: getCashier() });
        return toLastDocument(await send('memstate'));
      }),
    lastDocument: () => answer(async () => toLastDocument(await send('memstate'))),
    print: (record) => answer(() => print(record)),
    recall: () =>
      answer(async () => {
        const { lastReceipt, fiscalParams } = await send('memstate');
        // Thrown inside `answer`, so the caller gets 'failed' with advice.
        if (!lastReceipt) throw new Error('В памяти ККТ нет последнего чека.');
        return { lastdoc: lastReceipt, fiscalParams };
      }),
  };
}
