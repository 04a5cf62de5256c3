import type { MarkResultCallback } from '#receipt/host.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { logger } from '#shared/logger/logger.ts';

/** The fiscal register's verdict on a code. */
export type FiscalMarkStatus = 'INITIAL' | 'IN_PROGRESS' | 'SUCCESS' | 'FAILED' | 'UNKNOWN' | 'TIMEOUT_ERROR';

export interface MarkData {
  mark: string;
  quantity: number;
  uom?: string;
  packQuantity?: number;
}

/** A code on its way through both checks. */
export class MarkInQueue {
  readonly markData: MarkData;
  readonly isRefund: boolean;
  /** How often the register may have no verdict yet before it is given up. */
  readonly maxAttempts: number;
  chzCheckResult: ChzValidationData;
  /** The marking system's good answer from before the code came into the queue. */
  earlierAnswer?: ChzValidationData;
  status: FiscalMarkStatus = 'INITIAL';
  /** How often the register had no verdict yet, or failed. */
  attempts = 0;
  /** The register's handle of the running validation. */
  validationId?: unknown;
  /** The register was asked about the code and has given no final answer. */
  isInRegister = false;
  readonly #callbacks = new Map<string, MarkResultCallback>();

  constructor(markData: MarkData, isRefund: boolean, maxAttempts: number, chzCheckResult: ChzValidationData) {
    this.markData = markData;
    this.isRefund = isRefund;
    this.maxAttempts = maxAttempts;
    this.chzCheckResult = chzCheckResult;
  }

  get mark() {
    return this.markData.mark;
  }

  get isUnfinished() {
    return this.status === 'INITIAL' || this.status === 'IN_PROGRESS';
  }

  addCallback(callbackId: string, callback: MarkResultCallback) {
    this.#callbacks.set(callbackId, callback);
  }

  /** Tells everybody who listens; a listener that fails keeps neither the others nor the queue from going on. */
  sendResult() {
    for (const callback of this.#callbacks.values()) {
      try {
        callback(this.mark, this.status, this.chzCheckResult);
      } catch (error) {
        logger.error('Ошибка при обработке результата проверки кода маркировки', error);
      }
    }
  }
}
