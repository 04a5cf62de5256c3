import type { FiscalReceiptRecord, ReceiptResult } from '#fiscal/records.ts';
import { logger } from '#shared/logger/logger.ts';
import type { SendToRegister } from './fr-driver-manager.ts';
import type { RegisterAnswer, SaleEdges } from './play-sale.ts';

interface Register {
  readonly send: SendToRegister;
  print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
  getCashier(): { readonly name: string };
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
}

/** The fiscal register as a sale speaks to it. */
export function createRegisterEdge(register: Register): SaleEdges['register'] {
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
        await send('ensureShift', { cashier: getCashier() });
        return send('memstate');
      }),
    print: (record) => answer(() => print(record)),
    recall: () => answer(() => send('memstate')),
  };
}
