import { mayBePrinting } from '#fiscal/errors.ts';
import { isRegistered, leavesDoubt } from '#fiscal/page/epos/errors.ts';
import type { FiscalReceiptRecord, MemoryState, ReceiptResult } from '#fiscal/records.ts';
import { logger } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import type { FiscalData } from '../../journal/sale.ts';
import type { RegisterAnswer, SaleEdges } from '../play-sale.ts';
import { adviceOnClassCodes } from './class-codes.ts';
import type { SendToRegister } from './fr-driver-manager.ts';

interface Register {
  readonly send: SendToRegister;
  print(record: FiscalReceiptRecord, returnedId?: string): Promise<ReceiptResult>;
  openShift(isPrinting: boolean): Promise<string>;
  /** The id of our shift, where a receipt can be printed at once. */
  readyShift(): Promise<string | undefined>;
  /** Hears what the fiscal register remembers before each receipt, and after one in doubt. */
  onMemory(memory: MemoryState): void;
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
}

/** The module of Uzbekistan remembers no receipt for us: where its answer is lost, the cashier has to look. */
const NO_MEMORY: MemoryState = { fiscalParams: {} };

/**
 * In milliseconds. Customers confirm a payment in their application meanwhile. A module that is silent for longer has lost
 * its answer.
 */
const MODULE_PATIENCE = 60_000;

/**
 * In milliseconds. A maker's service may hang for good. If the receipt is printed all the same, the fiscal register's
 * memory tells later.
 */
const PATIENCE = 30_000;

const inTime = <T>(call: Promise<T>) =>
  Settings.get.rules.hasFiscalModule
    ? within(MODULE_PATIENCE, call)
    : within(PATIENCE, call).catch((failure: unknown) => {
        throw failure instanceof TimeLimitError
          ? new Error(settingsTxt('fr-settings.silent'), { cause: failure })
          : failure;
      });

function withoutNumbers(failure: unknown): FiscalData {
  if (isRegistered(failure)) return { fiscalParams: {} };
  throw failure;
}

/** The shift and the fiscal register as a sale speaks to them. */
export function createRegisterEdge(register: Register): Pick<SaleEdges, 'openShift' | 'register'> {
  const { send, print, openShift, readyShift, explain, onMemory } = register;

  async function answer<T>(work: () => Promise<T>, adviseOn = explain): Promise<RegisterAnswer<T>> {
    try {
      return { kind: 'answered', value: await work() };
    } catch (failure) {
      logger.error('ККТ не выполнила команду продажи', failure);
      return { kind: leavesDoubt(failure) && mayBePrinting(failure) ? 'failed' : 'refused', advice: adviseOn(failure) };
    }
  }

  const adviseOn = (record: FiscalReceiptRecord) => (failure: unknown) =>
    adviceOnClassCodes(record, failure) ?? explain(failure);
  async function recall() {
    if (Settings.get.rules.hasFiscalModule) return NO_MEMORY;
    const memory = await send('memstate');
    onMemory(memory);
    return memory;
  }

  return {
    openShift: (isPrinting) => answer(() => openShift(isPrinting)),
    register: {
      check: (rec) => answer(() => send('checkReceipt', { rec }), adviseOn(rec)),
      print: (record, returnedId) =>
        answer(() => inTime(print(record, returnedId)).catch(withoutNumbers), adviseOn(record)),
      recall: () => answer(() => inTime(recall())),
      askReady: () =>
        answer(async () => {
          const [shiftId, memory] = await inTime(Promise.all([readyShift(), recall()]));
          return shiftId === undefined ? undefined : { shiftId, memory };
        }),
    },
  };
}
