/*
 * Turns what the register's commands throw into answers that a sale can act on: answered with a
 * value, or refused or failed with advice for the cashier. Both prepare and recall end in
 * remember, so they give the same kind of memory state, which in Uzbekistan is empty and costs no
 * command.
 */
import type { FiscalReceiptRecord, MemoryState, ReceiptResult } from '#fiscal/records.ts';
import { isRegistered, leavesDoubt } from '#page/bridge/fiscal.ts';
import { logger } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { FiscalData } from '../journal/sale.ts';
import type { SendToRegister } from './fr-driver-manager.ts';
import type { RegisterAnswer, SaleEdges } from './play-sale.ts';

interface Register {
  readonly send: SendToRegister;
  print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
  getCashier(): { readonly name: string };
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
}

/** The module of Uzbekistan remembers no receipt for us: where its answer is lost, the cashier has to look. */
const NO_MEMORY: MemoryState = { fiscalParams: {} };

/**
 * A failure that still means a registered receipt becomes a result without fiscal data, so the
 * sale gets an answer; others go on to be sorted by answer.
 */
function withoutNumbers(failure: unknown): FiscalData {
  if (isRegistered(failure)) return { fiscalParams: {} };
  throw failure;
}

/** The fiscal register as a sale speaks to it. */
export function createRegisterEdge(register: Register): SaleEdges['register'] {
  const { send, print, getCashier, explain } = register;

  async function answer<T>(work: () => Promise<T>): Promise<RegisterAnswer<T>> {
    try {
      return { kind: 'answered', value: await work() };
    } catch (failure) {
      logger.error('ККТ не выполнила команду продажи', failure);
      return { kind: leavesDoubt(failure) ? 'failed' : 'refused', advice: explain(failure) };
    }
  }

  const remember = async () => (Settings.get.isCountryUz ? NO_MEMORY : send('memstate'));

  return {
    prepare: () =>
      answer(async () => {
        // The cashier is read inside answer, so that a failure here also reaches the sale as an
        // answer and not as a rejection.
        const request = { cashier: getCashier() };
        await (Settings.get.isCountryUz ? send('shift', request) : send('ensureShift', request));
        return remember();
      }),
    // The catch has to run within answer: outside it, a registered receipt would already have been
    // called refused or failed.
    print: (record) => answer(() => print(record).catch(withoutNumbers)),
    recall: () => answer(remember),
  };
}
